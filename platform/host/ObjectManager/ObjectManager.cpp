#include "ObjectManager/ObjectManager.h"

#include <algorithm>

#include "CmpiCpp/Handles.h"
#include "ObjectManager/Impl.h"

namespace sim {

using namespace CmpiCpp;

namespace {

/// The context of a client's request.
class Request : public Context {
  public:
    explicit Request(ObjectManager::Impl& manager) {
        std::lock_guard const lock(manager.mutex);
        if (!manager.principal.empty()) {
            add("CMPIPrincipal", manager.principal);
        }
    }
};

std::vector<std::filesystem::path> classLists(std::filesystem::path const& folder) {
    std::vector<std::filesystem::path> lists;
    for (auto const& entry : std::filesystem::directory_iterator(folder)) {
        if (entry.path().extension() == ".classes") {
            lists.push_back(entry.path());
        }
    }
    std::sort(lists.begin(), lists.end());
    return lists;
}

}  // namespace

ObjectManager::ObjectManager(std::filesystem::path const& plugins) : _impl(std::make_shared<Impl>(plugins)) {
    _impl->classes.read(classLists(plugins));
    attach(_impl);
}

ObjectManager::ObjectManager() : _impl(std::make_shared<Impl>("")) {
    attach(_impl);
}

ObjectManager::~ObjectManager() {
    _impl->cleanup();
    detach(_impl);
}

void ObjectManager::addClass(ClassEntry entry) {
    _impl->classes.add(std::move(entry));
}

void ObjectManager::addClasses(std::filesystem::path const& list) {
    _impl->classes.read({list});
}

void ObjectManager::addProvider(std::string const& name, std::shared_ptr<CmpiProvider> provider) {
    _impl->addProvider(std::make_shared<Provider>(name, std::move(provider)));
}

void ObjectManager::removeProvider(std::string const& name) {
    _impl->removeProvider(name);
}

std::vector<ClassEntry> ObjectManager::classes() const {
    return _impl->classes.all();
}

std::vector<CmpiInstance> ObjectManager::enumInstances(std::string const& nameSpace,
                                                       std::string const& className) {
    auto const path = makeCmpiObjectPath(broker(), nameSpace, className);
    return _impl->enumInstances(Request(*_impl).raw(), path, nullptr);
}

std::vector<CmpiObjectPath> ObjectManager::enumInstanceNames(std::string const& nameSpace,
                                                             std::string const& className) {
    auto const path = makeCmpiObjectPath(broker(), nameSpace, className);
    return _impl->enumInstanceNames(Request(*_impl).raw(), path);
}

CmpiInstance ObjectManager::getInstance(CmpiObjectPath const& path) {
    return _impl->getInstance(Request(*_impl).raw(), path, nullptr);
}

void ObjectManager::modifyInstance(CmpiObjectPath const& path, CmpiInstance const& instance,
                                   char const** properties) {
    _impl->modifyInstance(Request(*_impl).raw(), path, instance, properties);
}

CmpiObjectPath ObjectManager::createInstance(CmpiInstance const& instance) {
    return _impl->createInstance(Request(*_impl).raw(), instance.getPath(), instance);
}

std::vector<CmpiInstance> ObjectManager::associators(CmpiObjectPath const& path, Filters const& filters) {
    auto const call = [&](CMPIAssociationMI* mi, CMPIContext const* context, CMPIResult const* result) {
        return mi->ft->associators(mi, context, result, handleOf<CMPIObjectPath>(path),
                                   filters.assocClass.c_str(), filters.resultClass.c_str(),
                                   filters.role.c_str(), filters.resultRole.c_str(), nullptr);
    };
    return _impl->askAssociations(Request(*_impl).raw(), path, call).instances;
}

std::vector<CmpiObjectPath> ObjectManager::associatorNames(CmpiObjectPath const& path,
                                                           Filters const& filters) {
    auto const call = [&](CMPIAssociationMI* mi, CMPIContext const* context, CMPIResult const* result) {
        return mi->ft->associatorNames(mi, context, result, handleOf<CMPIObjectPath>(path),
                                       filters.assocClass.c_str(), filters.resultClass.c_str(),
                                       filters.role.c_str(), filters.resultRole.c_str());
    };
    return _impl->askAssociations(Request(*_impl).raw(), path, call).paths;
}

std::vector<CmpiInstance> ObjectManager::references(CmpiObjectPath const& path, Filters const& filters) {
    auto const call = [&](CMPIAssociationMI* mi, CMPIContext const* context, CMPIResult const* result) {
        return mi->ft->references(mi, context, result, handleOf<CMPIObjectPath>(path),
                                  filters.resultClass.c_str(), filters.role.c_str(), nullptr);
    };
    return _impl->askAssociations(Request(*_impl).raw(), path, call).instances;
}

std::vector<CmpiObjectPath> ObjectManager::referenceNames(CmpiObjectPath const& path,
                                                          Filters const& filters) {
    auto const call = [&](CMPIAssociationMI* mi, CMPIContext const* context, CMPIResult const* result) {
        return mi->ft->referenceNames(mi, context, result, handleOf<CMPIObjectPath>(path),
                                      filters.resultClass.c_str(), filters.role.c_str());
    };
    return _impl->askAssociations(Request(*_impl).raw(), path, call).paths;
}

MethodAnswer ObjectManager::invokeMethod(CmpiObjectPath const& path, std::string const& method,
                                         CmpiArgs const& in) {
    return _impl->invokeMethod(Request(*_impl).raw(), path, method.c_str(), in);
}

void ObjectManager::activateSubscription(std::string const& nameSpace, std::string const& query) {
    _impl->subscribe(Request(*_impl).raw(), {nameSpace, query});
}

void ObjectManager::setPrincipal(std::string const& name) {
    std::lock_guard const lock(_impl->mutex);
    _impl->principal = name;
}

void ObjectManager::setListener(std::function<void(Indication const&)> listener) {
    std::lock_guard const lock(_impl->mutex);
    _impl->listener = std::move(listener);
}

std::vector<Indication> ObjectManager::takeIndications() {
    std::lock_guard const lock(_impl->mutex);
    return std::exchange(_impl->indications, {});
}

void ObjectManager::failCalls(Call call, int rc) {
    _impl->failures[static_cast<size_t>(call)] = rc;
}

CMPIBroker const* ObjectManager::broker() const {
    return processBroker();
}

}  // namespace sim
