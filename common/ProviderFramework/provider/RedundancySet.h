#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "ProviderFramework/model/ManagedInstance.h"
#include "ProviderFramework/provider/AlertQueue.h"

namespace TRV {

/// What a member adds to the status of its collection: in the order of severity, numbered as in the log.
enum class CollectionStatus { Ok = 0, Degraded = 2, Failed = 3 };

/// What the redundancy sets of one class have of their own.
struct RedundancySetClass {
    char const* name;
    /// "Send SUBJECT redundancy lost indication." in the log.
    char const* subject;
    // Log lines: in front of the flag at the start and the end of a poll, and for a set that fails.
    char const* startLine;
    char const* endLine;
    char const* failedLine;

    struct Events {
        int restored;
        int reduced;
        int lost;
        int failed;
    } events;
};

/// A group of fans or supplies that stand in for each other. It follows the group's state and reports what
/// happens to it.
class RedundancySet : public ManagedInstance {
  public:
    /// As the adapters number them.
    enum State : int32_t { FULL = 1, REDUCED = 2, LOST = 3, FAILED = 4 };

    /// Polls the group.
    void manageDynamic(AlertQueue const& alerts);
    /// The set's share in a roll-up of its collection.
    CollectionStatus rollUp();

    State getRedundancyState() const { return _redundancyState; }
    /// Whether the group has been without redundancy since the start: it may be meant to be.
    bool bootedNonRedundant() const { return _bootedNonRedundant; }
    /// Whether the collection hasn't taken the set into account yet.
    bool firstRollup() const { return _firstRollup; }

  protected:
    /// `setClass` must live for ever.
    RedundancySet(Logger const& logger, RedundancySetClass const& setClass,
                  std::optional<int32_t> startState);

    /// Nothing when it can't be read.
    virtual std::optional<int32_t> readState() = 0;
    virtual Alert makeAlert(int event) = 0;

    /// Writes all properties; the description goes on from the title.
    void describe(PropertyWriter& property, std::string const& title, char const* description,
                  std::optional<int> minNeeded, std::optional<int> maxSupported) const;

  private:
    void reportChange(State state, AlertQueue const& alerts);

    RedundancySetClass const& _class;
    State _redundancyState;
    bool _isStateKnown = true;
    bool _bootedNonRedundant;
    bool _firstRollup = true;
};

}  // namespace TRV
