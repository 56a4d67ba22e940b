/*
 * Holds what the board and module classes share: reading locations, building names and keys from
 * them, and writing health. The derived classes call title() and locationProperties() with their
 * own prefixes. A location that can't be read never stops the writing; the instance number then
 * helps to tell the parts apart.
 */
#include "MemoryPart.h"

#include "PhysicalLocation.h"
#include "Physloc/TRVPhysloc.h"
#include "ProviderFramework/util/LocationLists.h"

namespace TRV {

// If either list is missing, both are replaced by a single unknown entry, so that they still
// match. Lists of different lengths are logged but written as they are.
void Condition::write(PropertyWriter& property, Logger const& logger, char const* culprit) const {
    uint16_t const health = healthState.value_or(MEMORY_HEALTH_UNKNOWN);
    if (!statuses || !descriptions) {
        property.healthState(health, {MEMORY_UNKNOWN}, {"Memory module status: Unknown"});
        return;
    }
    if (statuses->size() != descriptions->size()) {
        logger.error(
            "%s didn't give same number of elements for getOperationStatus (%d elements) does not "
            "getStatusDescriptions (%d elements)",
            culprit, static_cast<int>(statuses->size()), static_cast<int>(descriptions->size()));
    }
    property.healthState(health, *statuses, *descriptions);
}

template <typename Data>
MemoryPart<Data>::MemoryPart(Logger const& logger, char const* className, int instanceId, Data const& data)
    : ManagedInstance(logger, className), _instanceId(instanceId), _data(data) {}

template <typename Data>
std::optional<physloc_t> MemoryPart<Data>::location() const {
    physloc_t location{};
    return _data.getPhysLoc(location) == 0 ? std::optional(location) : std::nullopt;
}

// The result of the call is ignored: the location starts as BMC_physloc_NULL, so there is a
// defined value to return even when nothing is filled in.
template <typename Data>
physloc_t MemoryPart<Data>::slotLocation() const {
    physloc_t location = BMC_physloc_NULL;
    _data.getSlotPhysLoc(location);
    return location;
}

// Built from the location of the board or module, not of its slot. The instance number goes in as
// well, for parts whose location is unknown.
template <typename Data>
std::string MemoryPart<Data>::makeTag() const {
    return uniqueId(location().value_or(BMC_physloc_NULL), _instanceId);
}

// Processor 0, or one that can't be read, means that the text stays as it is.
template <typename Data>
std::string MemoryPart<Data>::onProcessor(std::string const& text) const {
    uint8_t const processor = ask(_data, &Data::getProcNumber).value_or(0);
    return processor == 0 ? text : text + " on Processor " + std::to_string(processor);
}

template <typename Data>
std::string MemoryPart<Data>::title(char const* prefix, char const* unknown) const {
    auto const place = location();
    // The inner brackets make a std::string first, as two C strings can't be added. Instance 3
    // might read "Memory Module Socket Unknown [instance id:3]".
    return onProcessor(place ? prefix + TRVPhysloc::physlocToHWLocation(*place)
                             : unknown + (" Unknown [instance id:" + std::to_string(_instanceId) + ']'));
}

template <typename Data>
void MemoryPart<Data>::keys(KeyWriter& key) {
    key.creationClass().text("Tag", makeTag());
}

template <typename Data>
void MemoryPart<Data>::locationKeys(KeyWriter& key) const {
    key.text("PhysicalPosition", physloc::positionText(slotLocation()))
        .text("Name", uniqueId(slotLocation(), _instanceId));
}

template <typename Data>
void MemoryPart<Data>::locationProperties(PropertyWriter& property, char const* prefix,
                                          uint16_t tagKind) const {
    property.keys()
        .text({"Caption", "ElementName", "Description"},
              onProcessor(prefix + TRVPhysloc::physlocToHWLocation(slotLocation())))
        .text("ElementLocationTag", physloc::positionText(slotLocation()))
        .uint16("ElementLocationTagDesc", tagKind);
}

// The member templates are defined here, so another data type needs a line here and an `extern
// template` in the header.
template class MemoryPart<BoardData>;
template class MemoryPart<ModuleData>;

}  // namespace TRV
