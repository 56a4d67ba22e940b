#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "ManagedResourceAdapters/KavrelMRA/KavrelController.h"
#include "ProviderFramework/model/ManagedInstance.h"

// What the host's own health monitor reads: a few plain classes in its namespace. Unlike the plug-in's other
// classes they show the adapter's current records, not the last-seen ones.

namespace TRV {

class ControllerView : public ManagedInstance {
  public:
    int getControllerNumber() const { return _controllerNumber; }
    bool isOnController(int controllerNumber) const { return _controllerNumber == controllerNumber; }
    KavrelController* getController() const { return _controller; }

  protected:
    ControllerView(Logger const& logger, char const* className, int controllerNumber,
                   KavrelController* controller);

    /// All properties of the class.
    virtual void show(PropertyWriter& property, KavrelRecords const& records) = 0;
    /// The text with the controller's number behind it.
    std::string numbered(std::string const& text) const { return text + std::to_string(_controllerNumber); }
    /// "CLASS::CALL" in the log.
    void logMember(std::string_view call) const;

  private:
    void properties(PropertyWriter& property) final;

    int const _controllerNumber;
    KavrelController* const _controller;
};

class VELK_KQController : public ControllerView {
  public:
    VELK_KQController(Logger const& logger, int controllerNumber, KavrelController* controller);

    /// Whether disks may have come or gone since the last call.
    bool needsRescan();
    /// Whether a volume or disk is silent, or was at the last call: those behind it shift meanwhile.
    bool needsVolumeRescan();

  private:
    void keys(KeyWriter& key) override;
    void show(PropertyWriter& property, KavrelRecords const& records) override;
    uint16_t _getHealthState(KavrelControllerData const& data) const;

    bool _missedDisks;
};

class VELK_KQControllerFirmware : public ControllerView {
  public:
    VELK_KQControllerFirmware(Logger const& logger, int controllerNumber, KavrelController* controller)
        : ControllerView(logger, "VELK_KQControllerFirmware", controllerNumber, controller) {}

  private:
    void keys(KeyWriter& key) override;
    void show(PropertyWriter& property, KavrelRecords const& records) override;
    std::string name() const { return numbered("Kavrel Controller KVRD"); }
};

class VELK_KQBattery : public ControllerView {
  public:
    VELK_KQBattery(Logger const& logger, int controllerNumber, KavrelController* controller)
        : ControllerView(logger, "VELK_KQBattery", controllerNumber, controller) {}

  private:
    void keys(KeyWriter& key) override;
    void show(PropertyWriter& property, KavrelRecords const& records) override;
    std::string name() const { return numbered("Battery on KVRD"); }
};

/// Shows whichever volume or disk stands at its position among the controller's, under the DeviceID of the
/// one that stood there first.
class PositionView : public ControllerView {
  protected:
    PositionView(Logger const& logger, char const* className, int controllerNumber, size_t index,
                 KavrelController* controller);

    /// Null when there are not so many.
    template <typename Record>
    Record const* find(std::vector<Record> const& records) const {
        return _index < records.size() ? &records[_index] : nullptr;
    }
    /// Counted from 1.
    std::string position() const { return std::to_string(_index + 1); }

    std::string _deviceID;

  private:
    void keys(KeyWriter& key) final;

    size_t const _index;
};

class VELK_KQStorageVolume : public PositionView {
  public:
    VELK_KQStorageVolume(Logger const& logger, int controllerNumber, size_t index,
                         KavrelController* controller);

  private:
    void show(PropertyWriter& property, KavrelRecords const& records) override;
    uint16_t _getHealthState(KavrelLogicalDiskStatusEnum status) const;

    /// " : Disk 1,2,5": the positions that its disks had when it was made.
    std::string _disks;
};

class VELK_KQStorageExtent : public PositionView {
  public:
    VELK_KQStorageExtent(Logger const& logger, int controllerNumber, size_t index,
                         KavrelController* controller);

  private:
    void show(PropertyWriter& property, KavrelRecords const& records) override;
    uint16_t _getHealthState(KavrelPhysicalDiskStatusEnum status) const;
};

}  // namespace TRV
