#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "ManagedResourceAdapters/KavrelMRA/KavrelController.h"
#include "ProviderFramework/model/ManagedInstance.h"
#include "ProviderFramework/util/CimValues.h"
#include "ProviderFramework/util/OperationalStatus.h"

namespace TRV {

/// From here on the adapter's statuses of volumes and disks pass into OperationalStatus as they are.
inline constexpr int32_t FIRST_VENDOR_STATUS = 0x8000;

/// PartNumber and Version, which no package has, and Description.
PropertyWriter& describePackage(PropertyWriter& property, char const* description);

/// Anything of the arrays that is no association.
class ArrayElement : public ManagedInstance {
  public:
    /// Only logs. Elements that keep a status begin their own with it.
    void manageDynamic(bool indicationsEnabled) const;

  protected:
    ArrayElement(Logger const& logger, char const* className) : ManagedInstance(logger, className) {}

    /// The class name, "-" and the text.
    std::string classId(std::string const& identity) const;
};

/// A controller, or something of it. An element keeps only what identifies it, which never changes; all else
/// it reads from the controller's last seen records when it is asked.
class ControllerElement : public ArrayElement {
  public:
    enum MethodResult : uint32_t { Done = 0, Failed = 2, NoSuchMethod = 17 };

    /// From 1, in the adapter's order.
    int getControllerNumber() const { return _controllerNumber; }
    bool isOnController(int controllerNumber) const { return _controllerNumber == controllerNumber; }
    KavrelController* getController() const { return _controller; }

    using ArrayElement::invokeMethod;
    /// Gives the method's result. Needs no lock.
    virtual uint32_t invokeMethod(CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in);

  protected:
    template <typename Value>
    using Shared = KavrelRecords::Shared<Value>;

    ControllerElement(Logger const& logger, char const* className, int controllerNumber,
                      KavrelController* controller)
        : ArrayElement(logger, className), _controllerNumber(controllerNumber), _controller(controller) {}

    Shared<KavrelControllerData> lastData() const { return _controller->lastSeen().data; }
    std::string arraySystemName() const;

    // The keys of what belongs to the array system. Volumes, extents and drives have an order of their own.
    void deviceKeys(KeyWriter& key, std::string_view deviceId) const;
    void storageKeys(KeyWriter& key, std::string_view deviceId) const;
    void endpointKeys(KeyWriter& key, std::string_view name) const;

    /// Serves "Identify". `blink` gets the duration in tenths of a second; a negative result is a failure.
    uint32_t identify(CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                      std::function<int(uint32_t)> const& blink) const;

  private:
    int const _controllerNumber;
    KavrelController* const _controller;
};

/// Something of a logical disk.
class VolumeElement : public ControllerElement {
  public:
    std::string const& getSerialNumber() const { return _serialNumber; }
    bool standsFor(int controllerNumber, KavrelLogicalDisk const& volume) const;

  protected:
    VolumeElement(Logger const& logger, char const* className, int controllerNumber,
                  KavrelLogicalDisk const& volume, KavrelController* controller);

    /// The last seen record; null when the volume is gone.
    Shared<KavrelLogicalDisk> findVolume() const;
    /// Throws instead.
    Shared<KavrelLogicalDisk> lastVolume() const;

  private:
    std::string const _serialNumber;
};

/// Something of a physical disk. Its values are the disk's as of the element's making.
class DiskElement : public ControllerElement {
  public:
    /// With its blanks; may be empty.
    std::string const& getSerialNumber() const { return _serialNumber; }
    std::string const& getModel() const { return _model; }
    int32_t getEnclosureBoxNumber() const { return _enclosureBoxNumber; }
    int32_t getBox() const { return _box; }
    int32_t getBay() const { return _bay; }
    KavrelPhysicalPaths const& getPaths() const { return _paths; }
    std::string getPortStr() const { return pathsToPortStr(_paths); }
    /// By serial number; by enclosure and bay only when neither has one.
    bool standsFor(int controllerNumber, KavrelPhysicalDisk const& disk) const;

    /// The last seen record. Throws when the disk is gone.
    Shared<KavrelPhysicalDisk> lastDisk(char const* missText = MISS) const;

  protected:
    // Classes differ in how they say that the disk is gone.
    static constexpr char MISS[] =
        "getInstance, findPhysicalDiskInVector could not find drive based on serial # or location";
    static constexpr char MISS_WITHOUT_BLANK[] =
        "getInstance,findPhysicalDiskInVector could not find drive based on serial # or location";
    static constexpr char MISS_BY_SERIAL_NUMBER[] =
        "getInstance, findPhysicalDiskInVector could not find drive based on serial #";

    DiskElement(Logger const& logger, char const* className, int controllerNumber,
                KavrelPhysicalDisk const& disk, KavrelController* controller);

    /// Null when the disk is gone.
    Shared<KavrelPhysicalDisk> findDisk() const;

    /// "MODEL-SERIAL", or without a serial number "1-0:5": controller, enclosure and bay.
    std::string const& diskKey() const { return _diskKey; }
    /// The same without the controller.
    std::string keyOnController() const;
    /// "Port: 1I Box: 1 Bay: 5"
    static std::string placeOf(KavrelPhysicalDisk const& disk);

  private:
    std::string const _serialNumber;
    std::string const _model;
    int32_t const _enclosureBoxNumber;
    int32_t const _box;
    int32_t const _bay;
    KavrelPhysicalPaths const _paths;
    std::string const _diskKey;
};

/// Something at the disk's end of one of its paths.
class DiskPathElement : public DiskElement {
  public:
    /// The controller's port that the path runs through.
    std::string const& getPort() const { return _port; }
    int getPathIndex() const { return _pathIndex; }

  protected:
    DiskPathElement(Logger const& logger, char const* className, int controllerNumber,
                    KavrelPhysicalDisk const& disk, KavrelPhysicalPath const& path, int pathIndex,
                    KavrelController* controller);

    std::string const& pathKey() const { return _pathKey; }

  private:
    std::string const _port;
    int const _pathIndex;
    std::string const _pathKey;
};

/// Something of an enclosure. Its values are the enclosure's as of the element's making.
class EnclosureElement : public ControllerElement {
  public:
    std::string const& getSerialNumber() const { return _serialNumber; }
    uint32_t getBoxNumber() const { return _boxNumber; }
    uint32_t getEnclosureBoxNumber() const { return _enclosureBoxNumber; }
    KavrelPhysicalPaths const& getPaths() const { return _paths; }
    std::string getPortStr() const { return pathsToPortStr(_paths); }
    /// By its index on the controller.
    bool standsFor(int controllerNumber, KavrelEnclosure const& enclosure) const;

  protected:
    EnclosureElement(Logger const& logger, char const* className, int controllerNumber,
                     KavrelEnclosure const& enclosure, KavrelController* controller);

    /// The last seen record. Throws when the enclosure is gone.
    Shared<KavrelEnclosure> lastEnclosure() const;
    std::string enclosureKey() const;

  private:
    std::string const _serialNumber;
    uint32_t const _boxNumber;
    uint32_t const _enclosureBoxNumber;
    KavrelPhysicalPaths const _paths;
};

}  // namespace TRV
