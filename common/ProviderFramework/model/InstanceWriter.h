#pragma once

#include <cstdint>
#include <ctime>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "CmpiCpp/CmpiInstance.h"

namespace TRV {

class AssociationEnd;
struct LocationLists;

/// What an adapter's getter gives: `ask(_fan, &FanMRADataObject::getFanName)`. Nothing when it fails, which a
/// property writer takes as "leave the property out"; `.value_or(…)` gives a default instead.
template <typename Object, typename Owner, typename Value>
std::optional<Value> ask(Object& object, int (Owner::*getter)(Value&)) {
    Value value{};
    return (object.*getter)(value) == 0 ? std::optional<Value>(std::move(value)) : std::nullopt;
}
template <typename Object, typename Owner, typename Value>
std::optional<Value> ask(Object const& object, int (Owner::*getter)(Value&) const) {
    Value value{};
    return (object.*getter)(value) == 0 ? std::optional<Value>(std::move(value)) : std::nullopt;
}

/// A value for a property that is left out when it is an empty text or zero.
template <typename Value>
std::optional<Value> unlessEmpty(Value value) {
    return value != Value() ? std::optional<Value>(std::move(value)) : std::nullopt;
}

/// Takes an instance's keys, in the order of its path.
class KeyWriter {
  public:
    virtual KeyWriter& text(char const* name, std::string_view value) = 0;
    virtual KeyWriter& reference(char const* name, AssociationEnd const& end) = 0;

    /// CreationClassName: the instance's own class.
    KeyWriter& creationClass() { return text("CreationClassName", _className); }
    /// SystemCreationClassName and SystemName of the server.
    KeyWriter& system();
    KeyWriter& hostName(char const* name);

  protected:
    explicit KeyWriter(std::string_view className) : _className(className) {}
    ~KeyWriter() = default;

  private:
    std::string_view const _className;
};

/// A property's value: anything but a floating-point number that converts to the CIM type, or an optional
/// value. A null `char const*` is the empty text.
template <typename T>
class PropertyValue {
  public:
    template <typename V>
    PropertyValue(V const& value) : _value(convert(value)) {}
    template <typename V>
    PropertyValue(std::optional<V> const& value) {
        if (value) {
            _value = convert(*value);
        }
    }
    std::optional<T> const& get() const { return _value; }

  private:
    template <typename V>
    static T convert(V const& value) {
        static_assert(!std::is_floating_point_v<V>, "the cast may be undefined: use wholeNumber()");
        if constexpr (std::is_same_v<T, std::string_view> && std::is_pointer_v<V>) {
            return value != nullptr ? value : "";
        } else {
            return static_cast<T>(value);
        }
    }

    std::optional<T> _value;
};

/// A list as a property's value: a vector, its elements in braces, or an optional vector. It refers to a
/// vector that it is given, so it is for arguments only.
template <typename T>
class PropertyList {
  public:
    PropertyList(std::vector<T> const& values) : _values(&values) {}
    PropertyList(std::optional<std::vector<T>> const& values) : _values(values ? &*values : nullptr) {}
    PropertyList(std::initializer_list<T> values = {}) : _own(values), _values(&_own) {}
    PropertyList(PropertyList const&) = delete;
    PropertyList& operator=(PropertyList const&) = delete;

    /// Null when it is absent.
    std::vector<T> const* get() const { return _values; }

  private:
    std::vector<T> const _own = {};
    std::vector<T> const* const _values;
};

/// One row of a class's status table.
struct Health {
    uint16_t operationalStatus;
    char const* description;
    uint16_t healthState;
    char const* status;
};

/// Takes an instance's properties, in the order of its class. Every method is named after the CIM type that
/// it writes, and cuts the value to it. An optional value that isn't there leaves the property out.
class PropertyWriter {
  public:
    explicit PropertyWriter(CmpiCpp::CmpiInstance& instance) : _instance(instance) {}

    PropertyWriter& text(char const* name, PropertyValue<std::string_view> value) { return add(name, value); }
    PropertyWriter& boolean(char const* name, PropertyValue<bool> value) { return add(name, value); }
    PropertyWriter& uint8(char const* name, PropertyValue<uint8_t> value) { return add(name, value); }
    PropertyWriter& uint16(char const* name, PropertyValue<uint16_t> value) { return add(name, value); }
    PropertyWriter& uint32(char const* name, PropertyValue<uint32_t> value) { return add(name, value); }
    PropertyWriter& uint64(char const* name, PropertyValue<uint64_t> value) { return add(name, value); }
    PropertyWriter& sint32(char const* name, PropertyValue<int32_t> value) { return add(name, value); }
    PropertyWriter& sint64(char const* name, PropertyValue<int64_t> value) { return add(name, value); }
    PropertyWriter& reference(char const* name, CmpiCpp::CmpiObjectPath const& path);
    /// A point in time, in seconds since the epoch.
    PropertyWriter& dateTime(char const* name, PropertyValue<time_t> seconds);
    /// A length of time.
    PropertyWriter& interval(char const* name, PropertyValue<uint64_t> microseconds);

    PropertyWriter& texts(char const* name, PropertyList<std::string> const& values);
    PropertyWriter& booleans(char const* name, PropertyList<bool> const& values);
    PropertyWriter& uint8s(char const* name, PropertyList<uint8_t> const& values);
    PropertyWriter& uint16s(char const* name, PropertyList<uint16_t> const& values);
    PropertyWriter& uint32s(char const* name, PropertyList<uint32_t> const& values);
    PropertyWriter& uint64s(char const* name, PropertyList<uint64_t> const& values);

    /// The same text for several properties.
    PropertyWriter& text(std::initializer_list<char const*> names, PropertyValue<std::string_view> value);
    /// Keys again as properties; without names, all in the order of the path.
    PropertyWriter& keys(std::initializer_list<char const*> names = {});

    // Groups that return in many classes.

    /// EnabledState, RequestedState 12 (not applicable) and EnabledDefault 2 (enabled).
    PropertyWriter& enabledState(uint16_t state = 5);
    /// The same with EnabledDefault in front.
    PropertyWriter& enabledDefaultAndState(uint16_t state = 5);
    /// HealthState, Status, OperationalStatus and StatusDescriptions.
    PropertyWriter& health(Health const& health);
    /// The same without Status.
    PropertyWriter& healthState(uint16_t state, std::vector<uint16_t> const& statuses,
                                std::vector<std::string> const& descriptions);
    /// OperationalStatus and StatusDescriptions.
    PropertyWriter& operationalStatus(std::vector<uint16_t> const& statuses,
                                      std::vector<std::string> const& descriptions);
    /// TimeOfLastStateChange; 0 stands for "never" and gives a zero interval.
    PropertyWriter& lastStateChange(time_t seconds);
    /// RemovalConditions of a package that can or can't be replaced while the server runs, if that is known.
    PropertyWriter& removalConditions(std::optional<bool> hotPluggable);
    /// VersionString and the first `numbers` of MajorVersion, MinorVersion and RevisionNumber that the text
    /// has.
    PropertyWriter& version(PropertyValue<std::string_view> version, int numbers = 2);
    /// LocationInformation and LocationInfoDesc.
    PropertyWriter& location(LocationLists const& lists);

  private:
    template <typename T>
    PropertyWriter& add(char const* name, PropertyValue<T> const& value) {
        if (value.get()) {
            _instance.addProperty(name, *value.get());
        }
        return *this;
    }

    template <typename T>
    PropertyWriter& addList(char const* name, PropertyList<T> const& values);

    CmpiCpp::CmpiInstance& _instance;
};

}  // namespace TRV
