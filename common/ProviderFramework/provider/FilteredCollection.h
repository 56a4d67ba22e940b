#pragma once

#include "ProviderFramework/model/ManagedInstance.h"
#include "ProviderFramework/provider/IncludeFlags.h"

namespace TRV {

/// A collection whose status leaves out the members that an administrator has excluded.
template <typename Member>
class FilteredCollection : public ManagedInstance {
  public:
    /// Gives the members their include flags, also those that are absent now.
    void updateStatusFilter(CmpiManagedInstanceCollection const& instances, IncludeFlags const& flags) const {
        _logger.info("updateStatusFilter Start");
        _logger.info("firstState is True");
        instances.each<Member>([&](auto const& member) {
            _logger.info("updateStatusFilter: %s found in collection...", _memberName);
            logFound(*member);
            flags.load(*member);
        });
    }

    /// Whether the change of an include flag waits for its alert.
    bool isPolicyChanged() const { return _policyChanged; }
    void clearPolicyChanged() { _policyChanged = false; }

  protected:
    /// `memberName` is what the log calls a member.
    FilteredCollection(Logger const& logger, char const* className, char const* memberName,
                       LogStyle style = LogStyle::Usual)
        : ManagedInstance(logger, className, style), _memberName(memberName) {}

    virtual void logFound(Member&) const {}

    bool _policyChanged = false;

  private:
    char const* const _memberName;
};

}  // namespace TRV
