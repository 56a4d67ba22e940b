#include "ObjectManager/HostProvider.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "CmpiCpp/CmpiDateTime.h"
#include "CmpiCpp/CmpiStatus.h"
#include "Machine/Machine.h"

namespace sim {

using namespace CmpiCpp;

namespace {

CmpiBroker const noBroker(nullptr);

bool isDateTime(nlohmann::json const& value) {
    return value.is_object() && value.contains("datetime") && value["datetime"].is_string();
}

CmpiData toData(nlohmann::json const& value) {
    if (isDateTime(value)) {
        return makeCmpiDateTime(noBroker, value["datetime"].get<std::string>());
    }
    if (value.is_string()) {
        return value.get<std::string>();
    }
    if (value.is_boolean()) {
        return value.get<bool>();
    }
    if (value.is_number_float()) {
        return value.get<double>();
    }
    if (value.is_number_integer() && value < 0) {
        return value.get<int64_t>();
    }
    if (value.is_number_integer()) {
        return value.get<uint64_t>();
    }
    throw CmpiStatus(CMPI_RC_ERR_FAILED, "the machine's description gives a property as " + value.dump());
}

bool isMethod(std::string const& name) {
    return name.ends_with("()");
}

/// The class's objects in the machine's description.
nlohmann::json described(CmpiObjectPath const& path) {
    auto const machine = Machine::current();
    auto objects = machine ? machine->get("/cim/" + path.getClassName().str()) : nlohmann::json();
    if (objects.is_number_integer()) {
        throw CmpiStatus(objects.get<int>(), path.getClassName().str() + " is out of order");
    }
    return objects;
}

/// Whether the path leads to the object. It need not name every property.
bool leadsTo(CmpiObjectPath const& path, nlohmann::json const& object) {
    for (uint32_t i = 0; i < path.getKeyCount(); ++i) {
        auto const& [name, value] = path.getKeyAt(i);
        auto const property = object.find(name.str());
        if (property == object.end() || toData(*property).str() != value.str()) {
            return false;
        }
    }
    return true;
}

CmpiObjectPath withoutHost(CmpiObjectPath path) {
    path.setHost("");
    return path;
}

}  // namespace

std::vector<CmpiInstance> HostProvider::instances(CmpiObjectPath const& classPath) const {
    std::vector<CmpiInstance> found;
    for (auto const& object : described(classPath)) {
        auto path = makeCmpiObjectPath(noBroker, classPath.getNameSpace(), classPath.getClassName().str());
        for (auto const& [name, value] : object.items()) {
            if (!isMethod(name) && !isDateTime(value)) {
                path.addKey(name, toData(value));
            }
        }
        auto instance = makeCmpiInstance(noBroker, path);
        for (auto const& [name, value] : object.items()) {
            if (!isMethod(name)) {
                instance.addProperty(name, toData(value));
            }
        }
        found.push_back(instance);
    }
    std::lock_guard const lock(_mutex);
    std::copy_if(_created.begin(), _created.end(), std::back_inserter(found), [&](auto const& instance) {
        return instance.getClassName() == classPath.getClassName() &&
               CmpiName(instance.getPath().getNameSpace()) == classPath.getNameSpace();
    });
    return found;
}

void HostProvider::enumInstanceNames(CmpiContext const&, CmpiObjectPath const& path,
                                     CmpiObjectPathResult& result) {
    for (auto const& instance : instances(path)) {
        result.deliver(instance.getPath());
    }
}

void HostProvider::enumInstances(CmpiContext const&, CmpiObjectPath const& path, char const**,
                                 CmpiInstanceResult& result) {
    for (auto const& instance : instances(path)) {
        result.deliver(instance);
    }
}

void HostProvider::getInstance(CmpiContext const&, CmpiObjectPath const& path, char const**,
                               CmpiInstanceResult& result) {
    for (auto const& instance : instances(path)) {
        if (withoutHost(instance.getPath()) == withoutHost(path)) {
            return result.deliver(instance);
        }
    }
    throw CmpiStatus(CMPI_RC_ERR_NOT_FOUND, "no instance " + path.str());
}

void HostProvider::createInstance(CmpiContext const&, CmpiObjectPath const& path,
                                  CmpiInstance const& instance, CmpiObjectPathResult& result) {
    {
        std::lock_guard const lock(_mutex);
        if (std::any_of(_created.begin(), _created.end(), [&](auto const& other) {
                return withoutHost(other.getPath()) == withoutHost(path);
            })) {
            throw CmpiStatus(CMPI_RC_ERR_ALREADY_EXISTS, path.str());
        }
        _created.push_back(instance);
    }
    result.deliver(path);
}

void HostProvider::invokeMethod(CmpiContext const&, CmpiObjectPath const& path, CmpiName const& method,
                                CmpiArgs const&, CmpiMethodResult& result) {
    for (auto const& object : described(path)) {
        if (leadsTo(path, object)) {
            auto const answer = object.find(method.str() + "()");
            if (answer == object.end()) {
                throw CmpiStatus(CMPI_RC_ERR_METHOD_NOT_FOUND,
                                 path.getClassName().str() + " has no method " + method.str());
            }
            return result.deliver(toData(*answer));
        }
    }
    throw CmpiStatus(CMPI_RC_ERR_NOT_FOUND, "no instance " + path.str());
}

}  // namespace sim
