#include "SensorMRA/SensorMRA.h"

#include "Machine/Machine.h"
#include "Machine/Record.h"

/// The sensors are the description's list "temperatureSensors". Any value may be missing; a sensor has
/// thresholds only where it says so.
///
///   { "label": "1", "location": 10, "locationText": "Ambient", "status": 1, "reading": 22.5,
///     "hasThresholds": true, "critical": 42, "fatal": 46 }
namespace {

class SimulatedSensor final : public SensorMRADataObject {
  public:
    explicit SimulatedSensor(std::string pointer) : _pointer(std::move(pointer)) {}

    int getSensorLocation(int& code, std::string& text) const override {
        sim::Record const sensor(_pointer);
        if (sensor.get("location", code) != 0) {
            return 1;
        }
        sensor.get("locationText", text);
        return 0;
    }
    int getSensorStatus(int& status) const override { return get("status", status); }
    int getCurrentReading(float& value) const override { return get("reading", value); }
    int checkThresholds() const override {
        bool has = false;
        get("hasThresholds", has);
        return has ? 0 : 1;
    }
    int getUpperCriticalThreshold(float& value) const override { return get("critical", value); }
    int getUpperFatalThreshold(float& value) const override { return get("fatal", value); }
    int getSensorLabel(std::string& label) const override { return get("label", label); }

  private:
    template <typename Value>
    int get(char const* key, Value& out) const {
        return sim::Record(_pointer).get(key, out);
    }

    std::string const _pointer;
};

class SimulatedSensors final : public SensorMRA {
  public:
    int getFirstData(SensorMRADataObject*& data) override {
        _next = 0;
        return getNextData(data);
    }
    int getNextData(SensorMRADataObject*& data) override {
        std::string const pointer = "/temperatureSensors/" + std::to_string(_next);
        if (sim::Record(pointer).empty()) {
            return 2;
        }
        data = new SimulatedSensor(pointer);
        ++_next;
        return 0;
    }

  private:
    uint32_t _next = 0;
};

}  // namespace

SensorMRADataObject::~SensorMRADataObject() = default;

int SensorMRADataObject::unused1() const {
    return 1;
}

int SensorMRADataObject::unused2() const {
    return 1;
}

int SensorMRADataObject::unused3() const {
    return 1;
}

SensorMRA::~SensorMRA() = default;

SensorMRA* SensorMRAFactory(Logger&) {
    return sim::Machine::current() ? new SimulatedSensors : nullptr;
}
