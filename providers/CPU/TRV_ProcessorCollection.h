#pragma once

#include <memory>

#include "ManagedResourceAdapters/CPUMRA/CPUMRA.h"
#include "ProviderFramework/model/ManagedInstance.h"

namespace TRV {

/// All processors, with their present status and the worst of these: it asks the adapter each time it is
/// asked.
class TRV_ProcessorCollection : public ManagedInstance {
  public:
    explicit TRV_ProcessorCollection(Logger& logger)
        : ManagedInstance(logger, "TRV_ProcessorCollection"), _adapter(cpuMRAFactory(logger)) {}

    /// Calls `use` with the data of each processor. The adapter has one cursor: only under the provider's
    /// lock, or while the provider is built.
    template <typename Use>
    void eachProcessor(Logger& logger, Use const& use) {
        CPUMRADataObject data(logger);
        for (int result = _adapter->getFirstData(false, data); result == 0;
             result = _adapter->getNextData(false, data)) {
            use(data);
        }
    }

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    std::unique_ptr<CPUMRA> const _adapter;
};

}  // namespace TRV
