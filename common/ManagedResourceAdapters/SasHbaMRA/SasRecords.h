// The records that the library keeps of SAS adapters and of all behind them. The SAS plug-in reads them in
// place between updates, so their layout is fixed.
//
// Records are packed: copy a field that is wider than a byte, never point or refer to it. They start zeroed,
// so every code may be 0 as well. The fields named "last…" belong to the plug-in; the library never writes
// them.
#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>

struct SasHandle;

/// Most significant byte first.
using SasAddress = std::array<uint8_t, 8>;

/// Of two conditions the larger is the worse.
enum class SasCondition : uint8_t { Other = 1, Ok, Degraded, Failed };

/// Where a device was found: on a phy of the adapter, on a phy of an expander, or in a slot of a box.
struct [[gnu::packed]] SasPosition {
    static constexpr uint32_t onAdapter = 0;
    static constexpr uint32_t inBox = 0x10000000;

    /// `onAdapter`, an expander's number, or `inBox` plus a box's number.
    uint32_t parent;
    /// The phy, or the slot from 1.
    uint32_t index;

    bool operator==(SasPosition const&) const = default;
};

// ---- Physical drives

enum class SasDriveStatus : uint8_t {
    Other = 1,
    Ok,
    PredictiveFailure,
    Offline,
    Failed,
    MissingWasOk,
    MissingWasPredictiveFailure,
    MissingWasOffline,
    MissingWasFailed,
    WearOut,
    MissingWasWearOut,
    NotAuthenticated,
    MissingWasNotAuthenticated,
};
/// Values above `FailurePredicted` predict a failure too, and tell its kind.
enum class SasSmartStatus : uint8_t { Unknown = 1, Ok, FailurePredicted };
enum class SasSmartSupport : uint8_t { NotChecked, Unknown, Disabled, Enabled };
/// A spare that has taken a member's place counts as unassigned.
enum class SasDriveUsage : uint8_t { Member = 2, Spare, Unassigned };
enum class SasDriveSpeed : uint8_t { NotKnown, Other, Rpm7200, Rpm10000, Rpm15000, SolidState };
enum class SasPlacement : uint8_t { Unknown = 1, Internal, External };
enum class SasNaming : uint8_t { FromRaidConfiguration = 1, ByPort, Discovered };
enum class SasInterface : uint8_t { Other = 1, Sas, Sata };
enum class SasSolidState : uint8_t { Unknown = 1, No, Yes };
enum class SasWearStatus : uint8_t { Unknown = 1, Ok, FewDaysLeft, FivePercentLeft, TwoPercentLeft, WornOut };
enum class SasCarrierStatus : uint8_t { Unknown = 1, NoCarrier, NotAuthenticated, Authenticated };

struct [[gnu::packed]] SasPhyDrvRecord {
    /// Of the three solid-state numbers.
    static constexpr int32_t unknown = -1;

    SasPhyDrvRecord* next;
    uint32_t hbaIndex;
    uint32_t driveIndex;
    uint32_t capacityMB;
    uint32_t usedReallocations;
    SasDriveStatus lastStatus;
    uint8_t reserved21;
    SasDriveStatus status;
    SasSmartStatus smartStatus;
    SasCondition condition;
    SasDriveUsage usage;
    SasDriveSpeed speedCode;
    SasPlacement placementCode;
    SasNaming packageCode;
    uint8_t phyIdentifier;
    SasInterface interfaceCode;
    char hbaSlotText[128];
    char locationText[81];
    char modelText[41];
    char firmwareRevision[9];
    char serialNumber[41];
    char osDeviceName[12];
    char sasAddressText[17];
    uint32_t blockSize;
    /// 0 when unknown, or too many for the field.
    uint32_t numberOfBlocks;
    SasSolidState ssdInfoCode;
    SasWearStatus ssdWearStatus;
    int32_t ssdPowerOnHours;
    /// Hundredths of a percent.
    int32_t ssdEnduranceUsedPercent;
    /// Hours.
    int32_t ssdLifeRemaining;
    bool workloadLogSupported;
    bool endOfLife;
    uint8_t reserved384[2];
    /// Updates until the reallocations and the workload log are read again.
    uint32_t pollCountdown;
    SasSmartSupport smartSupport;
    uint8_t carrierDataA;
    uint8_t carrierDataB;
    SasCarrierStatus carrierAuthStatus;
    uint8_t carrierSelector;
    bool behindExpander;
    bool ssdDataInvalid;
    uint8_t reserved397[5];
    SasAddress sasAddress;
    /// The two words of the position.
    uint32_t boxId;
    uint32_t positionIndex;
    /// The running update has dealt with the drive, if only by marking it missing.
    bool seen;
    /// 0 when unknown.
    uint8_t bay;
    /// Only a RAID configuration tells of the drive.
    bool locationUnknown;
    /// The drive itself has answered in the running update.
    bool refreshed;
    /// What its RAID set last said of it; 0 when none has.
    SasDriveStatus statusInSet;
    SasDriveUsage usageInSet;
    /// The drive itself answered then. An adapter may hide its sets' members.
    bool answeredWithSet;
    uint8_t reserved425;

    SasPosition position() const { return {boxId, positionIndex}; }
    void setPosition(SasPosition position) {
        boxId = position.parent;
        positionIndex = position.index;
    }
    bool isInBox() const { return (boxId & SasPosition::inBox) != 0; }
};

// ---- Logical drives

enum class SasRaidLevel : uint8_t { Other = 1, Raid0, Raid1, Raid10, Raid5, Raid15, Volume };
enum class SasLogDrvStatus : uint8_t { Other = 1, Ok, Degraded, Rebuilding, Failed, Offline };

/// Drive indexes in ascending order.
struct SasDriveList {
    static constexpr uint32_t capacity = 16;

    uint32_t count = 0;
    uint32_t numbers[capacity] = {};

    uint32_t const* begin() const { return numbers; }
    uint32_t const* end() const { return numbers + std::min(count, capacity); }
    bool contains(uint32_t number) const { return std::find(begin(), end(), number) != end(); }
};

struct [[gnu::packed]] SasLogDrvRecord {
    static constexpr int32_t noDrive = -1;
    static constexpr uint8_t notRebuilding = 255;

    SasLogDrvRecord* next;
    uint32_t hbaIndex;
    /// The RAID set's index plus 1.
    uint32_t logDrvNumber;
    uint32_t capacityMB;
    uint32_t stripeSize;
    int32_t rebuildDriveIndex;
    uint8_t rebuildPercent;
    SasRaidLevel raidLevelCode;
    SasCondition condition;
    SasLogDrvStatus lastStatus;
    char hbaSlotText[128];
    char osDeviceName[13];
    SasLogDrvStatus status;
    uint32_t memberCount;
    uint32_t memberDrives[SasDriveList::capacity];
    uint32_t spareCount;
    uint32_t spareDrives[SasDriveList::capacity];
    /// It didn't answer when the sets were last asked.
    bool silent;
    uint8_t reserved307;

    /// Copies of the two lists.
    SasDriveList members() const;
    SasDriveList spares() const;
};

// ---- Boxes

enum class SasFanStatus : uint8_t { Other = 1, Ok, Failed, NotInstalled, Degraded };
/// Of a box's temperature and of its power supplies.
enum class SasBoxPartStatus : uint8_t { Other = 1, Ok, Degraded, Failed, NotInstalled };
enum class SasBoxPresence : uint8_t { Ordinary = 2, ArrayPresent, ArrayGone };
enum class SasBoxKind : uint8_t { Ordinary = 2, StorageArray };

/// The fields named "fixed…" keep the value that `DefaultBox` gives them.
struct [[gnu::packed]] SasBoxRecord {
    SasBoxRecord* next;
    SasPosition position;
    uint8_t tableIndex;
    bool tableMark;
    uint8_t reserved14;
    uint8_t boxNumber;
    uint8_t fixed16;
    char productId[17];
    char firmwareRevision[5];
    uint8_t reserved39[3];
    char vendorId[9];
    SasFanStatus fanStatus;
    SasCondition condition;
    SasBoxPartStatus temperatureStatus;
    uint8_t fixed54;
    SasBoxPartStatus powerStatus;
    uint8_t fixed56;
    uint8_t driveBays;
    SasPlacement placementCode;
    uint8_t duplexCode;
    uint8_t fixed60;
    char serialNumber[24];
    uint8_t fixed85;
    SasCondition fanCondition;
    uint8_t fixed87;
    SasCondition temperatureCondition;
    uint8_t fixed89;
    uint32_t hbaIndex;
    char hbaSlotText[128];
    SasCondition powerCondition;
    uint8_t backplaneSpeedCode;
    uint8_t reserved224;
    uint8_t fixed225;
    /// Empty when the box is named by its number.
    char portText[4];
    uint8_t numberOnPort;
    SasFanStatus lastFanStatus;
    SasBoxPartStatus lastTemperatureStatus;
    SasBoxPartStatus lastPowerStatus;
    SasBoxPresence presence;
    SasBoxKind kind;
    uint8_t reserved236[2];
    char locationText[64];
    char arrayHostAddressText[17];
    char arrayAddressText[17];
    char arrayFirstId[64];
    char arraySecondId[64];
    bool carrierSupported;
    uint8_t reserved465;
    /// The SES status code of each slot, from 1; at 0 that of all slots together.
    uint8_t slotStatus[266];
    SasAddress sasAddress;
    char sasAddressText[17];
    uint8_t reserved757;
    bool explored;
    /// A storage array has appeared after the first update, or has gone.
    bool changed;
    /// Until then the statuses of its fans, temperature and power supplies are mere defaults.
    bool statusesRead;
    uint8_t reserved761[3];
};

// ---- Expanders and tape drives

struct [[gnu::packed]] SasExpanderRecord {
    SasExpanderRecord* next;
    uint32_t expanderNumber;
    SasPosition position;
    /// The adapter's phy that reaches it.
    uint8_t phyIdentifier;
    uint8_t portIdentifier;
    uint8_t linkRate;
    uint8_t protocols;
    SasAddress sasAddress;
    uint8_t numberOfPhys;
    bool explored;
    uint8_t inherited;
    uint8_t reserved31[5];
};

enum class SasTapeStatus : uint8_t { Present = 2, Offline };

struct [[gnu::packed]] SasTapeDrvRecord {
    SasTapeDrvRecord* next;
    uint32_t hbaIndex;
    uint32_t tapeIndex;
    SasCondition condition;
    uint8_t reserved13[2];
    SasTapeStatus status;
    char hbaSlotText[128];
    char locationText[81];
    char modelText[129];
    char firmwareRevision[5];
    uint8_t reserved359[4];
    char serialNumber[65];
    char sasAddressText[17];
    uint8_t reserved445[7];
    bool present;
    uint8_t reserved453[7];
};

// ---- Adapters

enum SasOption : uint32_t { sasSkipReallocations = 1, sasSkipSmart = 2, sasSkipTapeDrives = 4 };

struct [[gnu::packed]] SasHbaRecord {
    static constexpr uint8_t embeddedSlot = 0;
    static constexpr uint8_t unknownSlot = 255;
    /// The model code of an adapter that isn't one of the maker's.
    static constexpr uint8_t genericModel = 2;

    SasHbaRecord* next;
    SasHandle* handle;
    SasPhyDrvRecord* phyDrvList;
    SasLogDrvRecord* logDrvList;
    SasBoxRecord* boxList;
    SasExpanderRecord* expanderList;
    SasTapeDrvRecord* tapeDrvList;
    uint32_t hbaIndex;
    char slotText[128];
    uint8_t slotNumber;
    uint8_t modelCode;
    SasCondition condition;
    /// Of the adapter and all behind it.
    SasCondition overallCondition;
    SasCondition controllerCondition;
    SasCondition lastControllerCondition;
    uint8_t reserved166;
    char firmwareVersion[17];
    char biosVersion[17];
    char serialNumber[81];
    uint8_t reserved282[10];
    /// The last number given to a drive or an expander.
    uint32_t deviceCounter;
    uint32_t boxCounter;
    uint32_t options;
    /// The root's, as they were when this adapter's previous update ended.
    bool firstUpdateDone;
    uint32_t pollInterval;
    /// As the adapter last counted them.
    uint32_t raidSets;
    /// Its condition is unknown only because it didn't answer.
    bool conditionUnread;
    uint8_t reserved314[2];
};

/// The caller owns it, and zeroes it before `CreateSasLists`.
struct [[gnu::packed]] SasListRoot {
    SasHbaRecord* hbaList;
    /// Seconds between updates. With 0, what is otherwise read once an hour is read in every update.
    uint32_t pollInterval;
    SasCondition worstCondition;
    uint8_t revision[3];
    uint8_t reserved12;
    /// Bits of `SasOption`.
    uint32_t options;
    bool firstUpdateDone;
    /// Whether an update opens the location service itself.
    uint8_t resolveLocations;
    uint8_t reserved19[2];
};

/// A list from its head, for a loop. The loop may take the record at hand out of the list and free it.
template <typename Record>
class SasList {
  public:
    class Iterator {
      public:
        explicit Iterator(Record* record) : _record(record), _next(record ? record->next : nullptr) {}
        Record* operator*() const { return _record; }
        Iterator& operator++() { return *this = Iterator(_next); }
        bool operator!=(Iterator const& other) const { return _record != other._record; }

      private:
        Record* _record;
        Record* _next;
    };

    explicit SasList(Record* head) : _head(head) {}
    Iterator begin() const { return Iterator(_head); }
    Iterator end() const { return Iterator(nullptr); }

    /// The first record that matches, or null.
    template <typename Matches>
    Record* find(Matches const& matches) const {
        Record* record = _head;
        while (record && !matches(*record)) {
            record = record->next;
        }
        return record;
    }

  private:
    Record* _head;
};
