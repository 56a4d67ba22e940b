#include <mutex>

#include "CmpiCpp/CmpiMBService.h"
#include "CmpiCpp/Handles.h"
#include "ObjectManager/Impl.h"

namespace sim {

using namespace CmpiCpp;

namespace {

using Impl = ObjectManager::Impl;
using Call = ObjectManager::Call;

std::mutex currentMutex;
// Never destroyed: the providers' threads call back while the process ends.
auto& current = *new std::shared_ptr<Impl>;

/// The object manager for a call of a provider's.
std::shared_ptr<Impl> managerFor(Call call) {
    std::unique_lock lock(currentMutex);
    auto manager = current;
    lock.unlock();
    if (!manager) {
        throw CmpiStatus(CMPI_RC_ERR_FAILED, "the object manager has stopped");
    }
    if (int const rc = manager->failures[static_cast<size_t>(call)]; rc != 0) {
        throw CmpiStatus(rc, "refused by the object manager");
    }
    return manager;
}

/// Answers a call; a failure goes into `status` and leaves the result empty.
template <typename Result, typename Ask>
Result answer(CMPIStatus* status, Ask const& ask) {
    Result result{};
    auto const done = guarded([&] { result = ask(); });
    if (status != nullptr) {
        *status = done;
    }
    return result;
}

/// Providers keep their contexts as long as they like, so these stay.
CMPIContext* prepareContext(CMPIContext const* origin) {
    static std::mutex mutex;
    static auto& contexts = *new std::vector<std::unique_ptr<Context>>;
    std::lock_guard const lock(mutex);
    return const_cast<CMPIContext*>(contexts.emplace_back(std::make_unique<Context>(origin))->raw());
}

constexpr CMPIBrokerFT functions = {
    .prepareAttachThread =
        [](CMPIBroker const*, CMPIContext const* context) {
            return answer<CMPIContext*>(nullptr, [&] { return prepareContext(context); });
        },
    .attachThread = [](CMPIBroker const*,
                       CMPIContext const*) { return guarded([] { managerFor(Call::Attach); }); },
    .deliverIndication =
        [](CMPIBroker const*, CMPIContext const*, char const* nameSpace, CMPIInstance const* instance) {
            return guarded([&] { managerFor(Call::Deliver)->deliver(nameSpace, objectOf(instance)); });
        },
    .enumerateInstances =
        [](CMPIBroker const*, CMPIContext const* context, CMPIObjectPath const* path, char const** properties,
           CMPIStatus* status) {
            return answer<CMPIEnumeration*>(status, [&] {
                return give<CMPIEnumeration>(CmpiEnumeration(
                    managerFor(Call::Enumerate)->enumInstances(context, objectOf(path), properties)));
            });
        },
    .getInstance =
        [](CMPIBroker const*, CMPIContext const* context, CMPIObjectPath const* path, char const** properties,
           CMPIStatus* status) {
            return answer<CMPIInstance*>(status, [&] {
                return give<CMPIInstance>(
                    managerFor(Call::Get)->getInstance(context, objectOf(path), properties));
            });
        },
    .createInstance =
        [](CMPIBroker const*, CMPIContext const* context, CMPIObjectPath const* path,
           CMPIInstance const* instance, CMPIStatus* status) {
            return answer<CMPIObjectPath*>(status, [&] {
                return give<CMPIObjectPath>(
                    managerFor(Call::Create)->createInstance(context, objectOf(path), objectOf(instance)));
            });
        },
    .invokeMethod =
        [](CMPIBroker const*, CMPIContext const* context, CMPIObjectPath const* path, char const* method,
           CMPIArgs const* in, CMPIArgs* out, CMPIStatus* status) {
            return answer<CMPIData>(status, [&] {
                auto const done =
                    managerFor(Call::Invoke)->invokeMethod(context, objectOf(path), method, objectOf(in));
                if (out != nullptr) {
                    objectOf(out) = done.out;
                }
                return giveData(done.returnValue);
            });
        },
    .classPathIsA =
        [](CMPIBroker const*, CMPIObjectPath const* path, char const* type, CMPIStatus* status) {
            return answer<CMPIBoolean>(status, [&] {
                std::unique_lock lock(currentMutex);
                auto const manager = current;
                lock.unlock();
                auto const& name = objectOf(path).getClassName().str();
                return manager ? manager->classes.isA(name, type) : CmpiName::equal(name, type);
            });
        },
};

constexpr CMPIBroker broker = {nullptr, &functions};

}  // namespace

CMPIBroker const* processBroker() {
    return &broker;
}

void attach(std::shared_ptr<Impl> const& manager) {
    std::lock_guard const lock(currentMutex);
    current = manager;
}

void detach(std::shared_ptr<Impl> const& manager) {
    std::lock_guard const lock(currentMutex);
    if (current == manager) {
        current = nullptr;
    }
}

}  // namespace sim
