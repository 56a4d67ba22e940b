#pragma once

#include <cstdint>
#include <string>

namespace TRV {

/// The values of the CIM property OperationalStatus.
enum operationalStatus : int32_t {
    OPSTATUS_UNKNOWN = 0,
    OPSTATUS_OTHER = 1,
    OPSTATUS_OK = 2,
    OPSTATUS_DEGRADED = 3,
    OPSTATUS_STRESSED = 4,
    OPSTATUS_PREDICTED_FAILURE = 5,
    OPSTATUS_ERROR = 6,
    OPSTATUS_NON_RECOVERABLE_ERROR = 7,
    OPSTATUS_STARTING = 8,
    OPSTATUS_STOPPING = 9,
    OPSTATUS_STOPPED = 10,
    OPSTATUS_IN_SERVICE = 11,
    OPSTATUS_NO_CONTACT = 12,
    OPSTATUS_LOST_COMMUNICATION = 13,
    OPSTATUS_ABORTED = 14,
    OPSTATUS_DORMANT = 15,
    OPSTATUS_SUPPORTING_ENTITY_IN_ERROR = 16,
    OPSTATUS_COMPLETE = 17,
    OPSTATUS_POWER_MODE = 18
};

/// Alert level of an entry in the maker's management log.
enum orvanelogAlertLevel : int32_t {};

std::string opstatusToString(operationalStatus status);
/// Values above 18 give OPSTATUS_UNKNOWN.
operationalStatus opstatusFromUint16(uint16_t value);
/// The worse of a running roll-up, which starts with OPSTATUS_OK, and one member's status.
operationalStatus updateWorst(operationalStatus current, operationalStatus candidate);

}  // namespace TRV
