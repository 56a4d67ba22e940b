/*
 * Describes the management suite itself as a piece of installed software. No adapter is asked:
 * apart from the operating system number handed to the constructor, the values are constants of
 * the build.
 */
#include "TRV_TRVSoftwareIdentity.h"

#include "ProviderFramework/util/CimValues.h"

namespace TRV {

// IdentityInfoValue and IdentityInfoType belong together by position: "QZT:orvane-trv" is the
// CIM:SoftwareFamily and "System Management" the QZT:SoftwareCategory. TargetOSTypes is an array
// in the model but gets one number here, that of the system the suite runs on. As nothing is
// optional, no property is left out for want of data.
void TRV_TRVSoftwareIdentity::properties(PropertyWriter& property) {
    property.keys()
        .text({"Name", "ElementName"}, "orvane-trv")
        .text("Caption", "Orvane Perceva Management WBEM Providers")
        .text("Description",
              "Orvane Perceva Management WBEM Providers is based on a set of industry standard technologies "
              "for accessing management information in an enterprise environment.  Provides an operating "
              "system interface through which instrumented components provide information and "
              "notifications.  "
              "\n\n"
              "The Orvane Perceva Management WBEM Providers extend CIM to make Serveon and Stalwart specific "
              "management data and events available to system administrators, enabling administrative tasks "
              "to be automated.")
        .version(SUITE_VERSION, 3)
        .boolean("IsEntity", true)
        .text("Manufacturer", "Orvanetics Company")
        .uint16s("Classifications", {CLASSIFICATION_INSTRUMENTATION})
        .text("Status", "OK")
        .uint16("HealthState", HEALTH_OK)
        .operationalStatus({2}, {"TRV is installed properly"})
        .uint16s("TargetOSTypes", {_osType})
        .texts("IdentityInfoValue", {"QZT:orvane-trv", "System Management"})
        .texts("IdentityInfoType", {"CIM:SoftwareFamily", "QZT:SoftwareCategory"});
}

}  // namespace TRV
