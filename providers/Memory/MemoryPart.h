#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "MemoryAlerts.h"
#include "ProviderFramework/model/ManagedInstance.h"

namespace TRV {

using BoardData = MemoryMRAMemBoardSlotObject;
using ModuleData = MemoryMRAMemModuleSlotObject;

/// The first of an object's statuses, which is the one that counts.
template <typename Data>
std::optional<uint16_t> firstStatusOf(Data const& data) {
    auto const statuses = ask(data, &Data::getOperationalStatus);
    return statuses ? std::optional(statuses->front()) : std::nullopt;
}

/// What a data object tells of the health of a thing or of its slot.
struct Condition {
    std::optional<uint16_t> healthState;
    std::optional<std::vector<uint16_t>> statuses;
    std::optional<std::vector<std::string>> descriptions;

    template <typename Data>
    static Condition of(Data const& data) {
        return {ask(data, &Data::getHealthState), ask(data, &Data::getOperationalStatus),
                ask(data, &Data::getStatusDescriptions)};
    }
    template <typename Data>
    static Condition ofSlot(Data const& data) {
        return {ask(data, &Data::getSlotHealthState), ask(data, &Data::getSlotOperationalStatus),
                ask(data, &Data::getSlotStatusDescriptions)};
    }

    /// HealthState and the two lists. Lists of different lengths are logged as an error of the `culprit`.
    void write(PropertyWriter& property, Logger const& logger,
               char const* culprit = "MemoryModuleMRADataObject") const;
};

/// What the classes of one board, or of one socket, have in common. Their data never changes: a change of
/// the memory makes new instances.
template <typename Data>
class MemoryPart : public ManagedInstance {
  protected:
    MemoryPart(Logger const& logger, char const* className, int instanceId, Data const& data);

    /// Of the board or module; nothing when it is unknown.
    std::optional<physloc_t> location() const;
    physloc_t slotLocation() const;
    std::string makeTag() const;
    /// The text, and the processor if it has one.
    std::string onProcessor(std::string const& text) const;
    /// The prefix and the location; without one, `unknown` and the instance number.
    std::string title(char const* prefix, char const* unknown) const;

    /// Those of a board, a module or a slot.
    void keys(KeyWriter& key) override;
    // For a slot's location.
    void locationKeys(KeyWriter& key) const;
    void locationProperties(PropertyWriter& property, char const* prefix, uint16_t tagKind) const;

    int const _instanceId;
    Data const _data;
};

extern template class MemoryPart<BoardData>;
extern template class MemoryPart<ModuleData>;
using BoardPart = MemoryPart<BoardData>;
using SocketPart = MemoryPart<ModuleData>;

/// A board or a module: a member of the memory collection, which is announced when it degrades.
class MonitoredPart {
  public:
    virtual ~MonitoredPart() = default;

    /// The same for the same thing in every build of the model.
    virtual std::string tag() const = 0;
    virtual std::optional<uint16_t> firstStatus() const = 0;
    virtual MemoryAlertSource degradation() = 0;
};

constexpr uint16_t CONNECTOR_OTHER = 1;
constexpr uint16_t CONNECTOR_FEMALE = 3;

}  // namespace TRV
