#pragma once

#include "FanMRA/FanMRA.h"
#include "ProviderFramework/provider/RedundancySet.h"

namespace TRV {

/// A group of fans that stand in for each other.
class TRV_FanRedundancySet : public RedundancySet {
  public:
    TRV_FanRedundancySet(Logger const& logger, int index, FanMRARedundancyDataObject const& data);

  private:
    std::optional<int32_t> readState() override;
    Alert makeAlert(int event) override;
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
    int groupId() const;

    int const _index;
    FanMRARedundancyDataObject const _data;
};

}  // namespace TRV
