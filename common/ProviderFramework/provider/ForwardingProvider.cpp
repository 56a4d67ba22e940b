#include "ProviderFramework/provider/ForwardingProvider.h"

#include "CmpiCpp/CmpiStatus.h"
#include "ProviderFramework/provider/InterfaceCasts.h"

namespace TRV {

using CmpiCpp::CmpiContext;
using CmpiCpp::CmpiInstance;
using CmpiCpp::CmpiInstanceResult;
using CmpiCpp::CmpiName;
using CmpiCpp::CmpiObjectPath;
using CmpiCpp::CmpiObjectPathResult;

std::unique_ptr<CmpiCpp::CmpiProvider> makeProvider(ProviderFactory factory,
                                                    CmpiCpp::CmpiBroker const& broker, Logger& logger) {
    std::unique_ptr<CmpiCpp::CmpiProvider> provider(factory(broker, logger));
    if (!provider) {
        constexpr char FAILURE[] = "Unable to start provider";
        logger.error(FAILURE);
        throw CmpiCpp::CmpiStatus(CMPI_RC_ERROR_SYSTEM, FAILURE);
    }
    return provider;
}

void ForwardingProvider::around(Call&, std::function<void()> const& forward) {
    forward();
}

int ForwardingProvider::unloadOK(CmpiContext const& context) {
    Call call{.operation = "unloadOK"};
    around(call, [&] { call.unloadAnswer = next()->unloadOK(context); });
    return call.unloadAnswer.value();
}

void ForwardingProvider::cleanup(CmpiContext const& context, bool terminating) {
    Call call{.operation = "cleanup", .format = "terminating=%s", .arguments = {terminating}};
    around(call, [&] { next()->cleanup(context, terminating); });
}

void ForwardingProvider::enumInstanceNames(CmpiContext const& context, CmpiObjectPath const& path,
                                           CmpiObjectPathResult& result) {
    Call call{.operation = "enumInstanceNames", .format = "%s", .arguments = {&path}, .paths = &result};
    around(call, [&] { asInstanceProvider(next())->enumInstanceNames(context, path, *call.paths); });
}

void ForwardingProvider::enumInstances(CmpiContext const& context, CmpiObjectPath const& path,
                                       char const** properties, CmpiInstanceResult& result) {
    Call call{.operation = "enumInstances", .format = "%s", .arguments = {&path}, .instances = &result};
    around(call,
           [&] { asInstanceProvider(next())->enumInstances(context, path, properties, *call.instances); });
}

void ForwardingProvider::getInstance(CmpiContext const& context, CmpiObjectPath const& path,
                                     char const** properties, CmpiInstanceResult& result) {
    Call call{.operation = "getInstance", .format = "%s", .arguments = {&path}, .instances = &result};
    around(call,
           [&] { asInstanceProvider(next())->getInstance(context, path, properties, *call.instances); });
}

void ForwardingProvider::createInstance(CmpiContext const& context, CmpiObjectPath const& path,
                                        CmpiInstance const& instance, CmpiObjectPathResult& result) {
    Call call{.operation = "createInstance", .format = "%s", .arguments = {&path}, .paths = &result};
    around(call, [&] { asInstanceProvider(next())->createInstance(context, path, instance, *call.paths); });
}

void ForwardingProvider::modifyInstance(CmpiContext const& context, CmpiObjectPath const& path,
                                        CmpiInstance const& instance, char const** properties) {
    Call call{.operation = "modifyInstance", .format = "%s", .arguments = {&path}};
    around(call, [&] { asInstanceProvider(next())->modifyInstance(context, path, instance, properties); });
}

void ForwardingProvider::deleteInstance(CmpiContext const& context, CmpiObjectPath const& path) {
    Call call{.operation = "deleteInstance", .format = "%s", .arguments = {&path}};
    around(call, [&] { asInstanceProvider(next())->deleteInstance(context, path); });
}

void ForwardingProvider::execQuery(CmpiContext const& context, CmpiObjectPath const& path,
                                   std::string const& query, std::string const& language,
                                   CmpiObjectPathResult& result) {
    Call call{.operation = "execQuery", .format = "%s", .arguments = {&path}, .paths = &result};
    around(call, [&] { asInstanceProvider(next())->execQuery(context, path, query, language, *call.paths); });
}

void ForwardingProvider::invokeMethod(CmpiContext const& context, CmpiObjectPath const& path,
                                      CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                                      CmpiCpp::CmpiMethodResult& result) {
    Call call{.operation = "invokeMethod",
              .format = "path=%s, methodName=\"%s\"%s",
              .arguments = {&path, &method.str(), &in},
              .values = &result};
    around(call, [&] { asMethodProvider(next())->invokeMethod(context, path, method, in, *call.values); });
}

void ForwardingProvider::associators(CmpiContext const& context, CmpiObjectPath const& path,
                                     CmpiName const& assocClass, CmpiName const& resultClass,
                                     CmpiName const& role, CmpiName const& resultRole,
                                     char const** properties, CmpiInstanceResult& result) {
    Call call{.operation = "associators",
              .format = "path=%s, assocClass=%s, resultClass=%s, role=%s, resultRole=%s",
              .arguments = {&path, &assocClass, &resultClass, &role, &resultRole},
              .instances = &result};
    around(call, [&] {
        asAssociationProvider(next())->associators(context, path, assocClass, resultClass, role, resultRole,
                                                   properties, *call.instances);
    });
}

void ForwardingProvider::associatorNames(CmpiContext const& context, CmpiObjectPath const& path,
                                         CmpiName const& assocClass, CmpiName const& resultClass,
                                         CmpiName const& role, CmpiName const& resultRole,
                                         CmpiObjectPathResult& result) {
    Call call{.operation = "associatorNames",
              .format = "path=%s, assocClass=%s, resultClass=%s, role=%s, resultRole=%s",
              .arguments = {&path, &assocClass, &resultClass, &role, &resultRole},
              .paths = &result};
    around(call, [&] {
        asAssociationProvider(next())->associatorNames(context, path, assocClass, resultClass, role,
                                                       resultRole, *call.paths);
    });
}

void ForwardingProvider::references(CmpiContext const& context, CmpiObjectPath const& path,
                                    CmpiName const& resultClass, CmpiName const& role,
                                    char const** properties, CmpiInstanceResult& result) {
    Call call{.operation = "references",
              .format = "path=%s, resultClass=%s, role=%s",
              .arguments = {&path, &resultClass, &role},
              .instances = &result};
    around(call, [&] {
        asAssociationProvider(next())->references(context, path, resultClass, role, properties,
                                                  *call.instances);
    });
}

void ForwardingProvider::referenceNames(CmpiContext const& context, CmpiObjectPath const& path,
                                        CmpiName const& resultClass, CmpiName const& role,
                                        CmpiObjectPathResult& result) {
    Call call{.operation = "referenceNames",
              .format = "path=%s, resultClass=%s, role=%s",
              .arguments = {&path, &resultClass, &role},
              .paths = &result};
    around(call, [&] {
        asAssociationProvider(next())->referenceNames(context, path, resultClass, role, *call.paths);
    });
}

void ForwardingProvider::authorizeFilter(CmpiContext const& context, CMPISelectExp const* filter,
                                         std::string const& className, CmpiObjectPath const& classPath,
                                         std::string const& owner) {
    Call call{.operation = "authorizeFilter",
              .format = "classname=\"%s\", path=%s, user=%s",
              .arguments = {&className, &classPath, &owner}};
    around(call, [&] {
        asIndicationProvider(next())->authorizeFilter(context, filter, className, classPath, owner);
    });
}

void ForwardingProvider::mustPoll(CmpiContext const& context, CMPISelectExp const* filter,
                                  std::string const& className, CmpiObjectPath const& classPath) {
    Call call{.operation = "mustPoll",
              .format = "classname=\"%s\", path=%s",
              .arguments = {&className, &classPath}};
    around(call, [&] { asIndicationProvider(next())->mustPoll(context, filter, className, classPath); });
}

void ForwardingProvider::activateFilter(CmpiContext const& context, CMPISelectExp const* filter,
                                        std::string const& className, CmpiObjectPath const& classPath,
                                        bool firstActivation) {
    Call call{.operation = "activateFilter",
              .format = "classname=\"%s\", path=%s, last=%s",
              .arguments = {&className, &classPath, firstActivation}};
    around(call, [&] {
        asIndicationProvider(next())->activateFilter(context, filter, className, classPath, firstActivation);
    });
}

void ForwardingProvider::deactivateFilter(CmpiContext const& context, CMPISelectExp const* filter,
                                          std::string const& className, CmpiObjectPath const& classPath,
                                          bool lastActivation) {
    Call call{.operation = "deactivateFilter",
              .format = "classname=\"%s\", path=%s, last=%s",
              .arguments = {&className, &classPath, lastActivation}};
    around(call, [&] {
        asIndicationProvider(next())->deactivateFilter(context, filter, className, classPath, lastActivation);
    });
}

void ForwardingProvider::enableIndications(CmpiContext const& context) {
    Call call{.operation = "enableIndications"};
    around(call, [&] { asIndicationProvider(next())->enableIndications(context); });
}

void ForwardingProvider::disableIndications(CmpiContext const& context) {
    Call call{.operation = "disableIndications"};
    around(call, [&] { asIndicationProvider(next())->disableIndications(context); });
}

}  // namespace TRV
