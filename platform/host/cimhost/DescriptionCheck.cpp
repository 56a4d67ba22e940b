#include "DescriptionCheck.h"

#include <algorithm>
#include <nlohmann/json.hpp>
#include <set>
#include <stdexcept>

#include "Logger/Logger.h"
#include "Machine/Description.h"
#include "Machine/Places.h"

namespace {

using nlohmann::json;
using Pointer = json::json_pointer;
namespace fs = std::filesystem;

/// All first keys that are read. Within them, at any depth, examples of what the sample doesn't tell: the
/// faults that it lacks, and the keys that have two types.
constexpr char EXAMPLES[] = R"({
  "hostName": "", "machine": "", "diskFull": true, "devices": {}, "owners": {},
  "blade": {}, "computerSystem": {}, "fanGroups": [], "fans": [], "leds": [], "pciSlots": [],
  "systemFirmware": [], "temperatureSensors": [],
  "arrays": [{ "drives": { "0": { "carrierAuthentication": 0 } }, "carrierAuthentication": true },
             { "drives": [0], "state": 0, "failed": true, "failedBatteries": 0, "fanFailed": true,
               "fanDegraded": true, "powerSupplyFailed": true, "temperatureWarning": true,
               "temperatureCritical": true }],
  "bmc": { "error": 0, "records": [{ "reading": {} }, { "reading": 0 }] },
  "cim": { "CIM_EthernetPort": 0, "VMware_HypervisorSoftwareIdentity": 0, "VMware_KernelIPProtocolEndpoint": 0,
           "VMware_UserAuthorizationService": 0 },
  "ethernet": { "failing": [""] },
  "fcAdapters": [{ "status": 0, "missing": true }],
  "logAdapter": { "absent": true, "clearFails": true, "repairEntryFails": true, "repairLogFails": true },
  "managementProcessor": { "unreachable": true, "failing": [0], "selfTestErrors": 0, "firmwareVersion": 0,
                           "address": [0], "busDevices": [{ "address": 0 }] },
  "memory": { "dimms": [[]], "spd": [], "failed": true, "redundant": true },
  "pci": [{ "domain": 0, "secondaryBus": 0 }],
  "pciAdapters": { "absent": true, "failsAfter": 0 },
  "sasAdapters": [{ "firmware": [0] },
                  { "firmware": "", "status": 0, "failed": true, "degraded": true, "rebuilding": true,
                    "endOfLife": true }]
})";

std::vector<std::string> keysOf(Pointer place) {
    std::vector<std::string> keys;
    for (; !place.empty(); place.pop_back()) {
        keys.insert(keys.begin(), place.back());
    }
    return keys;
}

bool isIndex(std::string const& key) {
    return key == "-" || (!key.empty() && key.find_first_not_of("0123456789") == std::string::npos);
}

/// What places have in common that hold the same type: the first key, the last name, and how deep in lists.
std::string kindOf(Pointer const& place) {
    auto const keys = keysOf(place);
    std::string last;
    for (size_t i = 1; i < keys.size(); ++i) {
        if (isIndex(keys[i])) {
            last += "/*";
        } else {
            last = "/" + keys[i];
        }
    }
    return keys.front() + last;
}

std::string typeOf(json const& value) {
    return value.is_string()    ? "a text"
           : value.is_number()  ? "a number"
           : value.is_boolean() ? "true or false"
           : value.is_array()   ? "a list"
                                : "an object";
}

/// Visits the value and all within it, but for nulls: they stand for what isn't there.
template <typename Visit>
void walk(Pointer const& place, json const& value, Visit const& visit) {
    // The keys of "answers" are commands, some of them named as values are.
    if (value.is_null() || place.to_string().find("/answers/") != std::string::npos) {
        return;
    }
    if (!place.empty()) {
        visit(place, value);
    }
    if (value.is_structured()) {
        for (auto const& item : value.items()) {
            walk(place / item.key(), item.value(), visit);
        }
    }
}

class Check {
  public:
    explicit Check(fs::path const& sample) {
        walk(Pointer(), _examples,
             [&](Pointer const& place, json const& value) { _types[kindOf(place)].insert(typeOf(value)); });
        try {
            learn(sim::readDescription(sample));
        } catch (std::exception const& error) {
            // Another machine runs without the sample.
            _logger.info("%s", error.what());
        }
    }

    void run(fs::path const& folder) {
        std::multimap<json, std::pair<fs::path, json>> changes;
        for (auto const& [file, content] : sim::readDescriptionFiles(folder)) {
            _file = file;
            for (auto const& [key, value] : content.items()) {
                if (key == "changes") {
                    checkForm(value);
                    for (json const& change : value) {
                        changes.emplace(change["after"], std::pair(file, change["set"]));
                    }
                } else if (_examples.contains(key)) {
                    checkValue(Pointer() / key, value);
                } else {
                    warn("nothing reads \"" + key + "\"");
                }
            }
        }
        json description = sim::readDescription(folder);
        for (auto const& [after, change] : changes) {
            _file = change.first;
            tryChange(change.second, description);
        }
    }

  private:
    /// The commonest type of each kind counts, since the slip may be in the sample itself.
    void learn(json const& sample) {
        std::map<std::string, std::map<std::string, size_t>> counts;
        auto const count = [&](Pointer const& place, json const& value) {
            ++counts[kindOf(place)][typeOf(value)];
        };
        walk(Pointer(), sample, count);
        for (json const& change : sample.value("changes", json::array())) {
            for (auto const& item : change.at("set").items()) {
                walk(Pointer(item.key()), item.value(), count);
            }
        }
        for (auto const& [kind, types] : counts) {
            if (!_examples.contains(kind)) {
                _types[kind].insert(
                    std::ranges::max_element(types, {}, [](auto const& each) { return each.second; })->first);
            }
        }
    }

    void checkForm(json const& changes) const {
        if (!changes.is_array()) {
            fail("\"changes\" must be a list");
        }
        for (size_t i = 0; i < changes.size(); ++i) {
            json const& change = changes[i];
            std::string const name = "/changes/" + std::to_string(i);
            if (!change.contains("after") || !change["after"].is_number() || change["after"] < 0) {
                fail(name + " needs \"after\", a number of ticks");
            }
            if (!change.contains("set") || !change["set"].is_object()) {
                fail(name + " needs \"set\", an object of pointers and values");
            }
        }
    }

    void checkValue(Pointer const& start, json const& whole) {
        if (whole.is_null() && (start.to_string() == "/diskFull" || keysOf(start).front() == "owners")) {
            fail(start.to_string() + " can't be null");
        }
        walk(start, whole, [&](Pointer const& place, json const& value) {
            auto const keys = keysOf(place);
            auto const expected = keys.front() == "owners" && keys.size() > 1 ? std::set{typeOf(0)}
                                  : keys.front() == "devices" && keys.size() == 2
                                      ? std::set{typeOf(json::object())}
                                      : _types[kindOf(place)];
            if (!expected.empty() && !expected.contains(typeOf(value))) {
                std::string const text =
                    place.to_string() + " should be " + *expected.begin() + ", not " + typeOf(value);
                // The POSIX functions read these, and can't pass an exception on.
                constexpr char const* VITAL[] = {"hostName", "machine", "diskFull", "devices", "owners"};
                std::ranges::count(VITAL, keys.front()) > 0 ? fail(text) : warn(text);
            }
            if (keys.front() == "devices" && keys.size() > 1 && !sim::isClaimed(keys[1])) {
                fail("\"devices\": " + keys[1] + " is in none of the simulated host's places");
            }
            if (kindOf(place) == "devices/driver" && !(value.is_string() && sim::isDriver(value))) {
                fail("\"devices\": " + keys[1] + " has the unknown \"driver\" " + value.dump());
            }
        });
    }

    void tryChange(json const& values, json& description) {
        std::vector<std::string> pointers;
        for (auto const& item : values.items()) {
            pointers.push_back(item.key());
        }
        // One change may add both "/fans/9" and "/fans/10".
        std::ranges::stable_sort(pointers, {}, &std::string::size);
        for (std::string const& pointer : pointers) {
            if (!pointer.starts_with('/')) {
                fail("the change of \"" + pointer + "\": a pointer begins with \"/\"");
            }
            try {
                Pointer const place(pointer);
                checkWay(place, description);
                checkValue(place, values[pointer]);
                description[place] = values[pointer];
            } catch (json::exception const& error) {
                fail("the change of " + pointer + ": " + error.what());
            }
        }
    }

    void checkWay(Pointer const& place, json const& description) {
        std::string const change = "the change of " + place.to_string() + ": ";
        auto const keys = keysOf(place);
        if (!_examples.contains(keys.front())) {
            fail(change + "nothing reads \"" + keys.front() + "\"");
        }
        Pointer outer = Pointer() / keys.front();
        for (size_t i = 1; i < keys.size(); outer /= keys[i++]) {
            json const value = description.contains(outer) ? description[outer] : json();
            if (!value.is_structured() && !value.is_null()) {
                fail(change + outer.to_string() + " is " + typeOf(value));
            }
            if (value.is_array() ||
                (value.is_null() && _types[kindOf(outer)] == std::set{typeOf(json::array())})) {
                if (!isIndex(keys[i]) || std::strtoull(keys[i].c_str(), nullptr, 10) > value.size()) {
                    fail(change + outer.to_string() + " is a list of " + std::to_string(value.size()) +
                         ", counted from 0");
                }
            }
        }
    }

    void warn(std::string const& text) const { _logger.warn("%s: %s", _file.c_str(), text.c_str()); }
    [[noreturn]] void fail(std::string const& text) const {
        throw std::runtime_error(_file.string() + ": " + text);
    }

    Logger const _logger{"cimhost"};
    json const _examples = json::parse(EXAMPLES);
    /// The types that are right, by kind of place; none where nothing is known.
    std::map<std::string, std::set<std::string>> _types;
    fs::path _file;
};

}  // namespace

void checkDescription(fs::path const& folder, fs::path const& sample) {
    Check(sample).run(folder);
}
