#include "ProviderFramework/model/InstanceWriter.h"

#include "ProviderFramework/util/Arrays.h"
#include "ProviderFramework/util/CimValues.h"
#include "ProviderFramework/util/HostName.h"
#include "ProviderFramework/util/LocationLists.h"
#include "ProviderFramework/util/Names.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

KeyWriter& KeyWriter::system() {
    return text("SystemCreationClassName", CLASS_COMPUTER_SYSTEM).hostName("SystemName");
}

KeyWriter& KeyWriter::hostName(char const* name) {
    return text(name, HostName::get());
}

PropertyWriter& PropertyWriter::reference(char const* name, CmpiCpp::CmpiObjectPath const& path) {
    _instance.addProperty(name, path);
    return *this;
}

PropertyWriter& PropertyWriter::dateTime(char const* name, PropertyValue<time_t> seconds) {
    if (seconds.get()) {
        _instance.addProperty(name, CmpiCpp::makeCmpiDateTime(TRVUtil::getBroker(), *seconds.get()));
    }
    return *this;
}

PropertyWriter& PropertyWriter::interval(char const* name, PropertyValue<uint64_t> microseconds) {
    if (microseconds.get()) {
        _instance.addProperty(name,
                              CmpiCpp::makeCmpiDateTime(TRVUtil::getBroker(), *microseconds.get(), true));
    }
    return *this;
}

template <typename T>
PropertyWriter& PropertyWriter::addList(char const* name, PropertyList<T> const& values) {
    if (values.get() != nullptr) {
        _instance.addProperty(name, toArray(*values.get()));
    }
    return *this;
}

PropertyWriter& PropertyWriter::texts(char const* name, PropertyList<std::string> const& values) {
    return addList(name, values);
}

PropertyWriter& PropertyWriter::booleans(char const* name, PropertyList<bool> const& values) {
    return addList(name, values);
}

PropertyWriter& PropertyWriter::uint8s(char const* name, PropertyList<uint8_t> const& values) {
    return addList(name, values);
}

PropertyWriter& PropertyWriter::uint16s(char const* name, PropertyList<uint16_t> const& values) {
    return addList(name, values);
}

PropertyWriter& PropertyWriter::uint32s(char const* name, PropertyList<uint32_t> const& values) {
    return addList(name, values);
}

PropertyWriter& PropertyWriter::uint64s(char const* name, PropertyList<uint64_t> const& values) {
    return addList(name, values);
}

PropertyWriter& PropertyWriter::text(std::initializer_list<char const*> names,
                                     PropertyValue<std::string_view> value) {
    for (char const* const name : names) {
        text(name, value);
    }
    return *this;
}

PropertyWriter& PropertyWriter::keys(std::initializer_list<char const*> names) {
    auto const& path = _instance.getPath();
    for (char const* const name : names) {
        _instance.addProperty(name, path.getKey(name));
    }
    for (uint32_t i = 0; names.size() == 0 && i < path.getKeyCount(); ++i) {
        auto key = path.getKeyAt(i);
        _instance.addProperty(std::move(key.first), std::move(key.second));
    }
    return *this;
}

PropertyWriter& PropertyWriter::enabledState(uint16_t state) {
    return uint16("EnabledState", state)
        .uint16("RequestedState", REQUESTED_NOT_APPLICABLE)
        .uint16("EnabledDefault", STATE_ENABLED);
}

PropertyWriter& PropertyWriter::enabledDefaultAndState(uint16_t state) {
    return uint16("EnabledDefault", STATE_ENABLED)
        .uint16("EnabledState", state)
        .uint16("RequestedState", REQUESTED_NOT_APPLICABLE);
}

PropertyWriter& PropertyWriter::health(Health const& health) {
    return uint16("HealthState", health.healthState)
        .text("Status", health.status)
        .operationalStatus({health.operationalStatus},
                           {health.description != nullptr ? health.description : ""});
}

PropertyWriter& PropertyWriter::healthState(uint16_t state, std::vector<uint16_t> const& statuses,
                                            std::vector<std::string> const& descriptions) {
    return uint16("HealthState", state).operationalStatus(statuses, descriptions);
}

PropertyWriter& PropertyWriter::operationalStatus(std::vector<uint16_t> const& statuses,
                                                  std::vector<std::string> const& descriptions) {
    return uint16s("OperationalStatus", statuses).texts("StatusDescriptions", descriptions);
}

PropertyWriter& PropertyWriter::lastStateChange(time_t seconds) {
    return seconds != 0 ? dateTime("TimeOfLastStateChange", seconds) : interval("TimeOfLastStateChange", 0);
}

PropertyWriter& PropertyWriter::removalConditions(std::optional<bool> hotPluggable) {
    return uint16("RemovalConditions", !hotPluggable   ? REMOVAL_UNKNOWN
                                       : *hotPluggable ? REMOVABLE_WHEN_ON_OR_OFF
                                                       : REMOVABLE_WHEN_OFF);
}

PropertyWriter& PropertyWriter::version(PropertyValue<std::string_view> version, int numbers) {
    static constexpr char const* names[] = {"MajorVersion", "MinorVersion", "RevisionNumber"};
    text("VersionString", version);
    std::string const parts(version.get().value_or(""));
    if (TRVUtil::validateVersion(parts)) {
        for (int part = 0; part < numbers; ++part) {
            uint16_t number = 0;
            if (TRVUtil::stringVersionGetPart(parts, number, part)) {
                uint16(names[part], number);
            }
        }
    }
    return *this;
}

PropertyWriter& PropertyWriter::location(LocationLists const& lists) {
    return texts("LocationInformation", lists.texts).uint16s("LocationInfoDesc", lists.codes);
}

}  // namespace TRV
