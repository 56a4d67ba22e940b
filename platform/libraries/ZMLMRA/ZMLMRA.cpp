#include "ZMLMRA/ZMLMRA.h"

#include <memory>
#include <nlohmann/json.hpp>
#include <vector>

#include "Machine/Machine.h"
#include "Machine/Record.h"

/// The records are those of the BMC's log in the description. Any value may be missing.
///
///   "bmc": { "log": [ { "id": 1, "created": 1300089600, "updated": 1300089600, "count": 1, "severity": 2,
///                       "data": [0, 1], "description": "…" } ] }
///
/// What is true in "logAdapter" goes wrong: "absent", "clearFails", "repairLogFails", "repairEntryFails".
namespace {

constexpr char LOG[] = "/bmc/log";

/// The machine, unless it is described with this fault.
std::shared_ptr<sim::Machine> machineWithout(char const* fault) {
    bool faulty = false;
    sim::Record("/logAdapter").get(fault, faulty);
    return faulty ? nullptr : sim::Machine::current();
}

int repair(sim::Machine& machine, int index) {
    constexpr int32_t DEGRADED = 4;
    constexpr int32_t REPAIRED = 2;
    std::string const pointer = LOG + ('/' + std::to_string(index));
    sim::Record const record = index >= 0 ? sim::Record(pointer) : sim::Record();
    int32_t severity = 0;
    if (record.get("severity", severity) == 0 && severity >= DEGRADED) {
        machine.set(pointer + "/severity", REPAIRED);
        machine.set(pointer + "/updated", time(nullptr));
    }
    return record.empty() ? 1 : 0;
}

class SimulatedRecord final : public ZMLMRADataObject {
  public:
    explicit SimulatedRecord(sim::Record record) : _record(std::move(record)) {}

    int getRawData(std::string& out) const override {
        std::vector<uint8_t> bytes;
        if (_record.get("data", bytes) != 0) {
            return 1;
        }
        out.assign(bytes.begin(), bytes.end());
        return 0;
    }
    int getCreationTime(time_t& out) const override { return _record.get("created", out); }
    int getUpdateTime(time_t& out) const override { return _record.get("updated", out); }
    int getOccurrenceCount(uint32_t& out) const override { return _record.get("count", out); }
    int getSeverity(int32_t& out) const override { return _record.get("severity", out); }
    int getRecordID(std::string& out) const override {
        uint32_t id = 0;
        if (_record.get("id", id) != 0) {
            return 1;
        }
        out = std::to_string(id);
        return 0;
    }
    int getDescription(std::string& out) const override { return _record.get("description", out); }

  private:
    sim::Record const _record;
};

class SimulatedLog final : public ZMLMRA {
  public:
    int getFirstData(ZMLMRADataObject*& data) override {
        _records.clear();
        _next = 0;
        sim::RecordList list(LOG);
        for (sim::Record record; list.next(record) == 0;) {
            _records.push_back(record);
        }
        return getNextData(data);
    }
    int getNextData(ZMLMRADataObject*& data) override {
        if (_next == _records.size()) {
            return 2;
        }
        data = new SimulatedRecord(_records[_next++]);
        return 0;
    }

  private:
    std::vector<sim::Record> _records;
    size_t _next = 0;
};

}  // namespace

ZMLMRADataObject::~ZMLMRADataObject() = default;

ZMLMRA::~ZMLMRA() = default;

int ZMLMRALog::performClearLog() {
    auto const machine = machineWithout("clearFails");
    if (!machine) {
        return 1;
    }
    // A machine without a BMC doesn't get one by this.
    if (!machine->get(LOG).is_null()) {
        machine->set(LOG, nlohmann::json::array());
    }
    return 0;
}

int ZMLMRALog::performRepairLog(ZMLMRA* adapter) {
    auto const machine = machineWithout("repairLogFails");
    if (!machine || adapter == nullptr) {
        return 1;
    }
    int index = 0;
    ZMLMRADataObject* data = nullptr;
    for (int result = adapter->getFirstData(data); result == 0; result = adapter->getNextData(data)) {
        delete data;
        if (repair(*machine, index++) != 0) {
            return 1;
        }
    }
    return 0;
}

int ZMLMRALog::performRepairEntry(int index) {
    auto const machine = machineWithout("repairEntryFails");
    return machine ? repair(*machine, index) : 1;
}

ZMLMRA* ZMLMRAFactory(Logger&) {
    return machineWithout("absent") ? new SimulatedLog : nullptr;
}
