#pragma once

#include "ProcessorPart.h"
#include "ProviderFramework/provider/AlertQueue.h"

namespace TRV {

/// A processor as the device that computes.
class TRV_Processor : public ProcessorPart {
  public:
    TRV_Processor(Logger const& logger, ProcessorData const& data)
        : ProcessorPart(logger, "TRV_Processor", data) {}

    /// Tells of a processor that has failed, is failing or is disabled, once. Only while alerts are enabled;
    /// the check is logged for the worker.
    void checkStatus(AlertQueue const& alerts, Logger const& worker);

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    bool _suppressAlert = false;
};

/// What a processor can do.
class TRV_ProcessorCapabilities : public ProcessorPart {
  public:
    TRV_ProcessorCapabilities(Logger const& logger, ProcessorData const& data)
        : ProcessorPart(logger, "TRV_ProcessorCapabilities", data) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// One cache of a processor. How it is organised, its association with the processor tells.
class TRV_CacheMemory : public ProcessorPart {
  public:
    TRV_CacheMemory(Logger const& logger, ProcessorData const& data, CPUMRACacheObject const& cache)
        : ProcessorPart(logger, "TRV_CacheMemory", data), _cache(cache) {}

    void writeOrganisation(PropertyWriter& property) const;

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
    std::string cacheDescription() const;

    CPUMRACacheObject const _cache;
};

}  // namespace TRV
