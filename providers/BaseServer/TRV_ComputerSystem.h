#pragma once

#include <memory>
#include <optional>

#include "ComputerSystemMRA/ComputerSystemMRA.h"
#include "ProviderFramework/model/ManagedInstance.h"

namespace TRV {

/// The server itself, but for its health.
class TRV_ComputerSystem : public ManagedInstance {
  public:
    TRV_ComputerSystem(Logger const& logger, ComputerSystemMRADataObject const& data,
                       std::unique_ptr<ComputerSystemMRA> adapter);

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
    /// Absent when the server has no light to find it by.
    std::optional<uint16_t> locationIndicator();

    ComputerSystemMRADataObject _data;
    std::unique_ptr<ComputerSystemMRA> const _adapter;
};

}  // namespace TRV
