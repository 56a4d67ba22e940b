#pragma once

#include "ProcessorPart.h"

namespace TRV {

/// The physical package of a processor.
class TRV_ProcessorChip : public ProcessorPart {
  public:
    TRV_ProcessorChip(Logger const& logger, ProcessorData const& data)
        : ProcessorPart(logger, "TRV_ProcessorChip", data) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// The socket that a processor sits in.
class TRV_ProcessorLocation : public ProcessorPart {
  public:
    TRV_ProcessorLocation(Logger const& logger, ProcessorData const& data)
        : ProcessorPart(logger, "TRV_ProcessorLocation", data) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
    std::string _buildPhysicalPosition() const;
};

/// The texts with colons between them. A second one with the code 0 comes first.
std::string joinPosition(LocationLists lists);

}  // namespace TRV
