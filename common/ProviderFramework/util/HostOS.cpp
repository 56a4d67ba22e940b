/*
 * Maps the operating system type that the computer system data reports to its CIM number; a type
 * without a case here gives 0.
 */
#include "ProviderFramework/util/HostOS.h"

#include "ComputerSystemMRA/ComputerSystemMRA.h"

namespace TRV {

uint16_t getCimOSType(ComputerSystemMRADataObject const& data) {
    operatingSystemEnum type{};
    data.getOSType(type);
    switch (type) {
        case OPERATING_SYSTEM_VM_HOST:
            return 39;
        case OPERATING_SYSTEM_LINUX:
            return 36;
        default:
            return 0;
    }
}

}  // namespace TRV
