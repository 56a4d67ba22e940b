#include "ProviderFramework/provider/IncludeFlags.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "CmpiCpp/CmpiStatus.h"
#include "ProviderFramework/util/HostName.h"

namespace TRV {

using CmpiCpp::CmpiInstance;
using CmpiCpp::CmpiStatus;

namespace {

constexpr char INCLUDED[] = "Included";

void logIfAny(Logger const& logger, char const* line) {
    if (line != nullptr) {
        logger.info("%s", line);
    }
}

std::optional<bool> includedIn(CmpiInstance const& instance) {
    for (uint32_t i = 0; i < instance.getPropertyCount(); ++i) {
        auto const [name, value] = instance.getPropertyAt(i);
        if (name == INCLUDED && value.getType() == CMPI_boolean && !value.isArray() && !value.isNull()) {
            return value.as<bool>();
        }
    }
    return std::nullopt;
}

}  // namespace

Includable::~Includable() = default;
MembershipClass::~MembershipClass() = default;

IncludeFlags::IncludeFlags(Logger const& logger, IncludeFlagsClass flagsClass)
    : _logger(logger), _class(std::move(flagsClass)) {}

void IncludeFlags::open() {
    _logger.info("%s", _class.opening);
    _dataStore = makeDataStore(_class.store);
    _logger.info("Getting EV");
    if (int const result = _class.getFilter(&_includeFlags); result != 0) {
        _logger.info("Getting EV for filter failed with %d", result);
        _includeFlags.clear();
        return;
    }
    _logger.info("Getting EV for filter worked size = %zu", _includeFlags.size());
    for (size_t i = 0; i < _includeFlags.size(); ++i) {
        _logger.info("EV filter value [%zu] = %d", i, _includeFlags[i] ? 1 : 0);
    }
}

std::optional<bool> IncludeFlags::romBit(Includable const& member) const {
    auto const index = static_cast<size_t>(member.getFilterIndex());
    return index < _includeFlags.size() ? std::optional<bool>(_includeFlags[index]) : std::nullopt;
}

int IncludeFlags::writeRomBit(Includable const& member, bool included) {
    _includeFlags[member.getFilterIndex()] = included;
    return _class.setFilter(_includeFlags);
}

void IncludeFlags::reconcile(Includable const& member, std::string const& key) {
    int const index = member.getFilterIndex();
    auto const bit = romBit(member);
    if (!_dataStore->exists(key)) {
        _logger.info("store key for %s...", key.c_str());
        // A guess in the store would win over an exclusion that the ROM tells at the next start.
        if (!_includeFlags.empty()) {
            _dataStore->storeBool(key, bit.value_or(true));
        }
        if (bit) {
            _logger.info("store value for index %d from EVs", index);
        } else {
            _logger.info("index too large, assume included");
        }
    } else if (bool const stored = _dataStore->fetchBool(key); bit && *bit != stored) {
        _logger.info("EV index %d value %d is different than file key %s value %d", index, *bit, key.c_str(),
                     stored);
        _logger.info("Setting initial EV for filter");
        if (int const result = writeRomBit(member, stored); result != 0) {
            _logger.info("Initial set EV for filter failed with %d", result);
        }
    }
}

void IncludeFlags::load(Includable& member, std::string const& key) const {
    member._included = _dataStore->exists(key) ? _dataStore->fetchBool(key) : romBit(member).value_or(true);
}

bool IncludeFlags::modify(CmpiManagedInstanceCollection const& instances, CmpiCpp::CmpiObjectPath const& path,
                          CmpiInstance const& instance, char const** properties) {
    _logger.info("modifyInstance()");
    auto const className = std::ranges::find_if(
        _class.memberships, [&](char const* name) { return instance.getClassName() == name; });
    if (className == _class.memberships.end()) {
        throw CmpiStatus(CMPI_RC_ERR_NOT_SUPPORTED);
    }
    try {
        auto const found = instances.getManagedInstance(onThisHost(path));
        auto const membership = std::dynamic_pointer_cast<MembershipClass>(found);
        if (membership == nullptr || !found->visible() || membership->member() == nullptr) {
            _logger.warn("instance not found");
            throw CmpiStatus(CMPI_RC_ERR_NOT_FOUND);
        }
        _logger.info("Found %s instance path in collection", *className);
        return change(*membership, instance, properties);
    } catch (CmpiStatus const& failure) {
        _logger.error("::modifyInstance() exception: %s", failure.str().c_str());
        throw;
    }
}

bool IncludeFlags::requestedValue(Logger const& logger, CmpiInstance const& instance,
                                  char const** properties) const {
    logIfAny(logger, properties != nullptr ? _class.lines.propertyList : _class.lines.noPropertyList);
    if (properties != nullptr && (properties[0] == nullptr || std::strcmp(properties[0], INCLUDED) != 0)) {
        throw CmpiStatus(CMPI_RC_ERR_INVALID_PARAMETER);
    }
    auto const value = includedIn(instance);
    if (!value) {
        logIfAny(logger, _class.lines.wrongType);
        throw CmpiStatus(CMPI_RC_ERR_INVALID_PARAMETER);
    }
    return *value;
}

bool IncludeFlags::change(MembershipClass const& membership, CmpiInstance const& instance,
                          char const** properties) {
    Logger const& logger = membership.logger();
    logger.info("::modifyInstance() start");
    bool const included = requestedValue(logger, instance, properties);

    // The store comes first: what it doesn't hold is undone at the next start.
    auto const member = membership.member();
    std::string const key = dynamic_cast<CmpiManagedInstance&>(*member).getPath().str();
    bool const isStored = _dataStore->exists(key) && _dataStore->fetchBool(key) == included;
    if (!isStored && _dataStore->storeBool(key, included) != 0) {
        throw CmpiStatus(CMPI_RC_ERR_FAILED, "the setting could not be stored");
    }
    if (included == member->_included) {
        return false;
    }
    member->_included = included;
    logIfAny(logger, _class.lines.changed);
    if (romBit(*member).has_value()) {
        logger.info("Saving modified value to %d in EV for index %d", included, member->getFilterIndex());
        if (int const result = writeRomBit(*member, included); result != 0) {
            logger.info("set%sEVfilter failed with %d", _class.filter, result);
        }
    }
    return true;
}

}  // namespace TRV
