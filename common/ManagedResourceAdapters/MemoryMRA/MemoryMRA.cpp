/*
 * Holds the library's shared state and starts and stops the one memory event service. Loading also
 * copies what the service can do into the flags that adapters read.
 */
#include "ManagedResourceAdapters/MemoryMRA/MemoryMRA.h"

#include <new>
#include <utility>

#include "ManagedResourceInterfaces/ResMem/ResMemory.h"

// Never destroyed: a request may be at work while the process ends.
Logger& gMemoryMRAlog = *new Logger("MemoryMRA");
// Nothing destroys it at exit, when its thread still waits.
ResMemory* gResMemMRI = nullptr;
uint8_t gSystemIsAMP = 0;
uint8_t gVXRDriverIsLoaded = 0;
uint8_t gIs_KX410t_KX420t = 0;
uint8_t gUseProcessorNumbers = 0;

uint8_t memoryMRA_LoadMRI() {
    constexpr uint8_t notCreated = 255;
    // Ends the earlier service first, so two never exist together and a failed creation leaves the
    // pointer null.
    memoryMRA_UnloadMRI();
    try {
        gResMemMRI = new ResMemory(gMemoryMRAlog);
    } catch (std::bad_alloc const&) {
        return notCreated;
    }
    gSystemIsAMP = gResMemMRI->serviceAvailable;
    gVXRDriverIsLoaded = gResMemMRI->vxrAvailable;
    return 0;
}

void memoryMRA_UnloadMRI() {
    // The pointer is cleared before the destructor runs; with no service this does nothing.
    delete std::exchange(gResMemMRI, nullptr);
}

bool gIsMemoryUpdated() {
    return gResMemMRI && gResMemMRI->MemoryEventOccured();
}

uint8_t gMem_UseProcessorNumbers() {
    return gUseProcessorNumbers;
}

std::string GetAMPModeStringFromTOS(unsigned short mode) {
    constexpr char const* texts[] = {"Unknown", "Advanced ECC", "RAID", "Mirrored", "Online Spare"};
    // Mode 3 gives "Mirrored"; 5 and above fall back to "Unknown".
    return texts[mode < std::size(texts) ? mode : 0];
}
