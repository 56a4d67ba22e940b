#include "ProviderFramework/alerts/AlertIndication.h"

#include <atomic>
#include <charconv>
#include <ctime>
#include <memory>

#include "BladeMRA/BladeMRA.h"
#include "CmpiCpp/CmpiMBService.h"
#include "CmpiCpp/CmpiStatus.h"
#include "ComputerSystemMRA/ComputerSystemMRA.h"
#include "ProviderFramework/model/InstanceWriter.h"
#include "ProviderFramework/util/HostOS.h"
#include "ProviderFramework/util/Names.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

namespace {

std::atomic<uint32_t> lastId{0};

std::string toText(float value) {
    char text[32];
    auto const end = std::to_chars(text, text + sizeof text, value, std::chars_format::general, 6).ptr;
    return {text, end};
}

/// Nothing in place of an empty text: the property is then left out.
std::optional<std::string> unlessEmpty(std::optional<std::string> const& text) {
    return text && !text->empty() ? text : std::nullopt;
}

/// An array of `size` texts, the first of which is given and the others empty.
void addArray(CmpiCpp::CmpiInstance& instance, char const* name, std::optional<std::string> const& text,
              size_t size = 1) {
    if (text) {
        std::vector<std::string> texts(size);
        texts[0] = *text;
        PropertyWriter(instance).texts(name, texts);
    }
}

}  // namespace

CIMIndication::CIMIndication(Logger const& logger, std::string const& className, std::string const& nameSpace,
                             int perceivedSeverity)
    : _className(className),
      _nameSpace(nameSpace),
      _perceivedSeverity(perceivedSeverity),
      _id(++lastId),
      _logger(logger) {
    _logger.info("CIMIndication cxtor()");
}

CIMIndication::~CIMIndication() = default;

CmpiCpp::CmpiObjectPath CIMIndication::getPath() {
    return CmpiCpp::makeCmpiObjectPath(TRVUtil::getBroker(), _nameSpace, _className, TRVUtil::getHostName());
}

void CIMIndication::addProperties(CmpiCpp::CmpiInstance& instance) {
    _logger.info("CIMIndication.addProperties()");
    PropertyWriter(instance)
        .text("IndicationIdentifier", "TRV:" + _className + ":" + std::to_string(_id))
        .uint16("PerceivedSeverity", _perceivedSeverity)
        .dateTime("IndicationTime", time(nullptr));
}

CIMAlertIndication::CIMAlertIndication(Logger const& logger, std::string const& className,
                                       std::string const& nameSpace, int perceivedSeverity)
    : CIMIndication(logger, className, nameSpace, perceivedSeverity) {
    _logger.info("CIMAlertIndication cxtor()");
}

CIMAlertIndication::~CIMAlertIndication() = default;

void CIMAlertIndication::addProperties(CmpiCpp::CmpiInstance& instance) {
    _logger.info("CIMAlertIndication.addProperties()");
    PropertyWriter(instance)
        .text("Description", _description)
        .text("EventID", _eventID)
        .dateTime("EventTime", time(nullptr))
        .uint16("AlertType", _alertType)
        .text("ProviderName", _providerName)
        .texts("RecommendedActions", {_recommendedAction})
        .text("SystemName", TRVUtil::getHostName())
        .text("SystemCreationClassName", _systemCreationClassName)
        .text("AlertingManagedElement", _alertingManagedElement)
        .uint16("AlertingElementFormat", _alertingElementFormat);
}

CmpiCpp::CmpiInstance CIMAlertIndication::getInstance() {
    auto instance = CmpiCpp::makeCmpiInstance(TRVUtil::getBroker(), getPath());
    CIMIndication::addProperties(instance);
    CIMAlertIndication::addProperties(instance);
    return instance;
}

OrvaneAlertIndication::OrvaneAlertIndication(Logger const& logger, std::string const& className,
                                             std::string const& nameSpace, int perceivedSeverity)
    : CIMAlertIndication(logger, className, nameSpace, perceivedSeverity) {
    _logger.info("OrvaneAlertIndication cxtor()");
}

OrvaneAlertIndication::~OrvaneAlertIndication() = default;

void OrvaneAlertIndication::setNetworkIPAddress(CmpiCpp::CmpiContext const& context) {
    CmpiCpp::CmpiBroker const broker(TRVUtil::getBroker());
    CmpiCpp::CmpiMBService service(broker, _logger);
    auto const endpoints = CmpiCpp::makeCmpiObjectPath(broker, NAMESPACE, "Orvane_IPProtocolEndpoint");
    _networkAddresses.clear();
    std::vector<std::string> addresses;
    try {
        auto found = service.enumInstances(context, endpoints);
        while (found.hasNext()) {
            if (auto address = getEndpointAddress(found.getNext().as<CmpiCpp::CmpiInstance>())) {
                addresses.push_back(std::move(*address));
            }
        }
        _networkAddresses = std::move(addresses);
    } catch (CmpiCpp::CmpiStatus const& failure) {
        _logger.error("%s: caught CmpiStatus exception: %s", "setNetworkIPAddress", failure.str().c_str());
    } catch (...) {
        _logger.error("%s: caught unknown exception", "setNetworkIPAddress");
    }
}

void OrvaneAlertIndication::setTemperatureVariables(float upperCritical, float upperFatal) {
    _temperatureVariables = {{"UpperThresholdCritical", 9, toText(upperCritical)},
                             {"UpperThresholdFatal", 9, toText(upperFatal)}};
}

void OrvaneAlertIndication::addProperties(CmpiCpp::CmpiInstance& instance) {
    _logger.info("OrvaneAlertIndication.addProperties()");
    PropertyWriter writer(instance);
    writer.text("Summary", _summary)
        .uint32("EventCategory", _eventCategory)
        .uint16("ProbableCause", _probableCause)
        .text("ProbableCauseDescription", _probableCauseDescription)
        .text("ProviderVersion", SUITE_VERSION);
    if (_eventSubCategory != 0) {
        writer.uint32("EventSubCategory", _eventSubCategory);
    }
    if (!_networkAddresses.empty()) {
        writer.texts("NetworkAddresses", _networkAddresses);
    }
    addVariables(instance, _temperatureVariables);
    addArray(instance, "HWLogicalLocation", unlessEmpty(_hwLogicalLocation));
    writer.text("HWPhysicalLocation", unlessEmpty(_hwPhysicalLocation));
    addArray(instance, "HWFirmwareVersion", unlessEmpty(_hwFirmwareVersion), 2);
    writer.text("HWManufacturer", unlessEmpty(_hwManufacturer));
    addArray(instance, "HWSerialNumber", unlessEmpty(_hwSerialNumber), 2);
    writer.text("DeviceModel", unlessEmpty(_deviceModel));
    addArray(instance, "DeviceControllerLogicalLocation", unlessEmpty(_deviceControllerLogicalLocation));
    addServer(instance);
    addBladePosition(instance);
    writer.uint16("ImpactedDomain", _impactedDomain);
}

void OrvaneAlertIndication::addServer(CmpiCpp::CmpiInstance& instance) {
    using Data = ComputerSystemMRADataObject;
    Data data(_logger);
    std::unique_ptr<ComputerSystemMRA> const adapter(computerSystemMRAFactory(_logger));
    if (!adapter) {
        _logger.error("failed to _computerSystemMRA::getFirstData()");
        return;
    }
    if (adapter->getFirstData(false, &data) != 0) {
        return;
    }
    PropertyWriter writer(instance);
    writer.uint16("OSType", getCimOSType(data)).text("OSVersion", ask(data, &Data::getHostOSVersion));
    addArray(instance, "SystemFirmwareVersion", ask(data, &Data::getBiosReleaseDate));
    writer.text("SystemSerialNumber", ask(data, &Data::getSystemSerialNumber));
    addArray(instance, "SystemVirtualSerialNumber",
             unlessEmpty(ask(data, &Data::getSystemVirtualSerialNumber)));
    writer.text("SystemProductID", ask(data, &Data::getSystemProductID))
        .text("SystemModel", ask(data, &Data::getSystemProductName))
        .text("SystemGUID", ask(data, &Data::getSystemUUID));
    addArray(instance, "SystemVirtualUUID", unlessEmpty(ask(data, &Data::getSystemVirtualUUID)));
    writer.text("SolutionProductModel", unlessEmpty(ask(data, &Data::getSolutionName)));
}

void OrvaneAlertIndication::addBladePosition(CmpiCpp::CmpiInstance& instance) {
    using Data = BladeMRADataObject;
    Data data(_logger);
    std::unique_ptr<BladeMRA> const adapter(BladeMRAFactory(_logger));
    if (!adapter) {
        _logger.error("failed to _BladeMRA::getFirstData()");
    } else if (adapter->getFirstData(&data) == 0 && data.isBlade()) {
        _impactedDomain = 3;
        PropertyWriter(instance)
            .text("EnclosureName", ask(data, &Data::getEnclosureName))
            .text("RackName", ask(data, &Data::getRackName))
            .text("RackUUID", ask(data, &Data::getRackUUID))
            .text("BladeName", ask(data, &Data::getBladeName))
            .text("BladeBay", ask(data, &Data::getBladeBay));
    }
}

CmpiCpp::CmpiInstance OrvaneAlertIndication::getInstance() {
    auto instance = CIMAlertIndication::getInstance();
    OrvaneAlertIndication::addProperties(instance);
    return instance;
}

std::optional<std::string> getEndpointAddress(CmpiCpp::CmpiInstance const& endpoint) {
    switch (endpoint.getProperty("ProtocolIFType").as<uint16_t>()) {
        case 4096:
            return endpoint.getProperty("IPv4Address").as<std::string>();
        case 4097:
            return endpoint.getProperty("IPv6Address").as<std::string>();
        default:
            return std::nullopt;
    }
}

void addVariables(CmpiCpp::CmpiInstance& instance, std::vector<AlertVariable> const& variables) {
    if (variables.empty()) {
        return;
    }
    std::vector<std::string> names;
    std::vector<uint16_t> types;
    std::vector<std::string> values;
    for (auto const& variable : variables) {
        names.emplace_back(variable.name);
        types.push_back(variable.type);
        values.push_back(variable.value);
    }
    PropertyWriter(instance)
        .texts("VariableNames", names)
        .uint16s("VariableTypes", types)
        .texts("VariableValues", values);
}

}  // namespace TRV
