/*
 * Ties the provider's instances together by giving each association class its two roles and the
 * type at each end. All but the cache association are plain aliases of the Association template.
 * The order of the ends matters: the provider passes them to add in the order given here, so
 * TRV_SystemProcessor takes the processor before the system, while TRV_ProcessorCoreComponent
 * takes the processor before the core. Whoever swaps two ends here must swap them there too.
 */
#pragma once

#include "Chips.h"
#include "Cores.h"
#include "Processors.h"
#include "ProviderFramework/model/Association.h"
#include "TRV_ProcessorCollection.h"

namespace TRV {

using TRV_HostedProcessorCollection = Association<"TRV_HostedProcessorCollection", "Antecedent",
                                                  ComputerSystemEnd, "Dependent", TRV_ProcessorCollection>;
using TRV_MemberOfProcessorCollection = Association<"TRV_MemberOfProcessorCollection", "Collection",
                                                    TRV_ProcessorCollection, "Member", TRV_Processor>;
using TRV_SystemProcessor =
    Association<"TRV_SystemProcessor", "PartComponent", TRV_Processor, "GroupComponent", ComputerSystemEnd>;
using TRV_ProcessorElementCapabilities =
    Association<"TRV_ProcessorElementCapabilities", "ManagedElement", TRV_Processor, "Capabilities",
                TRV_ProcessorCapabilities>;

using TRV_RealizesProcessor =
    Association<"TRV_RealizesProcessor", "Antecedent", TRV_ProcessorChip, "Dependent", TRV_Processor>;
using TRV_ProcessorElementLocation = Association<"TRV_ProcessorElementLocation", "PhysicalLocation",
                                                 TRV_ProcessorLocation, "Element", TRV_ProcessorChip>;
using TRV_SystemPhysicalProcessor = Association<"TRV_SystemPhysicalProcessor", "PartComponent",
                                                TRV_ProcessorChip, "GroupComponent", ChassisEnd>;

using TRV_ProcessorCoreComponent = Association<"TRV_ProcessorCoreComponent", "GroupComponent", TRV_Processor,
                                               "PartComponent", TRV_ProcessorCore>;
using TRV_HWThreadComponent = Association<"TRV_HWThreadComponent", "GroupComponent", TRV_ProcessorCore,
                                          "PartComponent", TRV_HardwareThread>;

// A class and not an alias, because it overrides extras to add the organisation of the cache at
// its Antecedent end.
class TRV_AssociatedProcessorCacheMemory
    : public Association<"TRV_AssociatedProcessorCacheMemory", "Antecedent", TRV_CacheMemory, "Dependent",
                         TRV_Processor, ExtrasFirst> {
  public:
    using Association::Association;

  private:
    void extras(PropertyWriter& property) override {
        // The end may yield nothing, and then these properties are left out.
        if (auto const cache = end<TRV_CacheMemory>()) {
            cache->writeOrganisation(property);
        }
    }
};

}  // namespace TRV
