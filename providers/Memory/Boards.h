#pragma once

#include "MemoryPart.h"

namespace TRV {

/// A memory board, or the memory of one processor.
class TRV_MemoryBoard : public BoardPart, public MonitoredPart {
  public:
    TRV_MemoryBoard(Logger const& logger, int instanceNumber, BoardData const& data)
        : BoardPart(logger, "TRV_MemoryBoard", instanceNumber, data) {}

    std::string tag() const override { return makeTag(); }
    std::optional<uint16_t> firstStatus() const override { return firstStatusOf(_data); }
    MemoryAlertSource degradation() override { return {EVENT_BOARD_ERROR, getPath().str(), buildName()}; }

  private:
    std::string buildName() const;
    void properties(PropertyWriter& property) override;
};

class TRV_MemoryBoardSlot : public BoardPart {
  public:
    TRV_MemoryBoardSlot(Logger const& logger, int instanceNumber, BoardData const& data)
        : BoardPart(logger, "TRV_MemoryBoardSlot", instanceNumber, data) {}

  private:
    std::string buildName() const { return title("Memory Board Slot ", "Memory Board Slot"); }
    void properties(PropertyWriter& property) override;
};

class TRV_MemoryBoardSlotLocation : public BoardPart {
  public:
    TRV_MemoryBoardSlotLocation(Logger const& logger, int instanceNumber, BoardData const& data)
        : BoardPart(logger, "TRV_MemoryBoardSlotLocation", instanceNumber, data) {}

  private:
    void keys(KeyWriter& key) override { locationKeys(key); }
    void properties(PropertyWriter& property) override;
};

}  // namespace TRV
