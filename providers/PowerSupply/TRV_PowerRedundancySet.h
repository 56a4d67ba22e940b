#pragma once

#include <memory>
#include <vector>

#include "ProviderFramework/provider/RedundancySet.h"
#include "TRV_PowerSupply.h"

namespace TRV {

/// A group of supplies that stand in for each other. Its alerts don't depend on include flags.
class TRV_PowerRedundancySet : public RedundancySet {
  public:
    /// `number` is the group's position, which its alerts carry; its key has the group's id.
    TRV_PowerRedundancySet(Logger const& logger, int number, PowerSupplyMRARedundancyDataObject data);

    void addMember(std::shared_ptr<TRV_PowerSupply> const& supply) { _members.push_back(supply); }
    /// Whether the set counts for the collection: not when excluded supplies alone are out of order.
    bool isIncluded() const;

  private:
    std::optional<int32_t> readState() override;
    Alert makeAlert(int event) override;
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
    std::string groupId() const;

    int const _number;
    PowerSupplyMRARedundancyDataObject _data;
    std::vector<std::shared_ptr<TRV_PowerSupply>> _members;
};

}  // namespace TRV
