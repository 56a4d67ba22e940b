// The layouts that others rely on: the driver on those of the requests, the plug-in on those of the records.

#include "ManagedResourceAdapters/SasHbaMRA/Csmi.h"
#include "ManagedResourceAdapters/SasHbaMRA/SasRecords.h"

// Compares a field's offset in whatever type the alias Layout names at the point of use, so each
// block below has a namespace of its own in which the alias can be declared anew. The asserts are
// evaluated at compile time only: a member that is added, widened or moved in a header stops the
// build here instead of shifting what the other side reads. Members that no AT names are held only
// by the total size and by their pinned neighbours.
#define AT(field, offset) (offsetof(Layout, field) == (offset))

namespace layoutOfCsmiHeader {
using Layout = CsmiHeader;
// Several requests below have their first own field at byte 20, directly behind a header of this
// size, so growing the header would move them all.
static_assert(sizeof(Layout) == 20);
static_assert(AT(length, 4) && AT(returnCode, 8) && AT(timeout, 12) && AT(direction, 16));
}  // namespace layoutOfCsmiHeader

namespace layoutOfCsmiControllerConfig {
using Layout = CsmiControllerConfig;
static_assert(sizeof(Layout) == 200);
static_assert(AT(boardId, 32) && AT(busType, 39) && AT(bus, 40) && AT(device, 41) && AT(function, 42) &&
              AT(serialNumber, 72) && AT(firmware, 154) && AT(bios, 162));
}  // namespace layoutOfCsmiControllerConfig

namespace layoutOfCsmiControllerStatus {
using Layout = CsmiControllerStatus;
static_assert(sizeof(Layout) == 56);
static_assert(AT(status, 20));
}  // namespace layoutOfCsmiControllerStatus

namespace layoutOfCsmiRaidInfo {
using Layout = CsmiRaidInfo;
static_assert(sizeof(Layout) == 120);
static_assert(AT(raidSets, 20) && AT(maxDrivesPerSet, 24));
}  // namespace layoutOfCsmiRaidInfo

namespace layoutOfCsmiRaidDrive {
using Layout = CsmiRaidDrive;
// This size is also the stride of the drives array in CsmiRaidConfig, so one extra byte here would
// displace each entry after the first.
static_assert(sizeof(Layout) == 136);
// The text fields have no room to spare: firmware gets 48 - 40 = 8 bytes and serialNumber 88 - 48
// = 40.
static_assert(AT(firmware, 40) && AT(serialNumber, 48) && AT(sasAddress, 88) && AT(status, 104) &&
              AT(usage, 105));
}  // namespace layoutOfCsmiRaidDrive

namespace layoutOfCsmiRaidConfig {
using Layout = CsmiRaidConfig;
// Room for 255 drives behind 56 fixed bytes, 34736 in all. readRaidSets sends only the part that
// sizeFor gives for the adapter's own limit.
static_assert(sizeof(Layout) == 56 + 255 * 136);
// Entry n starts at 56 + n * 136, so the third drive lies at byte 328.
static_assert(AT(raidSetIndex, 20) && AT(capacityMB, 24) && AT(stripeSize, 28) && AT(raidType, 32) &&
              AT(status, 33) && AT(information, 34) && AT(driveCount, 35) && AT(drives, 56));
}  // namespace layoutOfCsmiRaidConfig

namespace layoutOfCsmiIdentify {
using Layout = CsmiIdentify;
static_assert(sizeof(Layout) == 28);
static_assert(AT(targetProtocols, 3) && AT(sasAddress, 12) && AT(phyIdentifier, 20));
}  // namespace layoutOfCsmiIdentify

namespace layoutOfCsmiPhyEntry {
using Layout = CsmiPhyEntry;
static_assert(sizeof(Layout) == 64);
// The entry begins with one 28-byte CsmiIdentify, which is why portIdentifier follows at 28, and
// ends with another: attached at 36 + 28 = 64, the size of the entry.
static_assert(AT(portIdentifier, 28) && AT(linkRate, 29) && AT(attached, 36));
}  // namespace layoutOfCsmiPhyEntry

namespace layoutOfCsmiPhyInfo {
using Layout = CsmiPhyInfo;
// 24 fixed bytes and 32 entries of 64 bytes: 24 + 2048 = 2072.
static_assert(sizeof(Layout) == 2072);
static_assert(AT(numberOfPhys, 20) && AT(phys, 24));
}  // namespace layoutOfCsmiPhyInfo

namespace layoutOfCsmiDestination {
using Layout = CsmiDestination;
static_assert(sizeof(Layout) == 12);
// destinationOf in Requests.cpp fills this structure by position, so the order matters as much as
// the offsets: phy, port, rate, one more byte, then the 8-byte address that ends at 12.
static_assert(AT(portIdentifier, 1) && AT(connectionRate, 2) && AT(sasAddress, 4));
}  // namespace layoutOfCsmiDestination

namespace layoutOfCsmiSspPassThru {
using Layout = CsmiSspPassThru;
// The data of a request start right behind the structure, at byte 360, where exchange looks for
// them. Padding at the end would shift them.
static_assert(sizeof(Layout) == 360);
// The cdb has the 16 bytes from 44 to 60, and dataBytes is the last field before the data.
static_assert(AT(destination, 20) && AT(cdbLength, 40) && AT(cdb, 44) && AT(flags, 60) &&
              AT(dataLength, 88) && AT(connectionStatus, 92) && AT(scsiStatus, 97) && AT(dataBytes, 356));
}  // namespace layoutOfCsmiSspPassThru

namespace layoutOfCsmiStpPassThru {
using Layout = CsmiStpPassThru;
// Here too the data follow directly, at byte 156.
static_assert(sizeof(Layout) == 156);
// The command FIS has the 20 bytes from 36 to 56.
static_assert(AT(destination, 20) && AT(commandFis, 36) && AT(flags, 56) && AT(dataLength, 60) &&
              AT(connectionStatus, 64) && AT(dataBytes, 152));
}  // namespace layoutOfCsmiStpPassThru

namespace layoutOfCsmiSmpPassThru {
using Layout = CsmiSmpPassThru;
// Unlike the two requests above, this one carries its data inside: 1020 bytes from 36 for the
// request and 1020 from 1064 for the response, so its size is fixed.
static_assert(sizeof(Layout) == 2084);
static_assert(AT(destination, 20) && AT(requestLength, 32) && AT(request, 36) && AT(connectionStatus, 1056) &&
              AT(responseBytes, 1060) && AT(response, 1064));
}  // namespace layoutOfCsmiSmpPassThru

namespace layoutOfCsmiLocationIdentifier {
using Layout = CsmiLocationIdentifier;
static_assert(sizeof(Layout) == 96);
static_assert(AT(sasAddress, 4) && AT(bay, 92) && AT(carrierSelector, 95));
}  // namespace layoutOfCsmiLocationIdentifier

namespace layoutOfCsmiLocation {
using Layout = CsmiLocation;
// 28 fixed bytes and 255 identifiers of 96 bytes: 28 + 24480 = 24508.
static_assert(sizeof(Layout) == 24508);
static_assert(AT(host, 20) && AT(path, 21) && AT(target, 22) && AT(lun, 23) && AT(count, 25) &&
              AT(identifierLength, 26) && AT(identifiers, 28));
}  // namespace layoutOfCsmiLocation

namespace layoutOfCsmiCarrierInfo {
using Layout = CsmiCarrierInfo;
static_assert(sizeof(Layout) == 56);
static_assert(AT(selector, 20) && AT(supported, 21) && AT(authentication, 22));
}  // namespace layoutOfCsmiCarrierInfo

namespace layoutOfCsmiReadI2C {
using Layout = CsmiReadI2C;
static_assert(sizeof(Layout) == 540);
// The data area has 536 - 24 = 512 bytes, and length comes after it, not before.
static_assert(AT(selector, 20) && AT(offset, 22) && AT(data, 24) && AT(length, 536));
}  // namespace layoutOfCsmiReadI2C

namespace layoutOfSasHostInfo {
using Layout = SasHostInfo;
static_assert(sizeof(Layout) == 100);
static_assert(AT(hostNumber, 30));
}  // namespace layoutOfSasHostInfo

// Records hold pointers: only the host's 32-bit build has their offsets.
#if UINTPTR_MAX == UINT32_MAX

namespace layoutOfSasListRoot {
using Layout = SasListRoot;
// The size is no multiple of 4 and revision starts at the odd byte 9, so the numbers hold only
// while the records are packed without padding. A plain struct with a pointer in it would be
// rounded up to 24.
static_assert(sizeof(Layout) == 21);
static_assert(AT(pollInterval, 4) && AT(worstCondition, 8) && AT(revision, 9) && AT(options, 13) &&
              AT(firstUpdateDone, 17) && AT(resolveLocations, 18));
}  // namespace layoutOfSasListRoot

namespace layoutOfSasHbaRecord {
using Layout = SasHbaRecord;
static_assert(sizeof(Layout) == 316);
// From 4 to 28 there is one 4-byte pointer after another, the handle and the five list heads. With
// 8-byte pointers everything behind them would move. slotText has 128 bytes, the same as each
// hbaSlotText in the records below, into which it is copied.
static_assert(AT(handle, 4) && AT(phyDrvList, 8) && AT(logDrvList, 12) && AT(boxList, 16) &&
              AT(expanderList, 20) && AT(tapeDrvList, 24) && AT(hbaIndex, 28) && AT(slotText, 32) &&
              AT(slotNumber, 160) && AT(modelCode, 161) && AT(condition, 162) && AT(overallCondition, 163) &&
              AT(controllerCondition, 164) && AT(lastControllerCondition, 165) && AT(firmwareVersion, 167) &&
              AT(biosVersion, 184) && AT(serialNumber, 201) && AT(deviceCounter, 292) &&
              AT(boxCounter, 296) && AT(options, 300) && AT(firstUpdateDone, 304) && AT(pollInterval, 305));
}  // namespace layoutOfSasHbaRecord

namespace layoutOfSasLogDrvRecord {
using Layout = SasLogDrvRecord;
static_assert(sizeof(Layout) == 308);
// memberDrives has the 64 bytes from 174 to 238, directly followed by spareCount. UpdateLogDrvData
// writes SasDriveList::capacity numbers into each array, so a larger capacity needs another
// layout.
static_assert(AT(hbaIndex, 4) && AT(logDrvNumber, 8) && AT(capacityMB, 12) && AT(stripeSize, 16) &&
              AT(rebuildDriveIndex, 20) && AT(rebuildPercent, 24) && AT(raidLevelCode, 25) &&
              AT(condition, 26) && AT(lastStatus, 27) && AT(hbaSlotText, 28) && AT(osDeviceName, 156) &&
              AT(status, 169) && AT(memberCount, 170) && AT(memberDrives, 174) && AT(spareCount, 238) &&
              AT(spareDrives, 242));
}  // namespace layoutOfSasLogDrvRecord

namespace layoutOfSasPhyDrvRecord {
using Layout = SasPhyDrvRecord;
static_assert(sizeof(Layout) == 426);
// The texts have one byte more than the fields of CsmiRaidDrive that newAbsentDrive copies into
// them, for the terminator: 41 for the model, 9 for the firmware and 41 for the serial number,
// against 40, 8 and 40. sasAddressText has 17, enough for the 16 hexadecimal digits of an 8-byte
// address. Members such as statusInSet and refreshed have no offset here but still count towards
// the size.
static_assert(AT(hbaIndex, 4) && AT(driveIndex, 8) && AT(capacityMB, 12) && AT(usedReallocations, 16) &&
              AT(lastStatus, 20) && AT(status, 22) && AT(smartStatus, 23) && AT(condition, 24) &&
              AT(usage, 25) && AT(speedCode, 26) && AT(placementCode, 27) && AT(packageCode, 28) &&
              AT(phyIdentifier, 29) && AT(interfaceCode, 30) && AT(hbaSlotText, 31) &&
              AT(locationText, 159) && AT(modelText, 240) && AT(firmwareRevision, 281) &&
              AT(serialNumber, 290) && AT(osDeviceName, 331) && AT(sasAddressText, 343) &&
              AT(blockSize, 360) && AT(numberOfBlocks, 364) && AT(ssdInfoCode, 368) &&
              AT(ssdWearStatus, 369) && AT(ssdPowerOnHours, 370) && AT(ssdEnduranceUsedPercent, 374) &&
              AT(ssdLifeRemaining, 378) && AT(workloadLogSupported, 382) && AT(endOfLife, 383) &&
              AT(pollCountdown, 386) && AT(smartSupport, 390) && AT(carrierDataA, 391) &&
              AT(carrierDataB, 392) && AT(carrierAuthStatus, 393) && AT(carrierSelector, 394) &&
              AT(behindExpander, 395) && AT(ssdDataInvalid, 396) && AT(sasAddress, 402) && AT(boxId, 410) &&
              AT(seen, 418) && AT(bay, 419) && AT(locationUnknown, 420));
}  // namespace layoutOfSasPhyDrvRecord

namespace layoutOfSasBoxRecord {
using Layout = SasBoxRecord;
static_assert(sizeof(Layout) == 764);
// The two array addresses get 17 bytes each, as sasAddressText does in the drive's record, and the
// two array identifiers 64 each. The binary sasAddress at 732 isn't aligned to 8, which packing
// allows.
static_assert(AT(position, 4) && AT(tableIndex, 12) && AT(tableMark, 13) && AT(boxNumber, 15) &&
              AT(productId, 17) && AT(firmwareRevision, 34) && AT(vendorId, 42) && AT(fanStatus, 51) &&
              AT(condition, 52) && AT(temperatureStatus, 53) && AT(powerStatus, 55) && AT(driveBays, 57) &&
              AT(placementCode, 58) && AT(duplexCode, 59) && AT(serialNumber, 61) && AT(fanCondition, 86) &&
              AT(temperatureCondition, 88) && AT(hbaIndex, 90) && AT(hbaSlotText, 94) &&
              AT(powerCondition, 222) && AT(backplaneSpeedCode, 223) && AT(portText, 226) &&
              AT(numberOnPort, 230) && AT(lastFanStatus, 231) && AT(lastTemperatureStatus, 232) &&
              AT(lastPowerStatus, 233) && AT(presence, 234) && AT(kind, 235) && AT(locationText, 238) &&
              AT(arrayHostAddressText, 302) && AT(arrayAddressText, 319) && AT(arrayFirstId, 336) &&
              AT(arraySecondId, 400) && AT(carrierSupported, 464) && AT(slotStatus, 466) &&
              AT(sasAddress, 732) && AT(sasAddressText, 740) && AT(explored, 758) && AT(changed, 759));
}  // namespace layoutOfSasBoxRecord

namespace layoutOfSasExpanderRecord {
using Layout = SasExpanderRecord;
static_assert(sizeof(Layout) == 36);
static_assert(AT(expanderNumber, 4) && AT(position, 8) && AT(phyIdentifier, 16) && AT(portIdentifier, 17) &&
              AT(linkRate, 18) && AT(protocols, 19) && AT(sasAddress, 20) && AT(numberOfPhys, 28) &&
              AT(explored, 29) && AT(inherited, 30));
}  // namespace layoutOfSasExpanderRecord

namespace layoutOfSasTapeDrvRecord {
using Layout = SasTapeDrvRecord;
static_assert(sizeof(Layout) == 460);
// locationText has 81 bytes, as in the record of a physical drive, but modelText has 129 and
// serialNumber 65, so texts can't be copied between the two kinds by the size of the larger.
static_assert(AT(hbaIndex, 4) && AT(tapeIndex, 8) && AT(condition, 12) && AT(status, 15) &&
              AT(hbaSlotText, 16) && AT(locationText, 144) && AT(modelText, 225) &&
              AT(firmwareRevision, 354) && AT(serialNumber, 363) && AT(sasAddressText, 428) &&
              AT(present, 452));
}  // namespace layoutOfSasTapeDrvRecord

#endif
