#include "IndicationSubscription.h"

#include "CmpiCpp/CmpiMBService.h"
#include "CmpiCpp/CmpiStatus.h"
#include "ProviderFramework/model/InstanceWriter.h"
#include "ProviderFramework/util/Names.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

using CmpiCpp::CmpiInstance;
using CmpiCpp::makeCmpiInstance;
using CmpiCpp::makeCmpiObjectPath;

namespace {

constexpr char INTEROP[] = "root/interop";

/// A filter or handler: they share their keys.
CmpiInstance makeNamed(char const* className) {
    auto path = makeCmpiObjectPath(TRVUtil::getBroker(), INTEROP, className);
    path.addKey("SystemCreationClassName", "CIM_ComputerSystem");
    path.addKey("SystemName", "localhost");
    path.addKey("CreationClassName", className);
    path.addKey("Name", "trv");
    return makeCmpiInstance(TRVUtil::getBroker(), path);
}

CmpiInstance makeSubscription(CmpiInstance const& filter, CmpiInstance const& handler) {
    auto path = makeCmpiObjectPath(TRVUtil::getBroker(), INTEROP, "CIM_IndicationSubscription");
    path.addKey("Filter", filter.getPath());
    path.addKey("Handler", handler.getPath());
    auto subscription = makeCmpiInstance(TRVUtil::getBroker(), path);
    PropertyWriter(subscription).keys();
    return subscription;
}

}  // namespace

void autoIndicationSubscribe(Logger const& logger, CmpiCpp::CmpiContext const& context) {
    logger.info("autoIndication Subscribe");
    CmpiCpp::CmpiMBService manager(TRVUtil::getBroker(), logger);
    logger.info("auto subscribing to indications");

    auto filter = makeNamed("CIM_IndicationFilter");
    PropertyWriter(filter)
        .keys({"Name"})
        .text("Query", "SELECT * FROM CIM_ProcessIndication")
        .keys({"SystemName", "CreationClassName", "SystemCreationClassName"})
        .text("QueryLanguage", "WQL")
        .text("SourceNamespace", NAMESPACE);
    auto handler = makeNamed("CIM_IndicationHandlerCIMXML");
    PropertyWriter(handler).text("Destination", "file://").keys();

    auto const create = [&](CmpiInstance const& instance, char const* kind, char const* success) {
        try {
            manager.createInstance(context, instance);
            logger.info("created auto %s", success);
        } catch (CmpiCpp::CmpiStatus const& failure) {
            logger.warn("%s create exception: %s", kind, failure.str().c_str());
        } catch (...) {
            // Past the executive's thread it would end the object manager.
            logger.warn("%s create exception: unknown exception", kind);
        }
    };
    create(filter, "filter", "filter");
    create(handler, "handler", "handler / destination");
    create(makeSubscription(filter, handler), "subscription", "subscription");
}

}  // namespace TRV
