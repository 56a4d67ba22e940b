#include "ObjectManager/Impl.h"

#include <algorithm>
#include <sstream>

#include "CmpiCpp/Handles.h"
#include "Logger/Logger.h"
#include "ObjectManager/HostProvider.h"

namespace sim {

using namespace CmpiCpp;

namespace {

using Impl = ObjectManager::Impl;
using Answer = Impl::Answer;

constexpr auto hostName = "host";

Answer& answerOf(CMPIResult const* result) {
    return *static_cast<Answer*>(result->hdl);
}

constexpr CMPIResultFT resultFunctions = {
    .returnData =
        [](CMPIResult const* result, CMPIValue const* value, CMPIType type) {
            return guarded([&] { answerOf(result).value = dataOf(value, type); });
        },
    .returnInstance =
        [](CMPIResult const* result, CMPIInstance const* instance) {
            return guarded([&] { answerOf(result).instances.push_back(objectOf(instance)); });
        },
    .returnObjectPath =
        [](CMPIResult const* result, CMPIObjectPath const* path) {
            return guarded([&] { answerOf(result).paths.push_back(objectOf(path)); });
        },
};

/// Never destroyed: the providers' threads call back while the process ends.
Logger const& logger() {
    static auto const& instance = *new Logger("ObjectManager");
    return instance;
}

CmpiStatus unknownClass(CmpiObjectPath const& path) {
    return CmpiStatus(CMPI_RC_ERR_NOT_FOUND,
                      "no class " + path.getClassName().str() + " in " + path.getNameSpace());
}

/// One request to one provider. `call` gets the function table and the result to hand on.
template <typename MI, typename Call>
void ask(Impl& manager, std::string const& provider, CMPIContext const* context, Answer& answer,
         Call const& call) {
    CMPIResult const result{&answer, &resultFunctions};
    throwIfFailed(call(manager.table<MI>(provider, context), &result));
}

/// Asks several providers for their part of an answer. One that fails is skipped; only when all fail does the
/// request.
template <typename Ask>
void askAll(std::vector<ClassEntry> const& classes, Ask const& ask) {
    std::optional<CmpiStatus> failure;
    bool answered = classes.empty();
    for (auto const& entry : classes) {
        try {
            ask(entry);
            answered = true;
        } catch (CmpiStatus const& status) {
            logger().warn("%s failed for %s: %s", entry.provider.c_str(), entry.name.c_str(),
                          status.str().c_str());
            failure = failure ? failure : status;
        }
    }
    if (!answered) {
        throw *failure;
    }
}

/// Enumerates a class and its subclasses, each under its own name.
template <typename Call>
Answer enumerate(Impl& manager, CMPIContext const* context, CmpiObjectPath const& path, Call const& call) {
    auto family = manager.classes.family(path.getNameSpace(), path.getClassName().str());
    if (family.empty()) {
        throw unknownClass(path);
    }
    std::erase_if(family, [](auto const& entry) { return !entry.instances || entry.provider.empty(); });
    Answer answer;
    askAll(family, [&](ClassEntry const& entry) {
        auto classPath = path;
        classPath.setClassName(entry.name);
        ask<CMPIInstanceMI>(manager, entry.provider, context, answer, [&](auto* mi, auto* result) {
            return call(mi, result, handleOf<CMPIObjectPath>(classPath));
        });
    });
    return answer;
}

/// Whether a plug-in serves the class in that way. The host itself has instances and methods only.
bool isPluginService(ClassEntry const& entry, bool ClassEntry::*service) {
    return entry.*service && !entry.provider.empty() && entry.provider != hostName;
}

}  // namespace

ObjectManager::Impl::Subscription::Subscription(std::string const& source, std::string const& query)
    : nameSpace(source) {
    std::istringstream words(query);
    std::string word;
    while (words >> word && !CmpiName::equal(word, "FROM")) {
    }
    if (!(words >> className)) {
        throw CmpiStatus(CMPI_RC_ERR_INVALID_PARAMETER, "not a query: " + query);
    }
}

bool ObjectManager::Impl::Subscription::covers(Classes const& classes, std::string const& source,
                                               std::string const& indication) const {
    return CmpiName::equal(nameSpace, source) && classes.isA(indication, className);
}

ObjectManager::Impl::Impl(std::filesystem::path folder) : plugins(std::move(folder)) {
    for (auto const* const name :
         {"CIM_IndicationFilter", "CIM_IndicationHandlerCIMXML", "CIM_IndicationSubscription"}) {
        classes.add({.name = name,
                     .superclass = "CIM_ManagedElement",
                     .nameSpace = "root/interop",
                     .provider = hostName,
                     .instances = true});
    }
    addProvider(std::make_shared<Provider>(hostName, std::make_shared<HostProvider>()));
}

std::vector<CmpiInstance> ObjectManager::Impl::enumInstances(CMPIContext const* context,
                                                             CmpiObjectPath const& path,
                                                             char const** properties) {
    return enumerate(*this, context, path,
                     [&](auto* mi, auto* result, auto* classPath) {
                         return mi->ft->enumerateInstances(mi, context, result, classPath, properties);
                     })
        .instances;
}

std::vector<CmpiObjectPath> ObjectManager::Impl::enumInstanceNames(CMPIContext const* context,
                                                                   CmpiObjectPath const& path) {
    return enumerate(*this, context, path,
                     [&](auto* mi, auto* result, auto* classPath) {
                         return mi->ft->enumerateInstanceNames(mi, context, result, classPath);
                     })
        .paths;
}

CmpiInstance ObjectManager::Impl::getInstance(CMPIContext const* context, CmpiObjectPath const& path,
                                              char const** properties) {
    Answer answer;
    ask<CMPIInstanceMI>(*this, served(path), context, answer, [&](auto* mi, auto* result) {
        return mi->ft->getInstance(mi, context, result, handleOf<CMPIObjectPath>(path), properties);
    });
    if (answer.instances.empty()) {
        throw CmpiStatus(CMPI_RC_ERR_NOT_FOUND, "no instance " + path.str());
    }
    return answer.instances.front();
}

void ObjectManager::Impl::modifyInstance(CMPIContext const* context, CmpiObjectPath const& path,
                                         CmpiInstance const& instance, char const** properties) {
    Answer answer;
    ask<CMPIInstanceMI>(*this, served(path), context, answer, [&](auto* mi, auto* result) {
        return mi->ft->modifyInstance(mi, context, result, handleOf<CMPIObjectPath>(path),
                                      handleOf<CMPIInstance>(instance), properties);
    });
}

CmpiObjectPath ObjectManager::Impl::createInstance(CMPIContext const* context, CmpiObjectPath const& path,
                                                   CmpiInstance const& instance) {
    std::optional<Subscription> subscription;
    if (classes.isA(path.getClassName().str(), "CIM_IndicationSubscription")) {
        auto const filter =
            getInstance(context, instance.getProperty("Filter").as<CmpiObjectPath>(), nullptr);
        subscription.emplace(filter.getProperty("SourceNamespace").as<std::string>(),
                             filter.getProperty("Query").as<std::string>());
    }
    Answer answer;
    ask<CMPIInstanceMI>(*this, served(path), context, answer, [&](auto* mi, auto* result) {
        return mi->ft->createInstance(mi, context, result, handleOf<CMPIObjectPath>(path),
                                      handleOf<CMPIInstance>(instance));
    });
    if (subscription) {
        subscribe(context, *subscription);
    }
    return answer.paths.empty() ? path : answer.paths.front();
}

MethodAnswer ObjectManager::Impl::invokeMethod(CMPIContext const* context, CmpiObjectPath const& path,
                                               char const* method, CmpiArgs const& in) {
    auto const entry = classes.find(path.getNameSpace(), path.getClassName().str());
    if (!entry) {
        throw unknownClass(path);
    }
    if (!entry->methods || entry->provider.empty()) {
        throw CmpiStatus(CMPI_RC_ERR_METHOD_NOT_FOUND, entry->name + " has no methods");
    }
    Answer answer;
    auto out = makeCmpiArgs(processBroker());
    ask<CMPIMethodMI>(*this, entry->provider, context, answer, [&](auto* mi, auto* result) {
        return mi->ft->invokeMethod(mi, context, result, handleOf<CMPIObjectPath>(path), method, in.toCMPI(),
                                    out.toCMPI());
    });
    return {answer.value, out};
}

Answer ObjectManager::Impl::askAssociations(CMPIContext const* context, CmpiObjectPath const& path,
                                            AssociationCall const& call) {
    auto associations = classes.firstAssociations(path.getNameSpace());
    std::erase_if(associations,
                  [](auto const& entry) { return !isPluginService(entry, &ClassEntry::associations); });
    Answer answer;
    askAll(associations, [&](ClassEntry const& entry) {
        ask<CMPIAssociationMI>(*this, entry.provider, context, answer,
                               [&](auto* mi, auto* result) { return call(mi, context, result); });
    });
    return answer;
}

void ObjectManager::Impl::subscribe(CMPIContext const* context, Subscription const& subscription) {
    auto const& nameSpace = subscription.nameSpace;
    std::vector<Subscription> earlier;
    {
        std::lock_guard const lock(mutex);
        earlier = subscriptions;
        subscriptions.push_back(subscription);
    }
    std::vector<CMPIIndicationMI*> active;
    for (auto const& entry : classes.family(nameSpace, subscription.className)) {
        if (!isPluginService(entry, &ClassEntry::indications)) {
            continue;
        }
        bool const first = std::none_of(earlier.begin(), earlier.end(), [&](auto const& other) {
            return other.covers(classes, nameSpace, entry.name);
        });
        auto const path = makeCmpiObjectPath(processBroker(), nameSpace, entry.name);
        auto* const raw = handleOf<CMPIObjectPath>(path);
        auto const* const name = entry.name.c_str();
        try {
            auto* const mi = table<CMPIIndicationMI>(entry.provider, context);
            throwIfFailed(mi->ft->authorizeFilter(mi, context, nullptr, name, raw, "root"));
            throwIfFailed(mi->ft->mustPoll(mi, context, nullptr, name, raw));
            throwIfFailed(mi->ft->activateFilter(mi, context, nullptr, name, raw, first));
            if (std::find(active.begin(), active.end(), mi) == active.end()) {
                active.push_back(mi);
                throwIfFailed(mi->ft->enableIndications(mi, context));
            }
        } catch (CmpiStatus const& status) {
            logger().warn("%s refuses %s: %s", entry.provider.c_str(), name, status.str().c_str());
        }
    }
}

void ObjectManager::Impl::deliver(std::string const& nameSpace, CmpiInstance const& instance) {
    Indication indication{nameSpace, instance, false};
    std::function<void(Indication const&)> call;
    {
        std::lock_guard const lock(mutex);
        indication.subscribed =
            std::any_of(subscriptions.begin(), subscriptions.end(), [&](auto const& subscription) {
                return subscription.covers(classes, nameSpace, instance.getClassName().str());
            });
        indications.push_back(indication);
        call = listener;
    }
    if (call) {
        call(indication);
    }
}

void ObjectManager::Impl::cleanup() {
    std::vector<std::shared_ptr<Provider>> all;
    {
        std::lock_guard const lock(mutex);
        all = providers;
    }
    Context const context;
    for (auto const& provider : all) {
        provider->cleanup(context.raw());
    }
}

void ObjectManager::Impl::addProvider(std::shared_ptr<Provider> provider) {
    removeProvider(provider->name());
    std::lock_guard const lock(mutex);
    providers.push_back(std::move(provider));
}

void ObjectManager::Impl::removeProvider(std::string const& name) {
    // It ends outside the lock: its destructor may call back.
    std::shared_ptr<Provider> old;
    std::lock_guard const lock(mutex);
    auto const found =
        std::ranges::find_if(providers, [&](auto const& other) { return other->name() == name; });
    if (found != providers.end()) {
        old = std::move(*found);
        providers.erase(found);
    }
}

std::shared_ptr<Provider> ObjectManager::Impl::provider(std::string const& name) {
    std::lock_guard const lock(mutex);
    for (auto const& provider : providers) {
        if (provider->name() == name) {
            return provider;
        }
    }
    return providers.emplace_back(std::make_shared<Provider>(name, plugins / (name + ".so")));
}

template <typename MI>
MI* ObjectManager::Impl::table(std::string const& name, CMPIContext const* context) {
    auto* const table = provider(name)->template table<MI>(processBroker(), context);
    if (table == nullptr) {
        throw CmpiStatus(CMPI_RC_ERR_NOT_SUPPORTED, name + " doesn't serve such requests");
    }
    return table;
}

std::string ObjectManager::Impl::served(CmpiObjectPath const& path) const {
    auto const entry = classes.find(path.getNameSpace(), path.getClassName().str());
    if (!entry) {
        throw unknownClass(path);
    }
    if (!entry->instances || entry->provider.empty()) {
        throw CmpiStatus(CMPI_RC_ERR_NOT_FOUND, entry->name + " has no instances");
    }
    return entry->provider;
}

}  // namespace sim
