#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Brivo/physloc.h"

/// The PCI address of a function.
struct pcidev_t {
    uint32_t segment;
    uint32_t bus;
    uint32_t device;
    uint32_t function;
};

namespace TRV {

/// Turns physical locations into texts and identifiers.
class TRVPhysloc {
  public:
    static int init(int const& id);
    static int close(int const& id);

    static physloc_t getPhyslocFromPCITuple(pcidev_t const&);
    static std::string physlocToHWLocation(physloc_t const&);
    /// The prefix, ":", and a word that differs for a different location or index.
    static std::string physlocToUniqueID(std::string const& prefix, physloc_t const&, int const& index);
    /// Fills two lists of equal length, texts and their codes; 0 on success.
    static int createLocationInfoVectors(physloc_t const&, std::vector<std::string>*, std::vector<uint16_t>*);
    static int createLocationInfoVectors(std::string const& location, std::vector<std::string>*,
                                         std::vector<uint16_t>*);
};

}  // namespace TRV
