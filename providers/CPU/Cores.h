#pragma once

#include "ProcessorPart.h"

namespace TRV {

/// A core or a thread. The hardware only counts them, so they have nothing of their own but their numbers.
class CountedPart : public ProcessorPart {
  protected:
    /// `numbers` follow the processor's: " Core:1 Thread:2".
    CountedPart(Logger const& logger, char const* className, ProcessorData const& data,
                std::string const& numbers);

    void properties(PropertyWriter& property) override;

  private:
    void keys(KeyWriter& key) override;

    std::string const _numbers;
};

class TRV_ProcessorCore : public CountedPart {
  public:
    TRV_ProcessorCore(Logger const& logger, ProcessorData const& data, uint32_t core);

  private:
    void properties(PropertyWriter& property) override;
};

class TRV_HardwareThread : public CountedPart {
  public:
    TRV_HardwareThread(Logger const& logger, ProcessorData const& data, uint32_t core, uint32_t thread);
};

}  // namespace TRV
