#include "ProviderFramework/model/CmpiManagedInstanceCollection.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <string>

#include "Announced.h"
#include "CmpiCpp/CmpiMBService.h"
#include "CmpiCpp/CmpiStatus.h"
#include "ProviderFramework/model/Association.h"
#include "ProviderFramework/model/WantedPath.h"
#include "ProviderFramework/util/AutoMutex.h"
#include "ProviderFramework/util/HostName.h"
#include "ProviderFramework/util/Names.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

using CmpiCpp::CmpiContext;
using CmpiCpp::CmpiInstanceResult;
using CmpiCpp::CmpiName;
using CmpiCpp::CmpiObjectPath;
using CmpiCpp::CmpiObjectPathResult;
using CmpiCpp::CmpiStatus;

namespace {

/// The classes whose instances associations of other providers point to. Only these are fetched from the
/// object manager: a request for any other would come back to the provider that waits for it.
constexpr char const* SHARED_CLASSES[] = {CLASS_COMPUTER_SYSTEM, CLASS_CHASSIS, CLASS_PCI_DEVICE};

constexpr auto ANY = [](auto const&) { return true; };

/// A path's text for a line at information level; it isn't made when the line goes nowhere.
std::string loggable(CmpiObjectPath const& path) {
    return Logger::level() <= Logger::Level::Info ? path.str() : std::string();
}

std::string loggable(CmpiManagedInstance& instance) {
    return Logger::level() <= Logger::Level::Info ? instance.getPath().str() : std::string();
}

}  // namespace

/// One query while it runs: it holds the lock, counts what it delivers and writes the log lines.
class CmpiManagedInstanceCollection::Query {
  public:
    /// `failure` is the log line for an exception that ends the query.
    Query(CmpiManagedInstanceCollection const& instances, char const* name, char const* failure)
        : _instances(instances), _name(name), _failure(failure) {}

    /// Delivers every instance of the class itself.
    template <typename Deliver>
    int enumerate(CmpiObjectPath const& classPath, Deliver const& deliver) {
        return run([&] {
            CmpiName const* const className = _instances.findClass(classPath.getClassName());
            for (Entry const& entry : _instances._entries) {
                if (entry.className == className && entry.isReported() &&
                    entry.isIn(classPath.getNameSpace())) {
                    _logger.info("deliver: %s", loggable(*entry.instance).c_str());
                    deliver(*entry.instance);
                    ++_delivered;
                }
            }
        });
    }

    /// Delivers the associations of an object.
    template <typename Deliver>
    int references(CmpiObjectPath const& path, CmpiName const& resultClass, Deliver const& deliver) {
        return run([&] {
            eachAssociation(path, [&](CmpiManagedInstance& association, std::vector<AssociationEnd> const&) {
                if (passes(association, resultClass)) {
                    deliver(association);
                    ++_delivered;
                }
            });
        });
    }

    /// Calls `deliver` with every association of the object and each other end; it returns whether it
    /// delivered.
    template <typename Deliver>
    int associators(CmpiObjectPath const& path, CmpiName const& assocClass, Deliver const& deliver) {
        return run([&] {
            eachAssociation(path,
                            [&](CmpiManagedInstance& association, std::vector<AssociationEnd> const& ends) {
                                if (!isOfClass(association, assocClass)) {
                                    return;
                                }
                                for (AssociationEnd const& end : ends) {
                                    _delivered += deliver(association, end) ? 1 : 0;
                                }
                            });
        });
    }

    /// Whether an instance or a path passes the result filter; logs it when it doesn't.
    template <typename Object>
    bool passes(Object& object, CmpiName const& resultClass) const {
        if (isOfClass(object, resultClass)) {
            return true;
        }
        _logger.info("%s result class filter failed", object.getClassName().c_str());
        return false;
    }

    /// Delivers an end that the collection lacks, as the provider of its class answers it; true when it did.
    bool deliverFetched(CmpiInstanceResult& result, CmpiContext const& context,
                        CmpiManagedInstance& association, CmpiObjectPath const& end,
                        CmpiName const& resultClass) const {
        if (!_instances.isServedByOthers(end.getClassName())) {
            _logger.error("upcall failed!");
            return false;
        }
        try {
            _logger.info("%s references path %s, not owned by this provider. Performing Upcall",
                         association.getClassName().c_str(), loggable(end).c_str());
            auto const instance =
                CmpiCpp::CmpiMBService(TRVUtil::getBroker(), _logger).getInstance(context, end);
            _logger.info("got instance via upcall");
            CmpiObjectPath const& path = instance.getPath();
            if (!isOfClass(path, resultClass)) {
                _logger.info("%s result class filter failed on upcall instance", path.getClassName().c_str());
                return false;
            }
            _logger.info("deliver upcall instance: %s", loggable(path).c_str());
            result.deliver(instance);
            return true;
        } catch (...) {
            _logger.error("upcall failed!");
            return false;
        }
    }

  private:
    static bool isOfClass(CmpiObjectPath const& path, CmpiName const& filter) {
        return filter.empty() || path.classPathIsA(TRVUtil::getBroker(), filter.str());
    }
    static bool isOfClass(CmpiManagedInstance& instance, CmpiName const& filter) {
        if (filter.empty()) {
            return true;
        }
        auto const* const managed = dynamic_cast<ManagedClass const*>(&instance);
        if (managed == nullptr) {
            return isOfClass(instance.getPath(), filter);
        }
        // Keys don't count here, and those of an association cost the paths of all its ends.
        return isOfClass(CmpiCpp::makeCmpiObjectPath(TRVUtil::getBroker(), std::string(managed->nameSpace()),
                                                     std::string(managed->className())),
                         filter);
    }

    template <typename Walk>
    int run(Walk const& walk) {
        {
            AutoMutex const lock(&_instances._mutex);
            HostName const host;
            try {
                walk();
            } catch (...) {
                _logger.error("%s", _failure);
                throw;
            }
        }
        if (_delivered > 0) {
            _logger.info("%s() delivered: %d", _name, _delivered);
        } else {
            _logger.info("%s() nothing to deliver", _name);
        }
        return _delivered;
    }

    /// Calls `use` with every visible association of the object and the association's other ends.
    template <typename Use>
    void eachAssociation(CmpiObjectPath const& path, Use const& use) const {
        WantedPath const wanted(onThisHost(path));
        AssociationSource source{wanted, {}};
        _instances.find(wanted, [&](Entry const& entry) {
            source.instances.push_back(entry.instance.get());
            return false;
        });
        for (Entry const& entry : _instances._entries) {
            if ((entry.managed != nullptr && entry.association == nullptr) || !entry.instance->visible()) {
                continue;
            }
            auto const ends = entry.otherEnds(source);
            // An association of two ends counts only for objects of its own namespace.
            if (!ends.empty() && entry.isReported() &&
                (entry.isIn(path.getNameSpace()) || entry.hasMoreEnds())) {
                use(*entry.instance, ends);
            }
        }
    }

    CmpiManagedInstanceCollection const& _instances;
    Logger const& _logger = _instances._logger;
    char const* const _name;
    char const* const _failure;
    int _delivered = 0;
};

bool CmpiManagedInstanceCollection::Entry::isReported() const {
    return instance->visible() && (managed == nullptr || managed->isWhole());
}

bool CmpiManagedInstanceCollection::Entry::isIn(std::string const& nameSpace) const {
    return CmpiName::equal(nameSpace,
                           managed != nullptr ? managed->nameSpace() : instance->getPath().getNameSpace());
}

bool CmpiManagedInstanceCollection::Entry::hasMoreEnds() const {
    return dynamic_cast<CmpiManagedInstanceMultiAssociation*>(instance.get()) != nullptr;
}

std::vector<AssociationEnd> CmpiManagedInstanceCollection::Entry::otherEnds(
    AssociationSource const& source) const {
    if (association != nullptr) {
        return association->othersThan(source);
    }
    std::vector<CmpiObjectPath> paths;
    if (auto* const pair = dynamic_cast<CmpiManagedInstanceAssociation*>(instance.get())) {
        paths = {pair->getAssociatedPath(source.path.path())};
    } else if (auto* const multi = dynamic_cast<CmpiManagedInstanceMultiAssociation*>(instance.get())) {
        paths = multi->getAssociatedPaths(source.path.path());
    }
    std::erase_if(paths, [](CmpiObjectPath const& path) { return path.empty(); });
    return {paths.begin(), paths.end()};
}

CmpiManagedInstanceCollection::CmpiManagedInstanceCollection(Logger const& logger)
    : _logger(announced(logger, "CmpiManagedInstanceCollection")) {}

CmpiManagedInstanceCollection::~CmpiManagedInstanceCollection() {
    _logger.info("dxtor()");
}

bool CmpiManagedInstanceCollection::createInstance(std::shared_ptr<CmpiManagedInstance> const& instance) {
    if (instance == nullptr) {
        return false;
    }
    AutoMutex const lock(&_mutex);
    CmpiName const className = instance->getClassName();
    CmpiName const* known = findClass(className);
    if (known == nullptr) {
        known = &_classNames.emplace_back(className);
    }
    instance->_removed = false;
    _entries.push_back({instance, known, dynamic_cast<ManagedClass*>(instance.get()),
                        dynamic_cast<AssociationClass*>(instance.get())});
    return true;
}

template <typename Goes>
CmpiManagedInstanceCollection::Instances CmpiManagedInstanceCollection::removeIf(Goes const& goes) {
    Instances removed;
    AutoMutex const lock(&_mutex);
    // Nothing can fail once the list is being closed up.
    removed.reserve(_entries.size());
    std::erase_if(_entries, [&](Entry const& entry) {
        if (!goes(*entry.instance) && (entry.association == nullptr || entry.association->isWhole())) {
            return false;
        }
        entry.instance->_removed = true;
        removed.push_back(entry.instance);
        return true;
    });
    return removed;
}

CmpiManagedInstanceCollection::Instances CmpiManagedInstanceCollection::remove(Instances const& instances) {
    for (auto const& instance : instances) {
        if (instance != nullptr) {
            instance->_removed = true;
        }
    }
    return removeIf(std::mem_fn(&CmpiManagedInstance::removed));
}

bool CmpiManagedInstanceCollection::deleteInstance(CmpiObjectPath const& path) {
    auto const instance = getManagedInstance(path);
    return instance != nullptr && !remove({instance}).empty();
}

void CmpiManagedInstanceCollection::cleanup() {
    removeIf([](CmpiManagedInstance const& instance) { return !instance.visible(); });
}

void CmpiManagedInstanceCollection::clear() {
    // Without `removeIf`, which needs memory: this is what a build calls that has run out of it.
    AutoMutex const lock(&_mutex);
    for (Entry const& entry : _entries) {
        entry.instance->_removed = true;
    }
    _entries.clear();
}

std::shared_ptr<CmpiManagedInstance> CmpiManagedInstanceCollection::getManagedInstance(unsigned index) const {
    return index < size() ? _entries[index].instance : nullptr;
}

std::shared_ptr<CmpiManagedInstance> CmpiManagedInstanceCollection::getManagedInstance(
    CmpiObjectPath const& path) const {
    AutoMutex const lock(&_mutex);
    HostName const host;
    try {
        Entry const* const entry = find(WantedPath(path), ANY);
        return entry != nullptr ? entry->instance : nullptr;
    } catch (...) {
        _logger.error("getManagedInstance() exception");
        throw;
    }
}

void CmpiManagedInstanceCollection::setVisible(CmpiManagedInstance& instance, bool visible) const {
    if (instance.visible() == visible) {
        return;
    }
    instance.setVisible(visible);
    for (Entry const& entry : _entries) {
        if (entry.association != nullptr && entry.association->refersTo(instance)) {
            entry.instance->setVisible(visible);
        }
    }
}

bool CmpiManagedInstanceCollection::isServedByOthers(CmpiName const& className) const {
    return std::find(std::begin(SHARED_CLASSES), std::end(SHARED_CLASSES), className) !=
               std::end(SHARED_CLASSES) &&
           std::find(_ownClasses.begin(), _ownClasses.end(), className) == _ownClasses.end();
}

CmpiName const* CmpiManagedInstanceCollection::findClass(CmpiName const& className) const {
    auto const known = std::find(_classNames.begin(), _classNames.end(), className);
    return known != _classNames.end() ? &*known : nullptr;
}

template <typename Accepts>
CmpiManagedInstanceCollection::Entry const* CmpiManagedInstanceCollection::find(
    WantedPath const& path, Accepts const& accepts) const {
    if (CmpiName const* const className = findClass(path.path().getClassName())) {
        for (Entry const& entry : _entries) {
            if (entry.className == className && hasPath(*entry.instance, path) && accepts(entry)) {
                return &entry;
            }
        }
    }
    return nullptr;
}

bool CmpiManagedInstanceCollection::getInstance(CmpiInstanceResult& result, CmpiContext const&,
                                                CmpiObjectPath const& path, char const** properties) const {
    _logger.info("getInstance() for path: %s", loggable(path).c_str());
    ignoreProperties(properties);
    AutoMutex const lock(&_mutex);
    HostName const host;
    try {
        if (Entry const* const entry = find(WantedPath(onThisHost(path)), std::mem_fn(&Entry::isReported))) {
            _logger.info("deliver: %s", loggable(*entry->instance).c_str());
            result.deliver(entry->instance->getInstance());
            return true;
        }
    } catch (...) {
        _logger.error("getInstance() exception:");
        throw;
    }
    _logger.warn("instance not found");
    return false;
}

int CmpiManagedInstanceCollection::enumInstances(CmpiInstanceResult& result, CmpiContext const&,
                                                 CmpiObjectPath const& classPath,
                                                 char const** properties) const {
    _logger.info("enumInstances() for class:%s", classPath.getClassName().c_str());
    ignoreProperties(properties);
    return Query(*this, "enumInstances", "enumInstances() exception:")
        .enumerate(classPath, [&](CmpiManagedInstance& instance) { result.deliver(instance.getInstance()); });
}

int CmpiManagedInstanceCollection::enumInstanceNames(CmpiObjectPathResult& result, CmpiContext const&,
                                                     CmpiObjectPath const& classPath) const {
    _logger.info("enumInstanceNames() for class: %s", classPath.getClassName().c_str());
    return Query(*this, "enumInstanceNames", "enumInstanceNames() exception")
        .enumerate(classPath, [&](CmpiManagedInstance& instance) { result.deliver(instance.getPath()); });
}

int CmpiManagedInstanceCollection::referenceNames(CmpiObjectPathResult& result, CmpiContext const&,
                                                  CmpiObjectPath const& path, CmpiName const& resultClass,
                                                  CmpiName const& role) const {
    refuseFilters(role);
    return Query(*this, "referenceNames", "referenceNames exception:")
        .references(path, resultClass,
                    [&](CmpiManagedInstance& association) { result.deliver(association.getPath()); });
}

int CmpiManagedInstanceCollection::references(CmpiInstanceResult& result, CmpiContext const&,
                                              CmpiObjectPath const& path, CmpiName const& resultClass,
                                              CmpiName const& role, char const** properties) const {
    refuseFilters(role, {}, properties);
    return Query(*this, "references", "references exception:")
        .references(path, resultClass,
                    [&](CmpiManagedInstance& association) { result.deliver(association.getInstance()); });
}

int CmpiManagedInstanceCollection::associatorNames(CmpiObjectPathResult& result, CmpiContext const&,
                                                   CmpiObjectPath const& path, CmpiName const& assocClass,
                                                   CmpiName const& resultClass, CmpiName const& role,
                                                   CmpiName const& resultRole) const {
    refuseFilters(role, resultRole);
    Query query(*this, "associatorNames", "associatorNames() exception:");
    return query.associators(path, assocClass, [&](CmpiManagedInstance&, AssociationEnd const& end) {
        CmpiObjectPath const endPath = end.path();
        if (!query.passes(endPath, resultClass)) {
            return false;
        }
        _logger.info("deliver: %s", loggable(endPath).c_str());
        result.deliver(endPath);
        return true;
    });
}

int CmpiManagedInstanceCollection::associators(CmpiInstanceResult& result, CmpiContext const& context,
                                               CmpiObjectPath const& path, CmpiName const& assocClass,
                                               CmpiName const& resultClass, CmpiName const& role,
                                               CmpiName const& resultRole, char const** properties) const {
    refuseFilters(role, resultRole, properties);
    Query query(*this, "associators", "associators() exception:");
    return query.associators(
        path, assocClass, [&](CmpiManagedInstance& association, AssociationEnd const& end) {
            auto instance = end.instance();
            if (instance == nullptr) {
                CmpiObjectPath const endPath = end.path();
                Entry const* const entry = find(WantedPath(endPath), ANY);
                if (entry == nullptr) {
                    return query.deliverFetched(result, context, association, endPath, resultClass);
                }
                instance = entry->instance;
            }
            if (!query.passes(*instance, resultClass)) {
                return false;
            }
            _logger.info("deliver: %s", loggable(*instance).c_str());
            result.deliver(instance->getInstance());
            return true;
        });
}

void CmpiManagedInstanceCollection::ignoreProperties(char const** properties) const {
    if (properties != nullptr) {
        _logger.warn("property filters not supported! No exception.");
    }
}

void CmpiManagedInstanceCollection::refuseFilters(CmpiName const& role, CmpiName const& resultRole,
                                                  char const** properties) const {
    if (!role.empty()) {
        _logger.warn("role filter not supported");
        throw CmpiStatus(CMPI_RC_ERR_NOT_SUPPORTED, "role filters not supported");
    }
    if (!resultRole.empty()) {
        _logger.warn("resultRole filter not supported");
        throw CmpiStatus(CMPI_RC_ERR_NOT_SUPPORTED, "resultRole filters not supported");
    }
    if (properties != nullptr) {
        _logger.warn("property filters not supported!");
        throw CmpiStatus(CMPI_RC_ERR_NOT_SUPPORTED, "property filters not supported");
    }
}

}  // namespace TRV
