#pragma once

#include "ProviderFramework/model/Association.h"
#include "TRV_NumericSensor.h"
#include "TRV_SensorCollection.h"

namespace TRV {

using TRV_SystemSensor =
    Association<"TRV_SystemSensor", "PartComponent", TRV_NumericSensor, "GroupComponent", ComputerSystemEnd>;
using TRV_HostedSensorCollection = Association<"TRV_HostedSensorCollection", "Antecedent", ComputerSystemEnd,
                                               "Dependent", TRV_SensorCollection>;
using TRV_MemberOfSensorCollection = Association<"TRV_MemberOfSensorCollection", "Collection",
                                                 TRV_SensorCollection, "Member", TRV_NumericSensor>;

}  // namespace TRV
