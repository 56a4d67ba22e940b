#include "ObjectManager/Provider.h"

#include <dlfcn.h>

#include <mutex>

#include "Logger/Logger.h"

namespace sim {

namespace {

/// How a table is had from a plug-in, by the name of its factory, and from an object.
template <typename MI, typename Class>
struct Interface {
    char const* factory;
    MI* (Class::*table)();

    MI* tableOf(CmpiCpp::CmpiProvider& provider) const {
        auto* const object = dynamic_cast<Class*>(&provider);
        return object != nullptr ? (object->*table)() : nullptr;
    }
};

template <typename MI, typename Class>
Interface(char const*, MI* (Class::*)()) -> Interface<MI, Class>;

constexpr auto interfaceOf(CMPIInstanceMI*) {
    return Interface{"_Generic_Create_InstanceMI", &CmpiCpp::CmpiInstanceProvider::getInstanceMI};
}
constexpr auto interfaceOf(CMPIAssociationMI*) {
    return Interface{"_Generic_Create_AssociationMI", &CmpiCpp::CmpiAssociationProvider::getAssociationMI};
}
constexpr auto interfaceOf(CMPIMethodMI*) {
    return Interface{"_Generic_Create_MethodMI", &CmpiCpp::CmpiMethodProvider::getMethodMI};
}
constexpr auto interfaceOf(CMPIIndicationMI*) {
    return Interface{"_Generic_Create_IndicationMI", &CmpiCpp::CmpiIndicationProvider::getIndicationMI};
}

}  // namespace

Provider::Provider(std::string name, std::filesystem::path plugin)
    : _name(std::move(name)), _plugin(std::move(plugin)) {}

Provider::Provider(std::string name, std::shared_ptr<CmpiCpp::CmpiProvider> object)
    : _name(std::move(name)), _object(std::move(object)) {}

template <typename MI>
MI* Provider::table(CMPIBroker const* broker, CMPIContext const* context) {
    auto& known = std::get<std::atomic<MI*>>(_tables);
    MI* table = known;
    if (table == nullptr) {
        known = table = make<MI>(broker, context);
    }
    return table;
}

template CMPIInstanceMI* Provider::table(CMPIBroker const*, CMPIContext const*);
template CMPIAssociationMI* Provider::table(CMPIBroker const*, CMPIContext const*);
template CMPIMethodMI* Provider::table(CMPIBroker const*, CMPIContext const*);
template CMPIIndicationMI* Provider::table(CMPIBroker const*, CMPIContext const*);

template <typename MI>
MI* Provider::make(CMPIBroker const* broker, CMPIContext const* context) {
    constexpr auto interface = interfaceOf(static_cast<MI*>(nullptr));
    if (_object) {
        return interface.tableOf(*_object);
    }
    // The published factories take a status as well; the suite's plug-ins report nothing in it.
    using Factory = MI* (*)(CMPIBroker const*, CMPIContext const*, char const*, CMPIStatus*);
    auto const factory = reinterpret_cast<Factory>(symbol(interface.factory));
    CMPIStatus status{};
    return factory != nullptr ? factory(broker, context, _name.c_str(), &status) : nullptr;
}

void* Provider::symbol(char const* function) {
    // The loader has a lock of its own, but the thread sanitizer doesn't see that one: it would take a
    // library's statics, made on one thread and used on another, for a race.
    static constinit std::mutex loading;
    std::lock_guard const lock(loading);
    void* const library = dlopen(_plugin.c_str(), RTLD_NOW | RTLD_LOCAL);
    void* const found = library != nullptr ? dlsym(library, function) : nullptr;
    if (found == nullptr && !_complained.exchange(true)) {
        Logger("ObjectManager").error("%s: %s", _name.c_str(), dlerror());
    }
    return found;
}

void Provider::cleanup(CMPIContext const* context) {
    // All tables lead to the same provider, which ends once.
    bool done = false;
    auto const end = [&](auto* table) {
        if (table != nullptr && !done) {
            table->ft->cleanup(table, context, true);
            done = true;
        }
    };
    std::apply([&](auto const&... table) { (end(table.load()), ...); }, _tables);
}

}  // namespace sim
