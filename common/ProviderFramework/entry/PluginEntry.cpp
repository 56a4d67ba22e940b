// The entry of every plug-in: compiled into each, so that each has its own registry.

#include <unistd.h>

#include <exception>
#include <map>
#include <memory>
#include <string>

#include "CmpiCpp/CmpiStatus.h"
#include "ProviderFramework/provider/AutostartDecorator.h"
#include "ProviderFramework/provider/AutostartInstance.h"
#include "ProviderFramework/provider/LoggedProvider.h"
#include "ProviderFramework/provider/PerfmonDecorator.h"
#include "ProviderFramework/provider/Plugin.h"
#include "ProviderFramework/util/AutoMutex.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace {

using CmpiCpp::CmpiBroker;
using CmpiCpp::CmpiProvider;
using TRV::plugin;

CmpiProvider* createTimedProvider(CmpiBroker const& broker, Logger& logger) {
    return new TRV::PerfmonDecorator(broker, logger, plugin.create);
}

/// What stands behind the logging. Whether calls are timed is settled here for the life of the chain.
CmpiProvider* createChain(CmpiBroker const& broker, Logger& logger) {
    TRV::ProviderFactory const create = TRV::TRVUtil::PerfmonEnabled() ? createTimedProvider : plugin.create;
    if (plugin.autostart == nullptr) {
        return create(broker, logger);
    }
    return new TRV::AutostartDecorator(broker, logger,
                                       std::make_unique<TRV::AutostartInstance>(logger, plugin), create);
}

// The logger and the registry are never destroyed: threads may still use them when the process ends.

CmpiProvider* createProvider(CMPIBroker const* broker, char const* name) {
    if (CmpiCpp::CmpiName(name) != CmpiCpp::CmpiName(plugin.provider)) {
        return nullptr;
    }
    static Logger& logger =
        *new Logger(plugin.logProcessId ? std::string(name) + ":" + std::to_string(getpid()) : name);
    return new TRV::LoggedProvider(broker, logger, createChain);
}

/// The provider of that name, built on the first request; null when the plug-in has none.
CmpiProvider* getProvider(CMPIBroker const* broker, char const* name) {
    static auto& registry = *new std::map<std::string, CmpiProvider*>;
    static pthread_mutex_t mutex = PTHREAD_MUTEX_INITIALIZER;

    CmpiProvider* provider = nullptr;
    {
        TRV::AutoMutex const lock(&mutex);
        if (auto const found = registry.find(name); found != registry.end()) {
            provider = found->second;
        } else if (std::unique_ptr<CmpiProvider> created(createProvider(broker, name)); created) {
            registry.emplace(name, created.get());
            provider = created.release();
        }
    }
    if (provider != nullptr) {
        provider->incRefcount();
    }
    return provider;
}

/// Logs the exception that is being handled.
void logFailure(char const* entry, char const* name) noexcept try {
    try {
        throw;
    } catch (CmpiCpp::CmpiStatus const& failure) {
        Logger(name).error("%s: %s constructor threw CmpiStatus exception: %s", entry, name,
                           failure.str().c_str());
    } catch (std::exception const& failure) {
        Logger(name).error("%s: %s constructor threw std::exception: %s", entry, name, failure.what());
    } catch (...) {
        Logger(name).error("%s: %s constructor threw unknown exception", entry, name);
    }
} catch (...) {
    // Not even the memory for a line is left.
}

/// What the four entry points do: hands out the provider's table for one interface, or null. Nothing is
/// thrown into the object manager.
template <typename Interface, typename Table>
Table* getTable(char const* entry, Table* (Interface::*table)(), CMPIBroker const* broker, char const* name) {
    if (name == nullptr) {
        return nullptr;
    }
    try {
        auto* const provider = dynamic_cast<Interface*>(getProvider(broker, name));
        return provider != nullptr ? (provider->*table)() : nullptr;
    } catch (...) {
        logFailure(entry, name);
        return nullptr;
    }
}

}  // namespace

extern "C" {

CMPIInstanceMI* _Generic_Create_InstanceMI(CMPIBroker const* broker, CMPIContext const*, char const* name,
                                           CMPIStatus*) {
    return getTable(__func__, &CmpiCpp::CmpiInstanceProvider::getInstanceMI, broker, name);
}

CMPIAssociationMI* _Generic_Create_AssociationMI(CMPIBroker const* broker, CMPIContext const*,
                                                 char const* name, CMPIStatus*) {
    return getTable(__func__, &CmpiCpp::CmpiAssociationProvider::getAssociationMI, broker, name);
}

CMPIMethodMI* _Generic_Create_MethodMI(CMPIBroker const* broker, CMPIContext const*, char const* name,
                                       CMPIStatus*) {
    return getTable(__func__, &CmpiCpp::CmpiMethodProvider::getMethodMI, broker, name);
}

CMPIIndicationMI* _Generic_Create_IndicationMI(CMPIBroker const* broker, CMPIContext const*, char const* name,
                                               CMPIStatus*) {
    return getTable(__func__, &CmpiCpp::CmpiIndicationProvider::getIndicationMI, broker, name);
}

}  // extern "C"
