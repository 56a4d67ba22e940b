/*
 * Looks an event up in the catalogue, builds an indication from the record and the alert's own
 * data, and hands it to the object manager. The constructor prepares the logger and the catalogue
 * that send later reads. In send, a builder on the stack collects the texts and then yields an
 * instance; variables, further properties and trap data are added to that instance directly before
 * delivery. What differs between indication classes comes from the AlertClass given at
 * construction.
 */
#include "ProviderFramework/alerts/AlertSender.h"

#include <algorithm>

#include "CmpiCpp/CmpiMBService.h"
#include "CmpiCpp/CmpiStatus.h"
#include "ProviderFramework/model/InstanceWriter.h"
#include "ProviderFramework/util/Names.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

namespace {

/// The maker's log lines before and after a new sender's own.
void announce(Logger const& maker, AlertClass const& alertClass, char const* step) {
    // The logged name starts after the first four characters, so a name must be at least that
    // long; "TRV_X" would be logged as "X".
    if (alertClass.announced) {
        maker.info("%s %s object", step, alertClass.name + std::string_view("TRV_").size());
    }
}

/// The maker's logger under the name of the class.
Logger makeLogger(Logger logger, AlertClass const& alertClass) {
    // Has to run before the name is appended, so that this line still goes out under the maker's
    // source.
    announce(logger, alertClass, "Creating");
    logger.appendLogSource(":");
    logger.appendLogSource(alertClass.name);
    logger.info("cxtor");
    if (alertClass.opening != nullptr) {
        logger.info("%s", alertClass.opening);
    }
    return logger;
}

}  // namespace

// The catalogue is given _logger, so the header must keep declaring _logger before _catalogue. The
// AlertClass is copied but its texts remain pointers, which therefore have to outlive the sender.
AlertSender::AlertSender(Logger const& logger, AlertClass const& alertClass)
    : _class(alertClass), _logger(makeLogger(logger, alertClass)), _catalogue(_logger, alertClass.name) {
    announce(logger, alertClass, "Done creating");
}

AlertSender::~AlertSender() {
    _logger.info("dxtor");
}

void AlertSender::send(Alert const& alert, CmpiCpp::CmpiContext const& context) const {
    if (!alert.announcement.empty()) {
        _logger.info("%s", alert.announcement.c_str());
    }
    IndDBRec record;
    // The lookup comes first because the indication's severity is fixed at construction and is
    // taken from the record.
    if (_catalogue.getRecord(alert.event, record) != 0) {
        _logger.info("No DB record for EventID: %d", alert.event);
        return;
    }
    if (_class.subject != nullptr) {
        _logger.info("Send %s indication: %d", _class.subject, alert.event);
    }

    OrvaneAlertIndication indication(_logger, _class.name, NAMESPACE, record.getPerceivedSeverity());
    // With this set, a summary "Test " on indication number 12 becomes "Test 12". The heartbeat
    // gets its number even if the alert leaves the flag false.
    bool const numbered = alert.numbered || alert.event == EVENT_HEARTBEAT;
    indication.setSummary(record.getSummary() + (numbered ? std::to_string(indication.getId()) : ""));
    indication.setDescription(record.getDescription() + alert.description);
    indication.setEventID(record.getEventID());
    indication.setAlertType(record.getAlertType());
    indication.setProviderName(record.getProviderName());
    indication.setRecommendedActions(record.getRecommendedActions());
    indication.setSystemCreationClassName(CLASS_COMPUTER_SYSTEM);
    indication.setEventCategory(static_cast<int>(record.getEventCategory()));
    // Comes from the alert, because the record offers no getter for its own subcategory.
    indication.setEventSubCategory(alert.subCategory);
    indication.setOtherEventCategory(record.getOtherEventCategory());
    indication.setProbableCause(record.getProbableCause());
    indication.setProbableCauseDescription(record.getProbableCauseDescription());
    if (alert.element) {
        constexpr int OBJECT_PATH = 2;
        indication.setAlertingManagedElement(*alert.element);
        indication.setAlertingElementFormat(OBJECT_PATH);
    }
    indication.setHWLogicalLocation(alert.logicalLocation);
    indication.setHWPhysicalLocation(alert.physicalLocation);
    indication.setHWFirmwareVersion(alert.firmwareVersion);
    indication.setHWManufacturer(alert.manufacturer);
    indication.setHWSerialNumber(alert.serialNumber);
    indication.setDeviceModel(alert.model);
    indication.setDeviceControllerLogicalLocation(alert.controllerLocation);
    if (alert.thresholds) {
        indication.setTemperatureVariables(alert.thresholds->first, alert.thresholds->second);
    }
    indication.setNetworkIPAddress(context);

    // The setters change only the builder's fields, so a value set after this call would not reach
    // the instance.
    auto instance = indication.getInstance();
    for (auto const& line : alert.log) {
        _logger.info("%s", line.c_str());
    }
    // Placed after the log lines, so a withheld alert still writes them.
    if (alert.withheld) {
        return;
    }
    addVariables(instance, alert.variables);
    for (auto const& [name, value] : alert.properties) {
        instance.addProperty(name, value);
    }
    addTrap(instance, alert.trap);
    try {
        CmpiCpp::CmpiMBService(TRVUtil::getBroker(), _logger).deliverIndication(context, NAMESPACE, instance);
    } catch (CmpiCpp::CmpiStatus const& failure) {
        _logger.error("indication send failure: %s", failure.str().c_str());
    }
}

void AlertSender::addTrap(CmpiCpp::CmpiInstance& instance, std::optional<Trap> const& trap) const {
    if (!trap) {
        if (_class.noTrapError != nullptr) {
            _logger.error("%s", _class.noTrapError);
        }
        if (_class.oidCount != 0 && _class.marksNoTrap) {
            auto oids = CmpiCpp::makeCmpiArray(TRVUtil::getBroker(), _class.oidCount, CMPI_string);
            oids.setElementAt(0, "-1");
            instance.addProperty("IndicationOIDs", oids);
        }
        return;
    }
    PropertyWriter writer(instance);
    writer.uint32("TrapID", trap->number);
    if (_class.hostFirst) {
        writer.text("sysName", TRVUtil::getHostName()).uint32("tdyHoTrapFlags", trap->flags);
    } else {
        writer.uint32("tdyHoTrapFlags", trap->flags).text("sysName", TRVUtil::getHostName());
    }
    // The trap's own identifier and two more places come first, so the identifiers of the
    // variables start at index 3, in the order of the trap's list.
    std::vector<std::string> oids = {oid("0", trap->number), "", ""};
    for (auto const& variable : trap->variables) {
        instance.addProperty(variable.name, variable.value);
        oids.push_back(variable.oid);
    }
    // Pads but never cuts: with an oidCount of 8, two variables make 3 + 2 = 5 entries and "-1" is
    // added three times, while six variables make 9 entries that all stay.
    oids.resize(std::max<size_t>(oids.size(), _class.oidCount), "-1");
    writer.texts("IndicationOIDs", oids);
}

}  // namespace TRV
