#pragma once

#include <pthread.h>

#include <cstdint>
#include <functional>
#include <memory>
#include <utility>

#include "CmpiCpp/CmpiProvider.h"
#include "Logger/Logger.h"
#include "ProviderFramework/model/CmpiManagedInstanceCollection.h"
#include "ProviderFramework/provider/Outbox.h"

namespace TRV {

/// What a provider answers to a method that it doesn't have.
enum class UnknownMethod { Delivers1, Throws, ThrowsName };

/// In what the plug-ins' answers differ.
struct ProviderAnswers {
    UnknownMethod unknownMethod = UnknownMethod::Delivers1;
    int unloadOK = 2;
    bool logsQueries = false;
};

/// The provider of a plug-in: answers all queries from its collection, under its lock.
class ManagedProvider : public CmpiCpp::CmpiInstanceProvider,
                        public CmpiCpp::CmpiAssociationProvider,
                        public CmpiCpp::CmpiMethodProvider {
  public:
    void enumInstanceNames(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&,
                           CmpiCpp::CmpiObjectPathResult&) override;
    void enumInstances(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&, char const** properties,
                       CmpiCpp::CmpiInstanceResult&) override;
    void getInstance(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&, char const** properties,
                     CmpiCpp::CmpiInstanceResult&) override;
    void modifyInstance(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&,
                        CmpiCpp::CmpiInstance const&, char const** properties) override;
    void associators(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&,
                     CmpiCpp::CmpiName const& assocClass, CmpiCpp::CmpiName const& resultClass,
                     CmpiCpp::CmpiName const& role, CmpiCpp::CmpiName const& resultRole,
                     char const** properties, CmpiCpp::CmpiInstanceResult&) override;
    void associatorNames(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&,
                         CmpiCpp::CmpiName const& assocClass, CmpiCpp::CmpiName const& resultClass,
                         CmpiCpp::CmpiName const& role, CmpiCpp::CmpiName const& resultRole,
                         CmpiCpp::CmpiObjectPathResult&) override;
    void references(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&,
                    CmpiCpp::CmpiName const& resultClass, CmpiCpp::CmpiName const& role,
                    char const** properties, CmpiCpp::CmpiInstanceResult&) override;
    void referenceNames(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&,
                        CmpiCpp::CmpiName const& resultClass, CmpiCpp::CmpiName const& role,
                        CmpiCpp::CmpiObjectPathResult&) override;
    /// Answers as to an unknown method. A plug-in with methods overrides it and passes on what it doesn't
    /// know.
    void invokeMethod(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&, CmpiCpp::CmpiName const&,
                      CmpiCpp::CmpiArgs const& in, CmpiCpp::CmpiMethodResult&) override;

    CMPIBroker* getBroker() override;
    int unloadOK(CmpiCpp::CmpiContext const&) override;
    void cleanup(CmpiCpp::CmpiContext const&, bool terminating) override;

  protected:
    ManagedProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger,
                    ProviderAnswers const& answers = {});
    ~ManagedProvider() override;

    /// Makes an instance, its logger in front of the given arguments, and publishes it.
    template <typename Instance, typename... Arguments>
    std::shared_ptr<Instance> add(Arguments&&... arguments) {
        auto const instance = std::make_shared<Instance>(_logger, std::forward<Arguments>(arguments)...);
        _instances.createInstance(instance);
        return instance;
    }

    /// For a constructor: runs what makes the instances. The text of a `std::exception` goes into the log
    /// only, and a plain one is thrown in its place.
    void runInstanceFactory(std::function<void()> const& factory) const;

    // What a plug-in may add; called under the lock.

    /// Called before every query and refresh: for instances that are built on the first request.
    virtual void prepare(CmpiCpp::CmpiContext const&) {}
    /// Called before an instance is looked up by its path.
    virtual void prepareGet(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&) {}
    virtual void modify(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&,
                        CmpiCpp::CmpiInstance const&, char const** properties);

    using Query = std::function<void(CmpiManagedInstanceCollection const&)>;
    /// Runs a query on the provider's collection. A provider without a lasting one overrides this.
    virtual void answer(CmpiCpp::CmpiContext const& context, Query const& query);

    Logger _logger;
    CmpiManagedInstanceCollection _instances;
    pthread_mutex_t _mutex = PTHREAD_MUTEX_INITIALIZER;

  private:
    void logQuery(char const* name) const;

    ProviderAnswers const _answers;
};

/// A provider whose worker the executive runs with "PerformWork".
class PolledProvider : public ManagedProvider {
  public:
    void invokeMethod(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&, CmpiCpp::CmpiName const&,
                      CmpiCpp::CmpiArgs const& in, CmpiCpp::CmpiMethodResult&) override;

  protected:
    using ManagedProvider::ManagedProvider;

    /// The worker: brings the instances up to date, under the lock. Alerts and posts go into the outbox and
    /// are sent after the lock is released; the next worker waits until then. The result is that of
    /// "PerformWork".
    virtual uint32_t refresh(CmpiCpp::CmpiContext const& context, Outbox& outbox) = 0;

  private:
    uint32_t work(CmpiCpp::CmpiContext const& context);

    pthread_mutex_t _workerMutex = PTHREAD_MUTEX_INITIALIZER;
};

}  // namespace TRV
