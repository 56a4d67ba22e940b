#pragma once

#include <cstdint>
#include <cstdio>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "ManagedResourceInterfaces/PCIMRI/PCIMRI.h"
#include "OwnedFile.h"

// What the library's own files share.
#pragma GCC visibility push(hidden)

enum PciClass : uint8_t { massStorageClass = 1, networkClass = 2, bridgeClass = 6 };

constexpr int deviceOf(int devfn) {
    return (devfn >> 3) & 0x1F;
}
constexpr int functionOf(int devfn) {
    return devfn & 0x7;
}

inline OwnedFile openForReading(char const* path) {
    return OwnedFile(fopen(path, "re"));
}

/// Whole walks, in the folders' order.
std::vector<int> allBuses();
std::vector<int> allFunctions(int bus);

int pci_read_config_byte(int bus, int device, int function, int offset, uint8_t* byte);

#pragma GCC visibility pop

/// Names functions from the id files. It reads each file once, when it is first needed.
class PciNames {
  public:
    struct Ids {
        int vendor;
        int device;
        int subvendor;
        int subdevice;
    };
    /// What the searches have filled so far; a later one overwrites an earlier one.
    struct Found {
        std::optional<std::string> vendor;
        std::optional<std::string> product;
    };

    PciNames();
    ~PciNames();

    /// 0 or -1, and both names, "Unknown" where there is none.
    int name(Ids const& ids, std::string& vendorName, std::string& productName);

    // Whether the product name counts.
    bool find(Ids const& ids, Found& found);
    bool findMissing(Ids const& ids, Found& found);
    bool findCorrect(Ids const& ids, Found& found);
    bool findInMakersFile(Ids const& ids, Found& found);

  private:
    class IdFile;

    /// Null when it can't be opened.
    IdFile const* _file(std::string const& path);
    bool _findSpecial(int device, char const* driverFile, Ids const& ids, Found& found);

    std::map<std::string, std::unique_ptr<IdFile>> _files;
};
