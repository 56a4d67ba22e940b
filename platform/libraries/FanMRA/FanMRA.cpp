/*
 * Presents the machine's fans and fan redundancy groups as two numbered lists. A data object holds
 * no readings, only its list and its number, from which each getter builds a path and reads the
 * present value. One adapter template serves both lists: it counts what it has handed out and
 * gives the caller's object the next number if such an entry exists.
 */
#include "FanMRA/FanMRA.h"

#include <nlohmann/json.hpp>

#include "Brivo/DescribedLocation.h"
#include "Machine/Machine.h"
#include "Machine/Record.h"

namespace {

template <typename DataObject>
class Simulated final : public FanAdapter<DataObject> {
  public:
    int getFirstData(bool refresh, DataObject* data) override {
        _given = 0;
        return getNextData(refresh, data);
    }
    // Tries the number on a copy, so at the end the caller's object still stands for the last
    // entry. With two entries the calls give 1 and 2; the third finds no 3, returns 2 and leaves
    // `_given` at 2, so a later call tries 3 again.
    int getNextData(bool, DataObject* data) override {
        DataObject next = *data;
        next._index = _given + 1;
        if (!next.exists()) {
            return 2;
        }
        *data = next;
        ++_given;
        return 0;
    }

  private:
    int32_t _given = 0;
};

}  // namespace

// Numbers start at 1 but list positions at 0: fan 1 is "/fans/0". The parentheses make a string
// first, as `_list + '/'` would only move the pointer.
std::string FanMRAListItem::pointer() const {
    return _list + ('/' + std::to_string(_index - 1));
}

bool FanMRAListItem::exists() const {
    return !sim::Record(pointer()).empty();
}

void FanMRAListItem::logData() {
    _logger.info("%s", pointer().c_str());
}

// Needs the entry's JSON itself to work out a location, hence the machine and its own null check.
int FanMRADataObject::getPhysLoc(physloc_t& out) const {
    auto const machine = sim::Machine::current();
    return machine ? brivo::getLocation(brivo::describedLocation(machine->get(pointer())), out) : 1;
}

int FanMRADataObject::getFanStatus(fanStatusEnum& out) const {
    return sim::Record(pointer()).get("status", out);
}

int FanMRADataObject::getFanType(fanTypeEnum& out) const {
    return sim::Record(pointer()).get("type", out);
}

int FanMRADataObject::getFanName(std::string& out) const {
    return sim::Record(pointer()).get("name", out);
}

int FanMRADataObject::getFanSpeed(int& out) const {
    return sim::Record(pointer()).get("speed", out);
}

int FanMRADataObject::getFanPercentSpeed(float& out) const {
    return sim::Record(pointer()).get("percentSpeed", out);
}

int FanMRADataObject::fanSupportsVariableSpeed(bool& out) const {
    return sim::Record(pointer()).get("variableSpeed", out);
}

int FanMRADataObject::fanHotPluggable(bool& out) const {
    return sim::Record(pointer()).get("hotPluggable", out);
}

int FanMRADataObject::getFanRedundancyGroupId(int& out) const {
    return sim::Record(pointer()).get("group", out);
}

int FanMRARedundancyDataObject::getFanRedundancyState(fanRedundancyStateEnum& out) const {
    return sim::Record(pointer()).get("state", out);
}

// The group's number is read from the entry and needn't match its place in the list.
int FanMRARedundancyDataObject::getFanRedundancyGroupId(int& out) const {
    return sim::Record(pointer()).get("group", out);
}

int FanMRARedundancyDataObject::getFanMaxSupportedForRedundancy(int& out) const {
    return sim::Record(pointer()).get("maxSupported", out);
}

int FanMRARedundancyDataObject::getFanMinRequiredForRedundancyToRun(int& out) const {
    return sim::Record(pointer()).get("minRequired", out);
}

FanMRA* fanMRAFactory(Logger&) {
    return sim::Machine::current() ? new Simulated<FanMRADataObject> : nullptr;
}

FanRedundancyMRA* fanRedundancyMRAFactory(Logger&) {
    return sim::Machine::current() ? new Simulated<FanMRARedundancyDataObject> : nullptr;
}
