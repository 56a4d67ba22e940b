#pragma once

#include <cstddef>
#include <functional>
#include <initializer_list>
#include <optional>
#include <string>
#include <vector>

#include "ProviderFramework/provider/Outbox.h"
#include "alerts/KavrelAlerts.h"

namespace TRV {

/// What has become of a controller's elements since the last pass. The present ones are its last-seen
/// records.
struct ArrayChanges {
    template <typename Record>
    struct Elements {
        std::vector<Record> added;
        std::vector<Record> removed;
    };

    /// False when the adapter hasn't read the controller since: nothing differs then.
    bool refreshed = false;
    Elements<KavrelEnclosure> enclosures;
    Elements<KavrelLogicalDisk> volumes;
    Elements<KavrelPhysicalDisk> disks;
    /// Their last-seen paths are those from before the change.
    KavrelPhysicalDisks disksWithOtherPaths;
    /// Their statistics have come or gone.
    KavrelPhysicalDisks disksWithOtherMNPData;

    size_t enclosuresWithOtherPaths = 0;
    size_t disksWithOtherConfiguration = 0;
    size_t disksWithOtherSpareState = 0;
};

/// Where a pass reports its events: in the outbox, or nowhere while indications are disabled.
struct ArrayAlerts {
    KavrelSenders const& senders;
    Outbox& outbox;
    bool enabled;
};

/// Whether any refresh has succeeded. Until then the controller's record holds only its address.
bool hasBeenRead(KavrelController const& controller);
/// Takes all that the adapter knows of the controller as seen.
void seedLastSeen(Logger const& logger, KavrelController& controller);

/// One pass over one controller: compares what the adapter reports with what was seen last, logs and alerts
/// the differences, and stores what it has compared as seen.
class ChangeDetector {
  public:
    ChangeDetector(Logger const& logger, int controllerNumber, KavrelController& controller,
                   ArrayAlerts const& alerts);

    /// Reports the faults among the last-seen records: they are older than the provider.
    void checkFirstStatus() const;
    void checkController() const;
    ArrayChanges checkElements() const;

  private:
    /// A row of a table of changes.
    template <typename Record>
    struct Property {
        uint32_t bit;
        char const* name;
        std::string (*text)(Record const&);
        std::function<void()> follow = {};
    };
    template <typename Record>
    void tell(std::string const& subject, uint32_t mask, Record const& before, Record const& now,
              std::initializer_list<Property<Record>> properties) const;
    template <typename Record>
    void logComingAndGoing(ArrayChanges::Elements<Record> const& elements, char const* removed,
                           char const* added) const;
    void send(AlertSender const& sender, std::optional<Alert> alert) const;

    void checkFirstController(AlertSource const& source) const;
    void checkFirstEnclosures(AlertSource const& source) const;
    void checkFirstVolumes(AlertSource const& source) const;
    void checkFirstDisks(AlertSource const& source) const;
    void checkEnclosures(AlertSource const& source, KavrelEnclosures const& now, ArrayChanges& changes) const;
    void checkDisks(AlertSource const& source, KavrelPhysicalDisks const& now, ArrayChanges& changes) const;
    void checkVolumes(AlertSource const& source, KavrelLogicalDisks const& now, ArrayChanges& changes) const;

    Logger const& _logger;
    int const _number;
    KavrelController& _controller;
    KavrelSenders const& _senders;
    Outbox& _outbox;
    bool const _enabled;
    KavrelRecords const _before;
    std::string const _name;
};

}  // namespace TRV
