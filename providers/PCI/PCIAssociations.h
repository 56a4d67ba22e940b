#pragma once

#include "PCIDevices.h"
#include "PCISlots.h"
#include "ProviderFramework/model/Association.h"

namespace TRV {

using TRV_PCICardInSlot =
    Association<"TRV_PCICardInSlot", "Antecedent", TRV_PCISlot, "Dependent", TRV_PCICard, CxtorFirst>;
using TRV_PCISlotElementLocation = Association<"TRV_PCISlotElementLocation", "PhysicalLocation",
                                               TRV_PCISlotLocation, "Element", TRV_PCISlot>;
using TRV_RealizesPCIDevice =
    Association<"TRV_RealizesPCIDevice", "Dependent", TRV_PCIDevice, "Antecedent", TRV_PCICard>;
using TRV_SystemPCIDevice = Association<"TRV_SystemPCIDevice", "GroupComponent", ComputerSystemEnd,
                                        "PartComponent", TRV_PCIDevice, CxtorFirst>;
using TRV_SystemPCISlot =
    Association<"TRV_SystemPCISlot", "GroupComponent", ChassisEnd, "PartComponent", TRV_PCISlot, CxtorFirst>;

}  // namespace TRV
