#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "ManagedResourceAdapters/CPUMRA/CPUMRA.h"
#include "ProviderFramework/model/ManagedInstance.h"

namespace TRV {

/// A processor as it was when the provider started.
using ProcessorData = std::shared_ptr<CPUMRADataObject const>;

/// What the classes of one processor have in common. They have no status but the processor's.
class ProcessorPart : public ManagedInstance {
  protected:
    ProcessorPart(Logger const& logger, char const* className, ProcessorData data);

    /// Of a getter that has several forms, `Value` chooses one.
    template <typename Value>
    std::optional<Value> get(int (CPUMRADataObject::*getter)(Value&) const) const {
        return ask(*_data, getter);
    }

    uint32_t number() const;
    /// "Proc 1".
    std::string deviceId() const;
    operationalStatus status() const;
    physloc_t location() const;
    std::string locationText() const;
    /// "Processor in LOCATION".
    std::string title() const;
    std::string description() const;
    std::vector<uint16_t> characteristics() const;
    /// OperationalStatus, HealthState and StatusDescriptions.
    void writeStatus(PropertyWriter& property) const;

  private:
    ProcessorData const _data;
};

}  // namespace TRV
