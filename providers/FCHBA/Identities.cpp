/*
 * Describes an adapter's driver, firmware and option ROM with one class that is steered by a
 * table. The kind picks the row when the object is built, for the class name, and again in
 * properties(), where the row's member pointers tell which getters of the adapter to call.
 * Versions and model texts are therefore fetched at each request and not kept.
 */
#include "Identities.h"

namespace TRV {

namespace {

using Getter = std::string (FcHbaAdapter::*)() const;

// Holds what differs between the kinds as plain data. Differences in which properties are written,
// and in what order, are in the checks of _kind in properties().
struct Identity {
    char const* className;
    char const* title;
    struct {
        char const* before;
        Getter model;
        char const* behind;
    } description;
    uint16_t classification;
    Getter version;
    char const* category;
};

// Indexed by AdapterIdentity::Kind.
constexpr Identity IDENTITIES[] = {
    {.className = "TRV_FCHBASoftwareIdentityDrv",
     .title = "FC HBA Driver",
     .description = {"", &FcHbaAdapter::getModelDescription, " Device Driver"},
     .classification = 2,
     .version = &FcHbaAdapter::getDriverVersion,
     .category = "Storage Fiber Channel"},
    {.className = "TRV_FCHBAFirmwareIdentityFW",
     .title = "FC HBA Firmware",
     .description = {"FC HBA Firmware details for ", &FcHbaAdapter::getModel, ""},
     .classification = 10,
     .version = &FcHbaAdapter::getFWVersion,
     .category = "Storage Device"},
    {.className = "TRV_FCHBAFirmwareIdentityBIOS",
     .title = "FC HBA Option ROM",
     .description = {"FC HBA Option ROM detail for ", &FcHbaAdapter::getModelDescription, ""},
     .classification = 11,
     .version = &FcHbaAdapter::getOptionROMVersion,
     .category = "System ROM"},
};

}  // namespace

// The row is picked with the parameter because _kind isn't set until the base class has been
// built.
AdapterIdentity::AdapterIdentity(Logger const& logger, Kind kind, FcHbaAdapter& adapter, int adapterNumber)
    : AdapterPart(logger, IDENTITIES[kind].className, adapter, adapterNumber), _kind(kind) {}

void AdapterIdentity::keys(KeyWriter& key) {
    key.text("InstanceID", "QZT:" + shortId());
}

void AdapterIdentity::properties(PropertyWriter& property) {
    Identity const& identity = IDENTITIES[_kind];
    // The getter returns a std::string, which is what lets both plus signs join texts. Firmware of
    // a model "M1" gives "FC HBA Firmware details for M1"; for the driver the fixed text comes
    // behind the model description instead.
    std::string const description =
        identity.description.before + (_adapter.*identity.description.model)() + identity.description.behind;
    std::string const version = (_adapter.*identity.version)();

    property.text("Caption", identity.title);
    // The place of Description depends on the kind: before ElementName for driver and firmware,
    // behind the classification texts for the option ROM. The two checks exclude each other, so it
    // is written once.
    if (_kind != OPTION_ROM) {
        property.text("Description", description);
    }
    property.text("ElementName", identity.title)
        .text("Name", _adapter.nodeWWNtoString())
        .texts("ClassificationDescriptions", {identity.title});
    if (_kind == OPTION_ROM) {
        property.text("Description", description);
    }
    property.uint16s("Classifications", {identity.classification})
        .keys()
        .text("Manufacturer", _adapter.getManufacturer());
    if (_kind != DRIVER) {
        property.text("SerialNumber", _adapter.getSerialNumber());
    }
    // The numeric version parts are fixed at 0 for an option ROM, so its version shows in
    // VersionString alone.
    if (_kind == OPTION_ROM) {
        property.text("VersionString", unlessEmpty(version))
            .texts("TargetTypes", {"HBA BIOS UNKNOWN"})
            .uint16("MajorVersion", 0)
            .uint16("MinorVersion", 0)
            .uint16("RevisionNumber", 0);
    } else {
        property.text("VersionString", version);
    }
    property.texts("IdentityInfoValue", {"QZT:" + _adapter.getModelDescription(), identity.category})
        .texts("IdentityInfoType", {"CIM:SoftwareFamily", "QZT:SoftwareCategory"});
}

}  // namespace TRV
