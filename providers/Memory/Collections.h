#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "ManagedResourceAdapters/MemoryMRA/MemoryMRA.h"
#include "MemoryAlerts.h"
#include "ProviderFramework/model/ManagedInstance.h"

namespace TRV {

/// The status of all memory, from the first statuses of the boards and of the modules; their order matters.
/// While the memory is redundant, a board in error only degrades it.
MemoryStatusCode rollUpMemory(std::vector<uint16_t> const& boards, std::vector<uint16_t> const& modules,
                              bool isRedundant);

/// All boards and modules, with their status as it was when the model was built.
class TRV_MemoryCollection : public ManagedInstance {
  public:
    explicit TRV_MemoryCollection(Logger const& logger)
        : ManagedInstance(logger, "TRV_MemoryCollection"), _sets(_logger), _boards(_logger) {}

  private:
    bool isRedundant();
    MemoryStatusCode status();
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    MemoryRedundancySetMRA _sets;
    MemoryBoardSlotMRA _boards;
};

/// How the memory is protected.
class TRV_MemoryRedundancySet : public ManagedInstance {
  public:
    using Data = MemoryMRARedundancySetObject;

    TRV_MemoryRedundancySet(Logger const& logger, Data const& data)
        : ManagedInstance(logger, "TRV_MemoryRedundancySet"), _data(data) {}

    /// What there is to tell when the status is known and isn't the one told last, which it then becomes.
    std::optional<MemoryAlertSource> changeFrom(uint16_t& lastStatus);

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    Data const _data;
};

}  // namespace TRV
