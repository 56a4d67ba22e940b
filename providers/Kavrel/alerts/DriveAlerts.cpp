/*
 * Turns the state of a disk, the wear of an SSD and the state of a volume into alerts with SNMP
 * traps. For disks, eventOf maps the status to an event and codesOf maps the event to trap codes;
 * makeAlert then adds the trap from makeDriveTrap. Volumes are first reduced to a list of
 * operational statuses, whose front entry chooses the event. The public makers take the element's
 * earlier record, null when there is none, and return an empty optional when the status has no
 * event.
 */
#include <array>
#include <vector>

#include "Naming.h"
#include "ProviderFramework/util/Arrays.h"
#include "ProviderFramework/util/OperationalStatus.h"
#include "alerts/KavrelAlerts.h"
#include "elements/Element.h"

namespace TRV {

namespace {

using DiskStatus = KavrelPhysicalDiskStatusEnum;
using WearStatus = KavrelPhysicalDiskSSDWearStatusEnum;
using VolumeStatus = KavrelLogicalDiskStatusEnum;

constexpr int32_t TRAP_VOLUME = 3034;
constexpr int32_t TRAP_DRIVE = 3046;
constexpr int32_t TRAP_WEAR = 3049;

enum DriveEvent {
    EVENT_DRIVE_OK = 1,
    EVENT_DRIVE_FAILED = 2,
    EVENT_DRIVE_REBUILDING = 3,
    EVENT_DRIVE_PREDICTIVE_FAILURE = 4,
    EVENT_DRIVE_DEGRADED = 5,
    EVENT_WORN_OUT = 6,
    EVENT_NOT_AUTHENTICATED = 7,
    EVENT_WEAR_OK = 8,
    EVENT_WEAR_TWO_PERCENT = 9,
    EVENT_WEAR_FIVE_PERCENT = 10,
    EVENT_WEAR_56_DAYS = 11,
    EVENT_WEAR_UNKNOWN = 12
};
enum VolumeEvent { EVENT_VOLUME_OK = 1, EVENT_VOLUME_FAILED = 2, EVENT_VOLUME_DEGRADED = 3 };

// `atStart` means that there is no earlier record. A worn-out or unauthenticated drive then gets
// an event of its own; found later, the same status counts as a degraded drive.
std::optional<DriveEvent> eventOf(DiskStatus status, bool atStart) {
    switch (status) {
        case DiskStatus::OK:
            return EVENT_DRIVE_OK;
        case DiskStatus::PredictiveFailure:
            return EVENT_DRIVE_PREDICTIVE_FAILURE;
        case DiskStatus::Failed:
        case DiskStatus::FailedWithPaths:
            return EVENT_DRIVE_FAILED;
        case DiskStatus::Rebuilding:
            return EVENT_DRIVE_REBUILDING;
        case DiskStatus::SSDWearOut:
            return atStart ? EVENT_WORN_OUT : EVENT_DRIVE_DEGRADED;
        case DiskStatus::NotAuthenticated:
            return atStart ? EVENT_NOT_AUTHENTICATED : EVENT_DRIVE_DEGRADED;
        default:
            // Values below the vendor range that have no case above give no event at any time. At
            // start, those beyond NotAuthenticated give none either, so they are told of only when
            // there is an earlier record.
            if (static_cast<int32_t>(status) < FIRST_VENDOR_STATUS ||
                (atStart && status > DiskStatus::NotAuthenticated)) {
                return std::nullopt;
            }
            return EVENT_DRIVE_DEGRADED;
    }
}

std::optional<DriveEvent> eventOf(WearStatus status) {
    // Indexed by the numeric value of the wear status, so the order matters: 1 gives
    // EVENT_WEAR_OK, 5 gives EVENT_WORN_OUT, and 6 or more gives no event.
    constexpr std::array BY_STATUS = {EVENT_WEAR_UNKNOWN,      EVENT_WEAR_OK,          EVENT_WEAR_56_DAYS,
                                      EVENT_WEAR_FIVE_PERCENT, EVENT_WEAR_TWO_PERCENT, EVENT_WORN_OUT};
    auto const index = static_cast<size_t>(status);
    return index < BY_STATUS.size() ? std::optional(BY_STATUS[index]) : std::nullopt;
}

/// What an event's trap says of the drive.
struct DriveCodes {
    int32_t trap;
    int32_t flags;
    int status;
    // Decides whether the trap carries the disk's last failure reason or 0. The default lets codes
    // without a reason be written with three values.
    bool withFailureReason = false;
};

// `status` matters for degraded drives alone, since that event covers several statuses.
std::optional<DriveCodes> codesOf(DriveEvent event, DiskStatus status) {
    constexpr bool WITH_REASON = true;
    constexpr DriveCodes IN_ORDER = {TRAP_DRIVE, TRAP_NORMAL, 2};
    switch (event) {
        case EVENT_DRIVE_OK:
        // Unknown wear goes out as a plain drive trap, which leaves the wear variable at 0.
        case EVENT_WEAR_UNKNOWN:
            return IN_ORDER;
        case EVENT_DRIVE_FAILED:
            return DriveCodes{TRAP_DRIVE, TRAP_FAILED, 3, WITH_REASON};
        case EVENT_DRIVE_PREDICTIVE_FAILURE:
            return DriveCodes{TRAP_DRIVE, TRAP_DEGRADED, 4};
        case EVENT_DRIVE_DEGRADED: {
            // The event says degraded, yet the codes say in order, because a drive with a lost
            // path still works.
            if (status == DiskStatus::PathInError) {
                return IN_ORDER;
            }
            constexpr std::array BY_STATUS = {7, 5, 6};
            // Position in the vendor range: the first three statuses give 7, 5 and 6, later ones
            // 1. A value below the range turns into a huge size_t and gives 1 as well.
            auto const index = static_cast<size_t>(static_cast<int32_t>(status) - FIRST_VENDOR_STATUS);
            return DriveCodes{TRAP_DRIVE, TRAP_DEGRADED, index < BY_STATUS.size() ? BY_STATUS[index] : 1,
                              WITH_REASON};
        }
        case EVENT_WORN_OUT:
            return DriveCodes{TRAP_WEAR, TRAP_DEGRADED, 8};
        case EVENT_NOT_AUTHENTICATED:
            return DriveCodes{TRAP_DRIVE, TRAP_FAILED, 9};
        case EVENT_WEAR_OK:
        case EVENT_WEAR_TWO_PERCENT:
        case EVENT_WEAR_FIVE_PERCENT:
        case EVENT_WEAR_56_DAYS:
            return DriveCodes{TRAP_WEAR, TRAP_FAILED, 4};
        // A rebuilding drive ends here, so its alert has no trap.
        default:
            return std::nullopt;
    }
}

int driveTypeOf(KavrelPhysicalDiskInterfaceEnum interface) {
    return interface == KavrelPhysicalDiskInterfaceEnum::SATA  ? 3
           : interface == KavrelPhysicalDiskInterfaceEnum::SAS ? 4
                                                               : 1;
}

std::string describeDrive(KavrelPhysicalDisk const& disk) {
    return "Physical Volume " + pathsToUserStr(disk.getLastAllPhysicalPaths(), disk.getBay());
}

Trap makeDriveTrap(DriveCodes const& codes, uint16_t newStatus, AlertSource const& source,
                   KavrelPhysicalDisk const& disk) {
    // Packs box and bay into one number: box 2, bay 5 gives 2 * 65536 + 5 = 131077. Bays have to
    // stay below 65536 to keep the index unique, and boxes below 32768 to fit an int32_t.
    constexpr int32_t BAYS_PER_BOX = 65536;
    int32_t const index = disk.getEnclosureBoxNumber() * BAYS_PER_BOX + disk.getBay();
    auto const column = [&](int number) { return oid("3.2.5.1.1", number, source.number, index); };
    auto const reason = static_cast<uint16_t>(disk.getLastFailureReason());
    // The trap number tells wear traps from the others, for which the wear variable gets 0, and
    // "-1" in place of an oid.
    bool const ofWear = codes.trap == TRAP_WEAR;
    return {
        codes.trap,
        codes.flags,
        {{"tdyDaCntlrHwLocation", describeController(source.lastSeen), oid("3.2.2.1.1.20", source.number)},
         {"tdyDaPhyDrvCntlrIndex", source.number, column(1)},
         {"tdyDaPhyDrvIndex", index, column(2)},
         {"tdyDaPhyDrvLocationString", describeDrive(disk), column(64)},
         {"tdyDaPhyDrvType", driveTypeOf(disk.getInterface()), column(60)},
         {"tdyDaPhyDrvModel", disk.getModel(), column(3)},
         {"tdyDaPhyDrvFWRev", disk.getFirmWareRevision(), column(4)},
         {"tdyDaPhyDrvSerialNum", disk.getSerialNumber(), column(51)},
         {"tdyDaPhyDrvFailureCode", codes.withFailureReason ? reason : 0, column(55)},
         {"tdyDaPhyDrvStatus", codes.status, column(37)},
         {"tdyDaPhyDrvBusNumber", disk.getEnclosureBoxNumber(), column(50)},
         {"tdyDaPhyDrvSSDWearStatus", ofWear ? newStatus : 0, ofWear ? column(73) : "-1"}}};
}

/// `newStatus` is the one that the event tells of: that of the drive, or that of its wear.
Alert makeAlert(DriveEvent event, char const* failure, uint16_t newStatus, bool withheld,
                AlertSource const& source, KavrelPhysicalDisk const& disk) {
    std::string const interface = std::to_string(static_cast<uint16_t>(disk.getInterface()));
    // A serial number with this marker leaves the alert's field empty; the trap still carries the
    // text as the disk gives it.
    bool const hasSerialNumber = disk.getSerialNumber().find("NoSerialNum") == std::string::npos;
    Alert alert = {
        .event = event,
        .element = getDiskDrivePath(source.lastSeen, source.number, disk).str(),
        .logicalLocation = describeDrive(disk),
        .physicalLocation = std::to_string(disk.getBay()),
        .firmwareVersion = labelled("Kavrel Physical Drive:", disk.getFirmWareRevision()),
        .serialNumber = hasSerialNumber ? labelled("Kavrel Physical Disk:", disk.getSerialNumber()) : "",
        .model = disk.getModel(),
        .controllerLocation = describeController(source.lastSeen),
        .variables = {{"FailureDescription", VARIABLE_TEXT, failure},
                      {"DriveInterface", VARIABLE_UINT16, interface},
                      {"LastFailureDescription", VARIABLE_TEXT,
                       KavrelPhysicalDisk::diskLastFailureReasonToStr(disk.getLastFailureReason())}},
        .log = {std::string("set variable properties: Description: ") + failure +
                    " Drive Interface: " + interface,
                "Kavrel Disk Drive populating SNMP trap info"},
        .withheld = withheld};
    // Asks with the disk's own status, since `newStatus` may be that of its wear. A withheld alert
    // is still returned, but without a trap and the log line for it.
    if (auto const codes = codesOf(event, disk.getStatus()); codes && !withheld) {
        alert.trap = makeDriveTrap(*codes, newStatus, source, disk);
        alert.log.emplace_back("Kavrel Disk Drive sending SNMP trap info");
    }
    return alert;
}

// The front entry is the general status and is there in every case, which makeVolumeAlert relies
// on; a second entry, where present, adds a vendor status as detail.
std::vector<uint16_t> operationalStatusOf(VolumeStatus status) {
    switch (status) {
        case VolumeStatus::OK:
            return {OPSTATUS_OK};
        case VolumeStatus::Failed:
            return {OPSTATUS_ERROR};
        case VolumeStatus::AllPathsFailed:
            return {OPSTATUS_ERROR, static_cast<uint16_t>(VolumeStatus::PathInError)};
        default:
            if (static_cast<int32_t>(status) < FIRST_VENDOR_STATUS) {
                return {OPSTATUS_UNKNOWN};
            }
            return {OPSTATUS_DEGRADED, static_cast<uint16_t>(status)};
    }
}

int degradedVolumeCode(VolumeStatus status) {
    // Indexed by the distance from the first vendor status: 0 gives 9, 13 gives 15, and anything
    // from 14 on gives 1.
    constexpr std::array BY_STATUS = {9, 12, 10, 11, 5, 4, 13, 14, 6, 7, 8, 16, 1, 15};
    auto const index = static_cast<size_t>(static_cast<int32_t>(status) - FIRST_VENDOR_STATUS);
    return index < BY_STATUS.size() ? BY_STATUS[index] : 1;
}

}  // namespace

std::optional<Alert> makeDriveAlert(AlertSource const& source, KavrelPhysicalDisk const& disk,
                                    KavrelPhysicalDisk const* before) {
    DiskStatus const now = disk.getStatus();
    auto const event = eventOf(now, before == nullptr);
    if (!event) {
        return std::nullopt;
    }
    // A drive that loses one of its paths, or gets it back, works all along.
    DiskStatus const old = before != nullptr ? before->getStatus() : DiskStatus::OK;
    // Without an earlier record the old status counts as OK, so a drive first seen with
    // PathInError is withheld if it has an event at all. A change from Failed to OK is told in
    // full, as neither pair matches.
    bool const withheld = (old == DiskStatus::OK && now == DiskStatus::PathInError) ||
                          (old == DiskStatus::PathInError && now == DiskStatus::OK);
    return makeAlert(*event, "DiskDriveStatusChange", static_cast<uint16_t>(now), withheld, source, disk);
}

std::optional<Alert> makeWearAlert(AlertSource const& source, KavrelPhysicalDisk const& disk,
                                   KavrelPhysicalDisk const* before) {
    WearStatus const now = disk.getSSDWearStatus();
    auto const event = eventOf(now);
    if (!event) {
        return std::nullopt;
    }
    // Wear alerts are never withheld; an earlier record changes just the failure text, not the
    // event.
    return makeAlert(*event,
                     before != nullptr ? "DiskDriveSSDStatusChange" : "DiskDriveSSDWearOutStatusChange",
                     static_cast<uint16_t>(now), false, source, disk);
}

// The event depends on the current status alone; an earlier record changes the failure text and
// adds the previous statuses.
std::optional<Alert> makeVolumeAlert(AlertSource const& source, KavrelLogicalDisk const& volume,
                                     KavrelLogicalDisk const* before) {
    auto const statuses = operationalStatusOf(volume.getStatus());
    auto const alert = [&](VolumeEvent event, int32_t flags, int status) {
        // Shifts the number by one for text and trap alike: volume 0 becomes "Logical Volume 1"
        // and has index 1 in the trap.
        uint32_t const index = volume.getLogicalVolumeNumber() + 1;
        std::string const location = "Logical Volume " + std::to_string(index) + " (" +
                                     KavrelLogicalDisk::toleranceToStr(volume.getTolerance()) + ")";
        std::string const failure =
            before != nullptr ? "StorageVolumeStateChange" : "LogicalVolumeStateChange";
        auto const column = [&](int number) { return oid("3.2.3.1.1", number, source.number, index); };
        Alert result = {
            .event = event,
            .element = getStorageVolumePath(source.lastSeen, source.number, volume).str(),
            .logicalLocation = location,
            .variables = {{"FailureDescription", VARIABLE_TEXT, failure}},
            .properties = {{"DeviceOperationalStatus", toArray(statuses)}},
            .trap = Trap{TRAP_VOLUME,
                         flags,
                         {{"tdyDaCtrlrHwLocation", location, oid("3.2.2.1.1.20", source.number)},
                          {"tdyDaLogDrvCtlrIndex", source.number, column(1)},
                          {"tydDaLogDrvIndex", index, column(2)},
                          {"tdyDaLogDrvStatus", status, column(4)}}},
            .log = {"set variable names: " + failure, "Kavrel Storage Volume - populating SNMP trap info",
                    "Kavrel Storage Volume sending SNMP trap info"}};
        if (before != nullptr) {
            result.properties.emplace_back("DeviceOperationalStatusPrevious",
                                           toArray(operationalStatusOf(before->getStatus())));
        }
        return result;
    };
    // An unknown status ends in the default, so a volume whose state can't be told raises no
    // alert.
    switch (statuses.front()) {
        case OPSTATUS_OK:
            return alert(EVENT_VOLUME_OK, TRAP_NORMAL, 2);
        case OPSTATUS_ERROR:
            return alert(EVENT_VOLUME_FAILED, TRAP_FAILED, 3);
        case OPSTATUS_DEGRADED:
            return alert(EVENT_VOLUME_DEGRADED, TRAP_DEGRADED, degradedVolumeCode(volume.getStatus()));
        default:
            return std::nullopt;
    }
}

}  // namespace TRV
