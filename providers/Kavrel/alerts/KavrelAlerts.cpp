/*
 * Holds the fixed settings of the six indication classes and builds one sender from each, all with
 * the same logger. Two small text helpers serve the code that fills in alerts: one names a
 * controller by model and slot, the other puts a label before a text unless the text is empty.
 */
#include "alerts/KavrelAlerts.h"

namespace TRV {

namespace {

// Fills in the opening and subject that five of the six classes share. The volume class has its
// own wording for both and is therefore written out in full.
constexpr AlertClass alertClass(char const* name, uint32_t oidCount, bool marksNoTrap = false) {
    return {.name = name,
            .opening = "Creating Kavrel Indication DB",
            .subject = "Kavrel",
            .oidCount = oidCount,
            .marksNoTrap = marksNoTrap};
}

// Gives the bare bool argument a readable name where it is passed.
constexpr bool MARKS_NO_TRAP = true;
constexpr AlertClass CACHE_ALERTS = alertClass("TRV_KavrelIndication", 10, MARKS_NO_TRAP);
constexpr AlertClass CONTROLLER_ALERTS = alertClass("TRV_KavrelCntlrIndication", 5);
constexpr AlertClass DRIVE_ALERTS = alertClass("TRV_KavrelDiskDriveIndication", 15, MARKS_NO_TRAP);
constexpr AlertClass VOLUME_ALERTS = {.name = "TRV_KavrelStorageVolumeIndication",
                                      .opening = "Creating Kavrel Indication Storage Volume DB",
                                      .subject = "Kavrel Storage Volume",
                                      .oidCount = 7,
                                      .marksNoTrap = false};
constexpr AlertClass ENCLOSURE_ALERTS = alertClass("TRV_KavrelStorageEnclosureIndication", 11);
constexpr AlertClass TEMPERATURE_ALERTS = alertClass("TRV_KavrelStorageEnclosureTempIndication", 4);

}  // namespace

// Members are initialised in the order of their declaration in the struct, whatever the order
// here, so keep the two lists alike.
KavrelSenders::KavrelSenders(Logger const& logger)
    : cache(logger, CACHE_ALERTS),
      controller(logger, CONTROLLER_ALERTS),
      drive(logger, DRIVE_ALERTS),
      volume(logger, VOLUME_ALERTS),
      enclosure(logger, ENCLOSURE_ALERTS),
      temperature(logger, TEMPERATURE_ALERTS) {}

std::string describeController(KavrelControllerData const& data) {
    return data.getModel() + " in Slot " + std::to_string(data.getPCISlotNumber());
}

// No space is put in between: "Kavrel Enclosure:" and "E1" give "Kavrel Enclosure:E1". The label
// must not be null.
std::string labelled(char const* label, std::string const& text) {
    return text.empty() ? text : label + text;
}

}  // namespace TRV
