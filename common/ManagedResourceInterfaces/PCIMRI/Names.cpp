#include <algorithm>
#include <array>
#include <cstring>
#include <span>
#include <string_view>
#include <unordered_map>

#include "MakerIds.h"
#include "ManagedResourceInterfaces/PCIMRI/Internal.h"

namespace {

constexpr char mainIds[] = "/etc/vmware/pci.ids";
constexpr char sasDriverIds[] = "/usr/share/hwdata/driver.pciids.d/mpt2sas.ids";
constexpr char arrayDriverIds[] = "/usr/share/hwdata/driver.pciids.d/kvrd.ids";
constexpr char makersIds[] = "/opt/orvane/orvane-trv/orvane_pci.ids";

/// The main file names the first wrongly, and the second not at all.
constexpr int sasControllerId = 0x0087;
constexpr int arrayControllerId = 0x323B;

/// An id has four digits, and two blanks stand between it and its name.
constexpr size_t idDigits = 4;
constexpr std::string_view gap = "  ";

bool isManagementProcessor(PciNames::Ids const& ids) {
    return ids.subvendor == makerPciVendorId && ids.subdevice == subsystemVigro4;
}

bool isIndented(std::string_view line) {
    return !line.empty() && (line.front() == ' ' || line.front() == '\t');
}

std::string cut(std::string_view name) {
    return std::string(name.substr(0, pciNameSize - 1));
}

void copyName(std::string const& name, char* buffer) {
    buffer[name.copy(buffer, pciNameSize - 1)] = '\0';
}

std::string hex(int id) {
    char text[sizeof "ffffffff"];
    snprintf(text, sizeof text, "%04x", static_cast<unsigned>(id));
    return text;
}

int findIntoBuffers(bool (PciNames::*search)(PciNames::Ids const&, PciNames::Found&),
                    PciNames::Ids const& ids, char* vendorName, char* productName) {
    PciNames names;
    PciNames::Found found;
    bool const named = (names.*search)(ids, found);
    if (found.vendor) {
        copyName(*found.vendor, vendorName);
    }
    if (found.product) {
        copyName(*found.product, productName);
    }
    return named ? 0 : -1;
}

}  // namespace

/// An id file in memory. Its searches answer as if they read line by line from `position`, a line's number,
/// and leave that behind the last line they would have read.
class PciNames::IdFile {
  public:
    explicit IdFile(FILE* file) {
        std::array<char, 16384> buffer;
        while (size_t const count = fread(buffer.data(), 1, buffer.size(), file)) {
            _text.append(buffer.data(), count);
        }
        for (std::string_view rest = _text; !rest.empty();) {
            std::string_view const line = rest.substr(0, rest.find('\n'));
            rest.remove_prefix(std::min(rest.size(), line.size() + 1));
            _add(line);
        }
    }

    /// Searches from the start of the file.
    bool findVendor(int vendor, size_t& position, std::optional<std::string>& name) const {
        auto const found = _vendors.find(static_cast<unsigned>(vendor));
        if (found == _vendors.end()) {
            position = _lines.size();
            return false;
        }
        std::string_view const line = _lines[found->second];
        name = cut(line.substr(std::min(line.size(), idDigits + gap.size())));
        position = found->second + 1;
        return true;
    }

    /// The subsystem's line under the device's own, else its first in the block. Without one the device's
    /// line: its last when a subsystem is asked for, else its first.
    bool findDevice(Ids const& ids, size_t& position, std::optional<std::string>& name) const {
        auto const blockEnd = std::ranges::lower_bound(_blockEnds, position);
        size_t const end = blockEnd == _blockEnds.end() ? _lines.size() : *blockEnd;
        bool const withSubsystem = ids.subvendor >= 0 && ids.subdevice >= 0;

        std::vector<Match> const wanted = _matches(
            withSubsystem ? hex(ids.subvendor) + ' ' + hex(ids.subdevice) : hex(ids.device), position, end);
        if (!wanted.empty()) {
            // Makers use one subsystem pair for cards with different chips.
            auto const own = std::ranges::find_if(wanted, [&](Match const& match) {
                return withSubsystem && _standsUnder(match.line, ids.device);
            });
            Match const& best = own != wanted.end() ? *own : wanted.front();
            name = cut(best.name);
            position = best.line + 1;
            return true;
        }
        std::vector<Match> const devices = _matches(hex(ids.device), position, end);
        position = end + 1;
        if (!devices.empty()) {
            name = cut(devices.back().name);
        }
        return !devices.empty();
    }

  private:
    /// Four characters in front of two blanks, anywhere in an indented line. Every key ends so.
    struct Mention {
        uint32_t id;
        size_t line;
    };
    struct Match {
        size_t line;
        std::string_view name;
    };

    static uint32_t _idBefore(std::string_view text, size_t end) {
        uint32_t id = 0;
        static_assert(sizeof id == idDigits);
        memcpy(&id, text.data() + end - idDigits, idDigits);
        return id;
    }

    void _add(std::string_view line) {
        size_t const number = _lines.size();
        _lines.push_back(line);
        if (!isIndented(line) && !line.starts_with('#')) {
            _blockEnds.push_back(number);
            unsigned vendor = 0;
            char word = 0;
            if (sscanf(std::string(line).c_str(), "%4x %c", &vendor, &word) == 2) {
                _vendors.emplace(vendor, number);
            }
        }
    }

    /// Whether the nearest device line above this one, in its block, is that device's.
    bool _standsUnder(size_t number, int device) const {
        while (number-- > 0) {
            std::string_view line = _lines[number];
            if (line.starts_with('#')) {
                continue;
            }
            if (!isIndented(line)) {
                break;
            }
            line.remove_prefix(std::min(line.size(), line.find_first_not_of(" \t")));
            if (line.find(gap) == idDigits) {
                return line.starts_with(hex(device));
            }
        }
        return false;
    }

    /// Those of the block that ends here, in the order of their ids and lines. Few blocks are ever asked for.
    std::vector<Mention> const& _mentionsUpTo(size_t end) const {
        auto const [entry, isNew] = _mentions.try_emplace(end);
        std::vector<Mention>& mentions = entry->second;
        if (!isNew) {
            return mentions;
        }
        auto const next = std::ranges::lower_bound(_blockEnds, end);
        for (size_t number = next == _blockEnds.begin() ? 0 : *std::prev(next); number < end; number++) {
            std::string_view const line = isIndented(_lines[number]) ? _lines[number] : "";
            for (size_t at = line.find(gap, idDigits); at != line.npos; at = line.find(gap, at + 1)) {
                mentions.push_back({_idBefore(line, at), number});
            }
        }
        std::ranges::stable_sort(mentions, {}, &Mention::id);
        return mentions;
    }

    /// The indented lines from `begin` to the end of their block that hold the ids in front of a name.
    std::vector<Match> _matches(std::string const& ids, size_t begin, size_t end) const {
        std::string const key = ids + std::string(gap);
        std::vector<Match> matches;
        std::vector<Mention> const& mentions = _mentionsUpTo(end);
        auto const id = _idBefore(ids, ids.size());
        auto const first = std::ranges::lower_bound(mentions, id, {}, &Mention::id);
        auto const last = std::ranges::upper_bound(mentions, id, {}, &Mention::id);
        for (Mention const& mention : std::span(first, last)) {
            if (mention.line < begin) {
                continue;
            }
            std::string_view const line = _lines[mention.line];
            if (size_t const at = line.find(key); at != line.npos) {
                matches.push_back({mention.line, line.substr(at + key.size())});
            }
        }
        return matches;
    }

    std::string _text;
    std::vector<std::string_view> _lines;
    /// The lines that are neither indented nor comments.
    std::vector<size_t> _blockEnds;
    std::unordered_map<unsigned, size_t> _vendors;
    mutable std::map<size_t, std::vector<Mention>> _mentions;
};

PciNames::PciNames() = default;
PciNames::~PciNames() = default;

PciNames::IdFile const* PciNames::_file(std::string const& path) {
    auto const [entry, isNew] = _files.try_emplace(path);
    if (isNew) {
        if (OwnedFile const file = openForReading(path.c_str())) {
            entry->second = std::make_unique<IdFile>(file.get());
        }
    }
    return entry->second.get();
}

int PciNames::name(Ids const& ids, std::string& vendorName, std::string& productName) {
    Found found;
    bool const named = find(ids, found);
    vendorName = found.vendor.value_or("Unknown");
    productName = named ? found.product.value_or("") : "Unknown";
    return named ? 0 : -1;
}

bool PciNames::find(Ids const& ids, Found& found) {
    IdFile const* const file = _file(mainIds);
    if (!file) {
        return false;
    }
    size_t position = 0;
    if (!file->findVendor(ids.vendor, position, found.vendor) ||
        !file->findDevice(ids, position, found.product)) {
        return findMissing(ids, found);
    }
    return isManagementProcessor(ids) || ids.device == sasControllerId ? findCorrect(ids, found) : true;
}

bool PciNames::findMissing(Ids const& ids, Found& found) {
    return _findSpecial(arrayControllerId, arrayDriverIds, ids, found);
}

bool PciNames::findCorrect(Ids const& ids, Found& found) {
    return _findSpecial(sasControllerId, sasDriverIds, ids, found);
}

bool PciNames::_findSpecial(int device, char const* driverFile, Ids const& ids, Found& found) {
    bool named = false;
    if (IdFile const* const file = ids.device == device ? _file(driverFile) : nullptr) {
        size_t position = 0;
        file->findVendor(ids.vendor, position, found.vendor);
        named = file->findDevice(ids, position, found.product);
    }
    return isManagementProcessor(ids) ? findInMakersFile(ids, found) : named;
}

bool PciNames::findInMakersFile(Ids const& ids, Found& found) {
    IdFile const* const file = _file(makersIds);
    if (!file) {
        return false;
    }
    size_t position = 0;
    file->findVendor(ids.vendor, position, found.vendor);
    file->findDevice({ids.vendor, ids.device, PCIMRI::noSubsystem, PCIMRI::noSubsystem}, position,
                     found.product);
    std::optional<std::string> subsystem;
    bool const named = file->findDevice(ids, position, subsystem);
    found.product = cut(found.product.value_or("") + " (" + subsystem.value_or("") + ')');
    return named;
}

int PCIMRI::_getPCIDeviceName(int vendor, int device, int subvendor, int subdevice, std::string& vendorName,
                              std::string& productName) {
    return PciNames().name({vendor, device, subvendor, subdevice}, vendorName, productName);
}

int PCIMRI::_getPCIDeviceName(int vendor, int device, std::string& vendorName, std::string& productName) {
    return _getPCIDeviceName(vendor, device, noSubsystem, noSubsystem, vendorName, productName);
}

int pci_get_device_name(int vendor, int device, int subvendor, int subdevice, char* vendorName,
                        char* productName) {
    return findIntoBuffers(&PciNames::find, {vendor, device, subvendor, subdevice}, vendorName, productName);
}

int pci_find_missing_product_name(int vendor, int device, int subvendor, int subdevice, char* vendorName,
                                  char* productName) {
    return findIntoBuffers(&PciNames::findMissing, {vendor, device, subvendor, subdevice}, vendorName,
                           productName);
}

int pci_find_correct_product_name(int vendor, int device, int subvendor, int subdevice, char* vendorName,
                                  char* productName) {
    return findIntoBuffers(&PciNames::findCorrect, {vendor, device, subvendor, subdevice}, vendorName,
                           productName);
}

int pci_find_Vigro4_product_name(int vendor, int device, int subvendor, int subdevice, char* vendorName,
                                 char* productName) {
    return findIntoBuffers(&PciNames::findInMakersFile, {vendor, device, subvendor, subdevice}, vendorName,
                           productName);
}

int pci_add_vigro4(char const* text, char const* replacement, char* out) {
    constexpr std::string_view older = "Vigro3";
    std::string name = text;
    size_t const at = name.find(older);
    if (at == name.npos || name.find("Vigro4") != name.npos) {
        return -1;
    }
    copyName(name.replace(at, older.size(), replacement), out);
    return 0;
}
