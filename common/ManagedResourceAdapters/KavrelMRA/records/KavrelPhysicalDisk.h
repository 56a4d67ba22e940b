/*
 * Describes one physical drive as a plain value and declares how lists of such values are told
 * apart. A record is filled through its setters, which store what they are given without checking
 * it against the other fields, and is then held in vectors, one of current drives and one of those
 * last seen. `compare` turns the differences between a current drive and its earlier record into a
 * bit mask, while the functions at the end find drives that came or went. The record has no lock,
 * so sharing one between threads is the holder's concern.
 */
#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "ManagedResourceAdapters/KavrelMRA/records/ClassLog.h"
#include "ManagedResourceAdapters/KavrelMRA/records/KavrelPhysicalPath.h"

// The numbers are fixed one by one and have gaps: 4 is followed by 0x8001, and 0x8004 has no name.
// A text for a status therefore has to be looked up by value, not by position. Tests compare the
// bare numbers with what clients are told, so they must not be renumbered.
enum class KavrelPhysicalDiskStatusEnum : int32_t {
    Unknown = 0,
    OK = 1,
    PredictiveFailure = 2,
    Failed = 3,
    /// Failed, and the drive has multipath data.
    FailedWithPaths = 4,
    Erasing = 0x8001,
    EraseCompleted = 0x8002,
    PathInError = 0x8003,
    Rebuilding = 0x8005,
    SSDWearOut = 0x8006,
    NotAuthenticated = 0x8007,
};
// Counts from 0 without gaps, so an enumerator put in the middle would shift the number of each
// one after it.
enum class KavrelPhysicalDiskSSDWearStatusEnum : int32_t {
    Unknown,
    OK,
    FiftySixDays,
    FivePercent,
    TwoPercent,
    WornOut
};
// Unknown comes first because the record's `{}` initialisers yield 0, which has to read as "not
// known yet".
enum class KavrelPhysicalDiskConfigEnum : int32_t { Unknown, Unconfigured, Data, Spare, NonRAID };
enum class KavrelPhysicalDiskInterfaceEnum : int32_t {
    Unknown,
    Parallel,
    SATA,
    SAS,
    SATALogical,
    SASLogical
};
enum class KavrelPhysicalDiskPlacementEnum : int32_t { Unknown, Internal, External };
/// In bits.
enum class KavrelPhysicalDiskNegotiatedDataWidthEnum : int32_t {
    // The value is the width itself, so Wide converts to 16 without a table; None is what a record
    // holds before a width is set.
    None = 0,
    Serial = 1,
    Narrow = 8,
    Wide = 16
};
// Zero is NotSupported here, so a record whose status was never set reads as a drive without
// authentication support.
enum class KavrelPhysicalDiskAuthStatusEnum : int32_t { NotSupported, Failed, Passed, Other };
/// The controller's own code.
enum class KavrelPhysicalDiskLastFailureReasonEnum : int32_t { None = 0, MediumError = 0x0A, Unknown = 0xFF };

/// A drive's monitor and performance counters.
struct KavrelDiskStats {
    // Marks a counter that has no value, as opposed to one that counted 0. Test for it before
    // doing arithmetic: adding 1 to it wraps around to 0. The counters below start at 0, so
    // whoever fills them has to store this mark explicitly.
    static constexpr uint64_t notReported = UINT64_MAX;

    uint64_t abortedCommands = 0;
    uint64_t badTargetErrors = 0;
    uint64_t eccRecoveredReadErrors = 0;
    uint64_t formatErrors = 0;
    uint64_t hardReadErrors = 0;
    uint64_t hardWriteErrors = 0;
    uint64_t hardwareErrors = 0;
    uint64_t hotPlugCount = 0;
    uint64_t mediaFailures = 0;
    uint64_t notReadyErrors = 0;
    uint64_t otherTimeOuts = 0;
    uint64_t scsiBusFaults = 0;
    uint64_t sectorsRead = 0;
    uint64_t sectorsWritten = 0;
    uint64_t seekCount = 0;
    uint64_t seekErrors = 0;
    uint64_t spinUpErrors = 0;
    uint64_t drqTimeOuts = 0;
    uint64_t retryRecoveredReadErrors = 0;
    uint64_t retryRecoveredWriteErrors = 0;
    uint64_t failedReadRecovers = 0;
    uint64_t failedWriteRecovers = 0;
    uint64_t serviceHours = 0;
};

/// One physical drive behind a controller.
class KavrelPhysicalDisk {
  public:
    KavrelPhysicalDisk() = default;
    // Explicit, so that a Logger passed where a disk is expected does not silently become an empty
    // disk.
    explicit KavrelPhysicalDisk(Logger const& logger) : _log(logger, "KavrelPhysicalDisk") {}

    /// The bits of `compare`.
    enum Changed : uint32_t {
        // Test this bit before using the index, since without a match there is no earlier disk it
        // could refer to. The bits combine: a changed box and a changed status give 2 + 16 = 18.
        NoMatch = 1,
        BoxChanged = 2,
        BayChanged = 4,
        PortsChanged = 8,
        StatusChanged = 16,
        ConfigurationChanged = 32,
        HasMNPDataChanged = 64,
        // The bits jump from 64 to 256, as 128 has no name here.
        ActiveSpareChanged = 256,
        /// Always together with PortsChanged.
        PathsChanged = 512,
        SSDWearStatusChanged = 1024,
    };
    /// Compares with this disk's match among the last seen ones, and tells its index if there is one. Disks
    /// match by serial number, or by enclosure and bay when either has none.
    uint32_t compare(std::vector<KavrelPhysicalDisk> const& lastSeen, uint32_t& index) const;

    /// The drive's number on its controller.
    int32_t id = 0;
    // The member behind this is public, unlike the other fields, so it can also serve as a
    // projection, as in std::ranges::find(disks, id, &KavrelPhysicalDisk::id).
    int32_t getId() const { return id; }

    int32_t getBox() const { return _box; }
    void setBox(int32_t value) { _box = value; }
    /// The index of its enclosure on the controller.
    int32_t getEnclosureBoxNumber() const { return _enclosureBoxNumber; }
    void setEnclosureBoxNumber(int32_t value) { _enclosureBoxNumber = value; }
    int32_t getBay() const { return _bay; }
    void setBay(int32_t value) { _bay = value; }
    // Like the other getters of texts and vectors, this returns a reference into the record. It
    // changes with the next set and dangles once the record is gone, so copy the value when the
    // disk is a temporary.
    std::string const& getPort() const { return _port; }
    void setPort(std::string value) { _port = std::move(value); }
    std::vector<KavrelPhysicalPath> const& getPaths() const { return _paths; }
    // Leaves the last seen paths alone, so the old and the new list can still be compared after an
    // update.
    void setPaths(std::vector<KavrelPhysicalPath> value) { _paths = std::move(value); }
    std::vector<KavrelPhysicalPath> const& getLastAllPhysicalPaths() const { return _lastAllPhysicalPaths; }
    // The baseline for finding new paths. `kavrel::withPathsSeen` stores a record's present paths
    // here when the record itself becomes a last seen one.
    void setLastAllPhysicalPaths(std::vector<KavrelPhysicalPath> value) {
        _lastAllPhysicalPaths = std::move(value);
    }
    KavrelPhysicalDiskPlacementEnum getPlacement() const { return _placement; }
    void setPlacement(KavrelPhysicalDiskPlacementEnum value) { _placement = value; }

    std::string const& getSerialNumber() const { return _serialNumber; }
    void setSerialNumber(std::string value) { _serialNumber = std::move(value); }
    std::string const& getModel() const { return _model; }
    void setModel(std::string value) { _model = std::move(value); }
    std::string const& getFirmWareRevision() const { return _firmWareRevision; }
    void setFirmWareRevision(std::string value) { _firmWareRevision = std::move(value); }
    std::string const& getManufacturer() const { return _manufacturer; }
    void setManufacturer(std::string value) { _manufacturer = std::move(value); }

    KavrelPhysicalDiskStatusEnum getStatus() const { return _status; }
    void setStatus(KavrelPhysicalDiskStatusEnum value) { _status = value; }
    KavrelPhysicalDiskLastFailureReasonEnum getLastFailureReason() const { return _lastFailureReason; }
    void setLastFailureReason(KavrelPhysicalDiskLastFailureReasonEnum value) { _lastFailureReason = value; }
    KavrelPhysicalDiskConfigEnum getConfiguration() const { return _configuration; }
    void setConfiguration(KavrelPhysicalDiskConfigEnum value) { _configuration = value; }
    bool getIsActiveSpare() const { return _isActiveSpare; }
    void setIsActiveSpare(bool value) { _isActiveSpare = value; }
    bool getIsHotSwappable() const { return _isHotSwappable; }
    void setIsHotSwappable(bool value) { _isHotSwappable = value; }
    /// Whether the statistics are valid.
    bool hasMNPData() const { return _hasMNPData; }
    void setHasMNPData(bool value) { _hasMNPData = value; }
    KavrelDiskStats const& getDiskStatistics() const { return _diskStatistics; }
    // Does not raise the flag that `hasMNPData` reads; the two are set separately, and a reader
    // should ask for the flag first.
    void setDiskStatistics(KavrelDiskStats const& value) { _diskStatistics = value; }

    KavrelPhysicalDiskInterfaceEnum getInterface() const { return _interface; }
    void setInterface(KavrelPhysicalDiskInterfaceEnum value) { _interface = value; }
    uint32_t getDriveRotationalSpeed() const { return _driveRotationalSpeed; }
    void setDriveRotationalSpeed(uint32_t value) { _driveRotationalSpeed = value; }
    KavrelPhysicalDiskNegotiatedDataWidthEnum getNegotiatedWidth() const { return _negotiatedWidth; }
    void setNegotiatedWidth(KavrelPhysicalDiskNegotiatedDataWidthEnum value) { _negotiatedWidth = value; }
    /// Bits per second.
    uint64_t getNegotiatedSpeed() const { return _negotiatedSpeed; }
    void setNegotiatedSpeed(uint64_t value) { _negotiatedSpeed = value; }
    uint32_t getBlockSize() const { return _blockSize; }
    void setBlockSize(uint32_t value) { _blockSize = value; }
    uint64_t getTotalBlocks() const { return _totalBlocks; }
    void setTotalBlocks(uint64_t value) { _totalBlocks = value; }
    uint64_t getRemainingBlocks() const { return _remainingBlocks; }
    void setRemainingBlocks(uint64_t value) { _remainingBlocks = value; }

    bool getSupportsGasGauge() const { return _supportsGasGauge; }
    void setSupportsGasGauge(bool value) { _supportsGasGauge = value; }
    /// All ones without a gauge.
    uint64_t getTotalPowerOnHours() const { return _totalPowerOnHours; }
    // Stored as given, whatever `getSupportsGasGauge` says, so the caller has to pass all ones for
    // a drive without a gauge.
    void setTotalPowerOnHours(uint64_t value) { _totalPowerOnHours = value; }
    /// Set in hundredths of a percent, read in percent; -1 without a gauge.
    void setPercentEnduranceUsed(int32_t hundredths) { _enduranceUsed = hundredths; }
    // The unit differs from the setter's: 1200 goes in and 12 comes out. Passing the result back
    // to the setter would turn 12 percent into 0.12.
    int32_t getPercentEnduranceUsed() const;
    /// Days; -1 while there is no wear, or no hour, to take a rate from.
    int32_t getLifeRemaining() const;
    // Has no setter and no field of its own, so it follows from what else the record holds.
    KavrelPhysicalDiskSSDWearStatusEnum getSSDWearStatus() const;

    KavrelPhysicalDiskAuthStatusEnum getGlimCarrierAuthStatus() const { return _glimCarrierAuthStatus; }
    void setGlimCarrierAuthStatus(KavrelPhysicalDiskAuthStatusEnum value) { _glimCarrierAuthStatus = value; }
    /// What the authentication status Other stands for.
    static char const* getGlimCarrierOtherAuthStatus() { return "Internal Command Failure"; }
    int32_t getGlimCarrierAppFWRev() const { return _glimCarrierAppFWRev; }
    void setGlimCarrierAppFWRev(int32_t value) { _glimCarrierAppFWRev = value; }
    int32_t getGlimCarrierBootLoaderFWRev() const { return _glimCarrierBootLoaderFWRev; }
    void setGlimCarrierBootLoaderFWRev(int32_t value) { _glimCarrierBootLoaderFWRev = value; }

    static char const* diskStatusToStr(KavrelPhysicalDiskStatusEnum);
    static char const* SSDWearStatusToStr(KavrelPhysicalDiskSSDWearStatusEnum);
    static char const* diskConfigToStr(KavrelPhysicalDiskConfigEnum);
    static char const* diskInterfaceToStr(KavrelPhysicalDiskInterfaceEnum);
    static char const* diskPlacementToStr(KavrelPhysicalDiskPlacementEnum);
    // Returns a string that owns its text, where the functions above return bare pointers.
    static std::string diskLastFailureReasonToStr(KavrelPhysicalDiskLastFailureReasonEnum);

  private:
    static constexpr char const* undefined = "Undefined";

    kavrel::RecordLog _log;
    // In hundredths of a percent, as the setter takes it.
    int32_t _enduranceUsed = 0;
    int32_t _box = 0;
    // -1 until set, because 0 is a valid enclosure index.
    int32_t _enclosureBoxNumber = -1;
    int32_t _bay = 0;
    std::string _port;
    std::vector<KavrelPhysicalPath> _paths;
    std::vector<KavrelPhysicalPath> _lastAllPhysicalPaths;
    KavrelPhysicalDiskPlacementEnum _placement{};
    // The placeholder is not an empty text. A drive known to have no serial number needs an empty
    // one set, since the search goes by enclosure and bay only then.
    std::string _serialNumber = undefined;
    std::string _model = undefined;
    std::string _firmWareRevision = undefined;
    std::string _manufacturer = undefined;
    KavrelPhysicalDiskStatusEnum _status{};
    // Named explicitly because `{}` would give 0, which is None and would claim that there was no
    // failure.
    KavrelPhysicalDiskLastFailureReasonEnum _lastFailureReason =
        KavrelPhysicalDiskLastFailureReasonEnum::Unknown;
    KavrelPhysicalDiskConfigEnum _configuration{};
    bool _isActiveSpare = false;
    // True until told otherwise, unlike the other flags, so a fixed drive has to be marked as
    // such.
    bool _isHotSwappable = true;
    bool _hasMNPData = false;
    KavrelDiskStats _diskStatistics{};
    KavrelPhysicalDiskInterfaceEnum _interface{};
    uint32_t _driveRotationalSpeed = 0;
    KavrelPhysicalDiskNegotiatedDataWidthEnum _negotiatedWidth{};
    uint64_t _negotiatedSpeed = 0;
    uint32_t _blockSize = 0;
    uint64_t _totalBlocks = 0;
    uint64_t _remainingBlocks = 0;
    bool _supportsGasGauge = false;
    uint64_t _totalPowerOnHours = 0;
    KavrelPhysicalDiskAuthStatusEnum _glimCarrierAuthStatus{};
    // -1 keeps a revision that was never set apart from a revision 0.
    int32_t _glimCarrierAppFWRev = -1;
    int32_t _glimCarrierBootLoaderFWRev = -1;
};

using KavrelPhysicalDisks = std::vector<KavrelPhysicalDisk>;

/// The index of the first disk with the serial number or, when that is empty, in the enclosure's bay; or -1.
int32_t findPhysicalDiskInVector(std::string const& serialNumber, int32_t enclosureBoxNumber, int32_t bay,
                                 KavrelPhysicalDisks const&);
/// Stricter than the search: a disk without serial number is never taken for one that has one.
bool physicalKQdiskInVector(KavrelPhysicalDisk const&, KavrelPhysicalDisks const&);
// Both lists have the same type, so swapping them compiles and would report removed disks as new.
// With serial numbers A and B last seen and B and C current, C is the new one.
void findNewKQPhysicalDisks(KavrelPhysicalDisks const& lastSeen, KavrelPhysicalDisks const& current,
                            KavrelPhysicalDisks& out);
// Takes the lists in the same order as the function above, last seen first; in its example A is
// the removed one.
void findRemovedKQPhysicalDisks(KavrelPhysicalDisks const& lastSeen, KavrelPhysicalDisks const& current,
                                KavrelPhysicalDisks& out);
