#include "ProviderFramework/model/Association.h"

#include "ProviderFramework/model/WantedPath.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

using CmpiCpp::CmpiObjectPath;

AssociationClass::AssociationClass(Logger const& logger, char const* className, std::vector<Role> roles,
                                   LogStyle style)
    : ManagedClass(logger, className, style), _roles(std::move(roles)) {}

template <typename IsOne>
std::vector<AssociationEnd> AssociationClass::without(IsOne const& isOne) const {
    std::vector<AssociationEnd> others;
    auto const one =
        std::find_if(_roles.begin(), _roles.end(), [&](Role const& role) { return isOne(role.end); });
    if (one != _roles.end()) {
        for (auto role = _roles.begin(); role != _roles.end(); ++role) {
            if (role != one && !role->end.isGone()) {
                others.push_back(role->end);
            }
        }
    }
    return others;
}

bool AssociationClass::refersTo(CmpiManagedInstance& instance) const {
    return std::any_of(_roles.begin(), _roles.end(), [&](Role const& role) { return role.end.is(instance); });
}

std::vector<AssociationEnd> AssociationClass::othersThan(AssociationSource const& source) const {
    return without([&](AssociationEnd const& end) { return end.isAt(source); });
}

std::vector<CmpiObjectPath> AssociationClass::pathsOfOthersThan(CmpiObjectPath const& oneEnd) const {
    if (logStyle() == LogStyle::Calls) {
        _logger.info("getAssociatedPath()");
    }
    WantedPath const wanted(oneEnd);
    std::vector<CmpiObjectPath> paths;
    for (AssociationEnd const& other : without([&](AssociationEnd const& end) { return end.isAt(wanted); })) {
        paths.push_back(other.path());
    }
    return paths;
}

bool AssociationClass::isWhole() const {
    return std::none_of(_roles.begin(), _roles.end(), [](Role const& role) { return role.end.isGone(); });
}

void AssociationClass::keys(KeyWriter& key) {
    for (Role const& role : _roles) {
        key.reference(role.name, role.end);
    }
}

void AssociationClass::properties(PropertyWriter& property) {
    if (extrasComeFirst()) {
        extras(property);
        property.keys();
    } else {
        property.keys();
        extras(property);
    }
}

// Here and not in the header, where each of some hundred classes would compile them again.
ManagedAssociation::ManagedAssociation(Logger const& logger, char const* className, LogStyle style,
                                       char const* firstRole, AssociationEnd const& first,
                                       char const* secondRole, AssociationEnd const& second)
    : Managed(logger, className, {{firstRole, first}, {secondRole, second}}, style) {}

ManagedAssociation::~ManagedAssociation() = default;

CmpiObjectPath ManagedAssociation::getAssociatedPath(CmpiObjectPath const& oneEnd) {
    auto const others = pathsOfOthersThan(oneEnd);
    return others.empty() ? CmpiCpp::makeCmpiObjectPath(TRVUtil::getBroker()) : others.front();
}

std::vector<CmpiObjectPath> ManagedMultiAssociation::getAssociatedPaths(CmpiObjectPath const& oneEnd) {
    return pathsOfOthersThan(oneEnd);
}

}  // namespace TRV
