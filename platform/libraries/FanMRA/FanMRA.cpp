#include "FanMRA/FanMRA.h"

#include <nlohmann/json.hpp>

#include "Brivo/DescribedLocation.h"
#include "Machine/Machine.h"

namespace {

template <typename DataObject>
class Simulated final : public FanAdapter<DataObject> {
  public:
    int getFirstData(bool refresh, DataObject* data) override {
        _given = 0;
        return getNextData(refresh, data);
    }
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

std::string FanMRAListItem::pointer() const {
    return _list + ('/' + std::to_string(_index - 1));
}

void FanMRAListItem::logData() {
    _logger.info("%s", pointer().c_str());
}

int FanMRADataObject::getPhysLoc(physloc_t& out) const {
    auto const machine = sim::Machine::current();
    return machine ? brivo::getLocation(brivo::describedLocation(machine->get(pointer())), out) : 1;
}

FanMRA* fanMRAFactory(Logger&) {
    return sim::Machine::current() ? new Simulated<FanMRADataObject> : nullptr;
}

FanRedundancyMRA* fanRedundancyMRAFactory(Logger&) {
    return sim::Machine::current() ? new Simulated<FanMRARedundancyDataObject> : nullptr;
}
