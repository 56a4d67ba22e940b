#include "Physloc/TRVPhysloc.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "Brivo/DescribedLocation.h"
#include "Brivo/LocationText.h"
#include "Machine/Machine.h"

namespace TRV {
namespace {

int fill(brivo::LocationText const& location, std::vector<std::string>* texts, std::vector<uint16_t>* codes) {
    if (!texts || !codes) {
        return 1;
    }
    texts->clear();
    codes->clear();
    auto const add = [&](std::string text, brivo::LocationPart part) {
        texts->push_back(std::move(text));
        codes->push_back(static_cast<uint16_t>(part));
    };
    for (auto const& number : location.numbers) {
        add(std::to_string(number.value), number.part);
    }
    // Callers replace the first entry, so there is always one.
    if (texts->empty()) {
        add(location.text, brivo::LocationPart::Other);
    }
    return 0;
}

}  // namespace

int TRVPhysloc::init(int const&) {
    return 0;
}

int TRVPhysloc::close(int const&) {
    return 0;
}

physloc_t TRVPhysloc::getPhyslocFromPCITuple(pcidev_t const& address) {
    auto const machine = sim::Machine::current();
    if (!machine) {
        return BMC_physloc_NULL;
    }
    for (auto const& entry : machine->get("/pci")) {
        if (entry.value("domain", 0U) != address.segment || entry.value("bus", 0U) != address.bus ||
            entry.value("device", 0U) != address.device || entry.value("function", 0U) != address.function) {
            continue;
        }
        return brivo::describedLocation(entry);
    }
    return BMC_physloc_NULL;
}

std::string TRVPhysloc::physlocToHWLocation(physloc_t const& location) {
    return brivo::describe(location).text;
}

std::string TRVPhysloc::physlocToUniqueID(std::string const& prefix, physloc_t const& location,
                                          int const& index) {
    char position[24];
    BMC_physloc_to_str(&location, position);
    std::string id = prefix + ':';
    std::copy_if(position, position + std::char_traits<char>::length(position), std::back_inserter(id),
                 [](char c) { return c != ' ' && c != ','; });
    return id + '-' + std::to_string(index);
}

int TRVPhysloc::createLocationInfoVectors(physloc_t const& location, std::vector<std::string>* texts,
                                          std::vector<uint16_t>* codes) {
    return fill(brivo::describe(location), texts, codes);
}

int TRVPhysloc::createLocationInfoVectors(std::string const& location, std::vector<std::string>* texts,
                                          std::vector<uint16_t>* codes) {
    return fill({location, {}, true}, texts, codes);
}

}  // namespace TRV
