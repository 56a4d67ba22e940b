/*
 * Declares the instance for the system memory, which keeps its data as a constant member, so news
 * about the memory needs a new instance.
 */
#pragma once

#include "ManagedResourceAdapters/MemoryMRA/DataObjects.h"
#include "ProviderFramework/model/ManagedInstance.h"

namespace TRV {

/// The server's memory as a whole.
class TRV_Memory : public ManagedInstance {
  public:
    TRV_Memory(Logger const& logger, MemoryMRAOsMemoryObject const& data)
        : ManagedInstance(logger, "TRV_Memory"), _memoryData(data) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    MemoryMRAOsMemoryObject const _memoryData;
};

}  // namespace TRV
