/*
 * Turns the facts gathered about a hardware event log into CIM properties. The log's instance
 * works from a finished LogSummary, whose worst severity statusOf() maps to a status and its
 * sentence. An entry asks its data object when its keys or properties are written, and a value
 * that the object can't give is left out. The entries refer to the log by the same LOG_ID and
 * LOG_NAME that the log itself publishes, so the two can't drift apart.
 */
#include "LogClasses.h"

#include "ProviderFramework/util/CimValues.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

namespace {

constexpr char LOG_ID[] = "QZT:TRV_ZMLRecordLog:1";
constexpr char LOG_NAME[] = "ZML record log";

struct LogStatus {
    operationalStatus status;
    char const* description;
};

// Severity 4 is the boundary: 5 gives an error, 4 a degraded log, and 3 or less, also the 0 of an
// empty log, gives OK.
LogStatus statusOf(int32_t worstSeverity) {
    constexpr int32_t SEVERITY_DEGRADED = 4;
    if (worstSeverity > SEVERITY_DEGRADED) {
        return {OPSTATUS_ERROR, "ZML log has at least one critical event"};
    }
    if (worstSeverity == SEVERITY_DEGRADED) {
        return {OPSTATUS_DEGRADED, "ZML log has at least one degraded event"};
    }
    return {OPSTATUS_OK, "ZML log has no critical or degraded events"};
}

}  // namespace

void TRV_ZMLRecordLog::keys(KeyWriter& key) {
    key.text("InstanceID", LOG_ID);
}

void TRV_ZMLRecordLog::properties(PropertyWriter& property) {
    constexpr uint16_t NORMAL = 2;
    constexpr uint16_t WRAPS_WHEN_FULL = 2;
    auto const [status, description] = statusOf(_summary.worstSeverity);

    property.keys()
        .text("Caption", LOG_NAME)
        .text("Description", "Zavrinth")
        .text({"ElementName", "Name"}, LOG_NAME)
        .uint64("MaxNumberOfRecords", 0)
        .uint16("LogState", NORMAL)
        .uint16("OverwritePolicy", WRAPS_WHEN_FULL)
        .uint16("RequestedState", REQUESTED_NO_CHANGE)
        .uint16("EnabledState", STATE_ENABLED)
        .operationalStatus({static_cast<uint16_t>(status)}, {description})
        .uint16("HealthState", TRVUtil::opstatusToHealthState(status))
        .dateTime("TimeOfLastChange", _summary.lastChange)
        .uint64("CurrentNumberOfRecords", _summary.records);
}

void TRV_ZMLLogEntry::keys(KeyWriter& key) {
    // A record without an id gets no key at all, rather than one that ends at the colon.
    if (auto const id = ask(*_data, &ZMLMRADataObject::getRecordID)) {
        key.text("InstanceID", "QZT:TRV_ZMLLogEntry:" + *id);
    }
}

void TRV_ZMLLogEntry::properties(PropertyWriter& property) {
    using Data = ZMLMRADataObject;
    auto const id = ask(*_data, &Data::getRecordID);

    property.keys()
        .text("RecordID", id)
        .dateTime("CreationTimestamp", ask(*_data, &Data::getCreationTime))
        .dateTime("UpdateTimestamp", ask(*_data, &Data::getUpdateTime));
    // The property takes a vector of bytes, so the data is copied element by element; a zero among
    // them doesn't end it.
    if (auto const raw = ask(*_data, &Data::getRawData)) {
        property.uint8s("RawData", std::vector<uint8_t>(raw->begin(), raw->end()));
    }
    property.uint16("Severity", ask(*_data, &Data::getSeverity))
        .uint32("OccurrenceCount", ask(*_data, &Data::getOccurrenceCount))
        .text("Description", ask(*_data, &Data::getDescription))
        .text("LogInstanceID", LOG_ID)
        .text("LogName", LOG_NAME)
        .text({"ElementName", "Caption"}, "ZML record log entry " + id.value_or(""))
        .uint16("RecordDataType", 3)
        .uint16("MajorClass", 18)
        .uint16("MinorClass", 2)
        .uint16("OSType", _server.osType)
        .text("SystemSerialNumber", _server.serialNumber)
        .text("SystemProductID", _server.productId)
        .text("SystemModel", _server.productName)
        .text("SystemName", _server.hostName)
        .uint16("VendorID", 3)
        .uint16("ServerHardwareArchitecture", 10)
        .uint16("LoggerType", 2);
}

}  // namespace TRV
