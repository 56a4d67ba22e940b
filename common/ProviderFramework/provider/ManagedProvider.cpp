#include "ProviderFramework/provider/ManagedProvider.h"

#include "CmpiCpp/CmpiStatus.h"
#include "ProviderFramework/util/AutoMutex.h"
#include "ProviderFramework/util/Names.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

using CmpiCpp::CmpiArgs;
using CmpiCpp::CmpiContext;
using CmpiCpp::CmpiInstance;
using CmpiCpp::CmpiInstanceResult;
using CmpiCpp::CmpiMethodResult;
using CmpiCpp::CmpiName;
using CmpiCpp::CmpiObjectPath;
using CmpiCpp::CmpiObjectPathResult;
using CmpiCpp::CmpiStatus;
using Instances = CmpiManagedInstanceCollection;

ManagedProvider::ManagedProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger,
                                 ProviderAnswers const& answers)
    : _logger(logger), _instances(logger), _answers(answers) {
    TRVUtil::setBroker(broker);
}

ManagedProvider::~ManagedProvider() = default;

void ManagedProvider::runInstanceFactory(std::function<void()> const& factory) const {
    try {
        factory();
    } catch (std::exception const& failure) {
        _logger.error(":_cmpiManagedInstanceFactory() has raised exception: %s", failure.what());
        throw std::exception();
    }
}

void ManagedProvider::answer(CmpiContext const& context, Query const& query) {
    AutoMutex const lock(&_mutex);
    prepare(context);
    query(_instances);
}

void ManagedProvider::logQuery(char const* name) const {
    if (_answers.logsQueries) {
        _logger.info("%s()", name);
    }
}

void ManagedProvider::enumInstanceNames(CmpiContext const& context, CmpiObjectPath const& path,
                                        CmpiObjectPathResult& result) {
    logQuery("enumInstanceNames");
    answer(context, [&](Instances const& instances) { instances.enumInstanceNames(result, context, path); });
}

void ManagedProvider::enumInstances(CmpiContext const& context, CmpiObjectPath const& path,
                                    char const** properties, CmpiInstanceResult& result) {
    logQuery("enumInstances");
    answer(context,
           [&](Instances const& instances) { instances.enumInstances(result, context, path, properties); });
}

void ManagedProvider::getInstance(CmpiContext const& context, CmpiObjectPath const& path,
                                  char const** properties, CmpiInstanceResult& result) {
    logQuery("getInstance");
    answer(context, [&](Instances const& instances) {
        prepareGet(context, path);
        if (!instances.getInstance(result, context, path, properties)) {
            throw CmpiStatus(CMPI_RC_ERR_NOT_FOUND);
        }
    });
}

void ManagedProvider::associators(CmpiContext const& context, CmpiObjectPath const& path,
                                  CmpiName const& assocClass, CmpiName const& resultClass,
                                  CmpiName const& role, CmpiName const& resultRole, char const** properties,
                                  CmpiInstanceResult& result) {
    logQuery("associators");
    answer(context, [&](Instances const& instances) {
        instances.associators(result, context, path, assocClass, resultClass, role, resultRole, properties);
    });
}

void ManagedProvider::associatorNames(CmpiContext const& context, CmpiObjectPath const& path,
                                      CmpiName const& assocClass, CmpiName const& resultClass,
                                      CmpiName const& role, CmpiName const& resultRole,
                                      CmpiObjectPathResult& result) {
    logQuery("associatorNames");
    answer(context, [&](Instances const& instances) {
        instances.associatorNames(result, context, path, assocClass, resultClass, role, resultRole);
    });
}

void ManagedProvider::references(CmpiContext const& context, CmpiObjectPath const& path,
                                 CmpiName const& resultClass, CmpiName const& role, char const** properties,
                                 CmpiInstanceResult& result) {
    logQuery("references");
    answer(context, [&](Instances const& instances) {
        instances.references(result, context, path, resultClass, role, properties);
    });
}

void ManagedProvider::referenceNames(CmpiContext const& context, CmpiObjectPath const& path,
                                     CmpiName const& resultClass, CmpiName const& role,
                                     CmpiObjectPathResult& result) {
    logQuery("referenceNames");
    answer(context, [&](Instances const& instances) {
        instances.referenceNames(result, context, path, resultClass, role);
    });
}

void ManagedProvider::modifyInstance(CmpiContext const& context, CmpiObjectPath const& path,
                                     CmpiInstance const& instance, char const** properties) {
    AutoMutex const lock(&_mutex);
    modify(context, path, instance, properties);
}

void ManagedProvider::modify(CmpiContext const& context, CmpiObjectPath const& path,
                             CmpiInstance const& instance, char const** properties) {
    CmpiInstanceProvider::modifyInstance(context, path, instance, properties);
}

void ManagedProvider::invokeMethod(CmpiContext const&, CmpiObjectPath const&, CmpiName const& method,
                                   CmpiArgs const&, CmpiMethodResult& result) {
    switch (_answers.unknownMethod) {
        case UnknownMethod::Delivers1:
            result.deliver(uint32_t{1});
            break;
        case UnknownMethod::Throws:
            throw CmpiStatus(CMPI_RC_ERR_METHOD_NOT_FOUND);
        case UnknownMethod::ThrowsName:
            throw CmpiStatus(CMPI_RC_ERR_METHOD_NOT_FOUND, method.str());
    }
}

CMPIBroker* ManagedProvider::getBroker() {
    return TRVUtil::getBroker();
}

int ManagedProvider::unloadOK(CmpiContext const&) {
    return _answers.unloadOK;
}

void ManagedProvider::cleanup(CmpiContext const&, bool) {}

void PolledProvider::invokeMethod(CmpiContext const& context, CmpiObjectPath const& path,
                                  CmpiName const& method, CmpiArgs const& in, CmpiMethodResult& result) {
    if (method == METHOD_PERFORM_WORK) {
        result.deliver(work(context));
    } else {
        ManagedProvider::invokeMethod(context, path, method, in, result);
    }
}

uint32_t PolledProvider::work(CmpiContext const& context) {
    AutoMutex const oneAtATime(&_workerMutex);
    uint32_t result = 0;
    Outbox outbox(_logger);
    outbox.fillAndSend(context, [&] {
        AutoMutex const lock(&_mutex);
        prepare(context);
        result = refresh(context, outbox);
    });
    return result;
}

}  // namespace TRV
