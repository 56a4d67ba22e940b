#include "ComputerSystemMRA/ComputerSystemMRA.h"

#include "Machine/Machine.h"

static constexpr char DESCRIPTION[] = "/computerSystem";

int ComputerSystemMRADataObject::getHostOSCaption(std::string& out) const {
    if (!_hostOSCaption) {
        return _system.get("osCaption", out);
    }
    out = *_hostOSCaption;
    return 0;
}

int ComputerSystemMRADataObject::getLastBootUpTime(long& out) const {
    if (!_lastBootUpTime) {
        return _system.get("lastBootUpTime", out);
    }
    out = *_lastBootUpTime;
    return 0;
}

ComputerSystemMRA::~ComputerSystemMRA() = default;
int ComputerSystemMRA::unused1() {
    return 1;
}
int ComputerSystemMRA::unused2() {
    return 1;
}

class SimulatedComputerSystem final : public ComputerSystemMRA {
  public:
    int getFirstData(bool, ComputerSystemMRADataObject* data) override {
        data->_system = sim::Record(DESCRIPTION);
        data->_solution = data->_system;
        return data->_system.empty() ? 1 : 0;
    }
    int refreshSolutionData(ComputerSystemMRADataObject* data) override {
        data->_solution = sim::Record(DESCRIPTION);
        return data->_solution.empty() ? 1 : 0;
    }
};

class SimulatedComputerSystemLeds final : public ComputerSystemLedMRA {
  public:
    int getFirstData(bool, ComputerSystemMRALedDataObject* data) override { return _leds.first(data->_led); }
    int getNextData(bool, ComputerSystemMRALedDataObject* data) override { return _leds.next(data->_led); }

  private:
    sim::RecordList _leds{"/leds"};
};

ComputerSystemMRA* computerSystemMRAFactory(Logger&) {
    return sim::Machine::current() ? new SimulatedComputerSystem : nullptr;
}

ComputerSystemLedMRA* computerSystemLedMRAFactory(Logger&) {
    return sim::Machine::current() ? new SimulatedComputerSystemLeds : nullptr;
}
