/*
 * Named numbers for CIM properties, grouped by the property they belong to. A number has a meaning
 * only within its group: 2 is STATE_ENABLED, but also REMOVAL_NOT_APPLICABLE and SOFTWARE_CURRENT.
 * They are uint16_t because CmpiData takes the CIM type from the C++ type, so a plain int would
 * not give a uint16 property.
 */
#pragma once

#include <cstdint>

// Values of the CIM properties that several plug-ins publish. OperationalStatus has a file of its own.
namespace TRV {

// HealthState
inline constexpr uint16_t HEALTH_UNKNOWN = 0;
// From here on a higher number is a worse state, in steps of 5. HEALTH_UNKNOWN is 0 and would pass
// for better than OK in a plain comparison.
inline constexpr uint16_t HEALTH_OK = 5;
inline constexpr uint16_t HEALTH_DEGRADED = 10;
inline constexpr uint16_t HEALTH_MINOR_FAILURE = 15;
inline constexpr uint16_t HEALTH_MAJOR_FAILURE = 20;
inline constexpr uint16_t HEALTH_CRITICAL_FAILURE = 25;

// EnabledState and EnabledDefault
inline constexpr uint16_t STATE_ENABLED = 2;
// "Not applicable" has no common number: it is 5 here, 12 for RequestedState, and 2 for
// RemovalConditions and ExtentStatus.
inline constexpr uint16_t STATE_NOT_APPLICABLE = 5;

// RequestedState
inline constexpr uint16_t REQUESTED_UNKNOWN = 0;
// The same number as STATE_NOT_APPLICABLE, so mixing up the two groups compiles and goes
// unnoticed.
inline constexpr uint16_t REQUESTED_NO_CHANGE = 5;
inline constexpr uint16_t REQUESTED_NOT_APPLICABLE = 12;

// Dedicated
inline constexpr uint16_t NOT_DEDICATED = 0;
inline constexpr uint16_t DEDICATED_OTHER = 2;
inline constexpr uint16_t DEDICATED_STORAGE = 3;
inline constexpr uint16_t DEDICATED_MANAGEMENT = 14;
inline constexpr uint16_t DEDICATED_BLOCK_SERVER = 15;

// PackageType
inline constexpr uint16_t PACKAGE_UNKNOWN = 0;
inline constexpr uint16_t PACKAGE_OTHER = 1;
inline constexpr uint16_t PACKAGE_CHASSIS = 3;
inline constexpr uint16_t PACKAGE_POWER_SUPPLY = 6;
inline constexpr uint16_t PACKAGE_FAN = 7;
inline constexpr uint16_t PACKAGE_MODULE_OR_CARD = 9;

// RemovalConditions
inline constexpr uint16_t REMOVAL_UNKNOWN = 0;
inline constexpr uint16_t REMOVAL_NOT_APPLICABLE = 2;
inline constexpr uint16_t REMOVABLE_WHEN_OFF = 3;
// Covers the powered-off case as well, so a part has either this value or REMOVABLE_WHEN_OFF.
inline constexpr uint16_t REMOVABLE_WHEN_ON_OR_OFF = 4;

// ElementLocationTagDesc
inline constexpr uint16_t LOCATION_OF_ENCLOSURE = 19;
inline constexpr uint16_t LOCATION_BAY = 20;
inline constexpr uint16_t LOCATION_OF_CONTROLLER = 23;

// Classifications
inline constexpr uint16_t CLASSIFICATION_DRIVER = 2;
inline constexpr uint16_t CLASSIFICATION_INSTRUMENTATION = 5;
inline constexpr uint16_t CLASSIFICATION_FIRMWARE = 10;
inline constexpr uint16_t CLASSIFICATION_BIOS = 11;

// ElementSoftwareStatus
inline constexpr uint16_t SOFTWARE_CURRENT = 2;
inline constexpr uint16_t SOFTWARE_FALLBACK = 4;
inline constexpr uint16_t SOFTWARE_INSTALLED = 6;

// UsageRestriction
inline constexpr uint16_t USAGE_FRONT_END_ONLY = 2;
inline constexpr uint16_t USAGE_NOT_RESTRICTED = 4;

// ExtentStatus
inline constexpr uint16_t EXTENT_NOT_APPLICABLE = 2;
inline constexpr uint16_t EXTENT_REBUILD = 11;

// DeviceAccess, ElementType, LoadBalanceAlgorithm and TypeOfSet of the storage plug-ins
inline constexpr uint16_t ACCESS_READ_WRITE = 2;
inline constexpr uint16_t ELEMENT_TYPE_STORAGE_POOL = 5;
inline constexpr uint16_t NO_LOAD_BALANCING = 2;
inline constexpr uint16_t TYPE_OF_SET_LIMITED_SPARING = 5;

// An array of characters: comparing it with a char pointer by == compares addresses, so one side
// has to be a std::string or string_view.
inline constexpr char NOT_AVAILABLE[] = "N/A";

}  // namespace TRV
