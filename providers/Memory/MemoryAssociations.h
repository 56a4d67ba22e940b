#pragma once

#include "Boards.h"
#include "Collections.h"
#include "Modules.h"
#include "ProviderFramework/model/Association.h"
#include "TRV_Memory.h"

namespace TRV {

using TRV_SystemMemory =
    Association<"TRV_SystemMemory", "GroupComponent", ComputerSystemEnd, "PartComponent", TRV_Memory>;
using TRV_HostedMemoryCollection = Association<"TRV_HostedMemoryCollection", "Antecedent", ComputerSystemEnd,
                                               "Dependent", TRV_MemoryCollection>;
using TRV_MemberOfMemoryCollection =
    Association<"TRV_MemberOfMemoryCollection", "Collection", TRV_MemoryCollection, "Member", MonitoredPart>;
using TRV_HostedMemoryRedundancySet = Association<"TRV_HostedMemoryRedundancySet", "OwningElement",
                                                  ComputerSystemEnd, "OwnedElement", TRV_MemoryRedundancySet>;
using TRV_MemberOfMemoryRedundancySet = Association<"TRV_MemberOfMemoryRedundancySet", "Collection",
                                                    TRV_MemoryRedundancySet, "Member", TRV_MemoryBoard>;

using TRV_MemoryBoardInSlot =
    Association<"TRV_MemoryBoardInSlot", "Antecedent", TRV_MemoryBoardSlot, "Dependent", TRV_MemoryBoard>;
using TRV_MemoryBoardSlotElementLocation =
    Association<"TRV_MemoryBoardSlotElementLocation", "PhysicalLocation", TRV_MemoryBoardSlotLocation,
                "Element", TRV_MemoryBoardSlot>;
using TRV_SystemMemoryBoard =
    Association<"TRV_SystemMemoryBoard", "GroupComponent", ChassisEnd, "PartComponent", TRV_MemoryBoard>;
using TRV_SystemMemoryBoardSlot = Association<"TRV_SystemMemoryBoardSlot", "GroupComponent", ChassisEnd,
                                              "PartComponent", TRV_MemoryBoardSlot>;

using TRV_MemoryModuleInSlot =
    Association<"TRV_MemoryModuleInSlot", "Antecedent", TRV_MemoryModuleSlot, "Dependent", TRV_MemoryModule>;
using TRV_MemoryModuleSlotElementLocation =
    Association<"TRV_MemoryModuleSlotElementLocation", "PhysicalLocation", TRV_MemoryModuleSlotLocation,
                "Element", TRV_MemoryModuleSlot>;
using TRV_MemoryModuleSlotOnBoard = Association<"TRV_MemoryModuleSlotOnBoard", "GroupComponent",
                                                TRV_MemoryBoard, "PartComponent", TRV_MemoryModuleSlot>;
using TRV_RealizesMemoryModule =
    Association<"TRV_RealizesMemoryModule", "Dependent", TRV_Memory, "Antecedent", TRV_MemoryModule>;
using TRV_SystemMemoryModule =
    Association<"TRV_SystemMemoryModule", "GroupComponent", ChassisEnd, "PartComponent", TRV_MemoryModule>;
/// Has no instances: a socket is in the chassis through its board.
using TRV_SystemMemoryModuleSlot = Association<"TRV_SystemMemoryModuleSlot", "GroupComponent", ChassisEnd,
                                               "PartComponent", TRV_MemoryModuleSlot>;

}  // namespace TRV
