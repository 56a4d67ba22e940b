#pragma once

#include <memory>
#include <string>
#include <utility>

#include "ProviderFramework/model/ManagedInstance.h"
#include "ProviderFramework/provider/AlertQueue.h"
#include "SensorMRA/SensorMRA.h"
#include "SensorStatus.h"

namespace TRV {

/// A temperature sensor, with the status and the reading that its last poll found.
class TRV_NumericSensor : public ManagedInstance {
  public:
    /// `index` counts from 0.
    TRV_NumericSensor(Logger const& logger, int index, std::unique_ptr<SensorMRADataObject const> data)
        : ManagedInstance(logger, "TRV_NumericSensor"), _index(index), _data(std::move(data)) {}

    /// Polls the sensor and reports a change of its status.
    void manageDynamic(AlertQueue const& alerts);
    int getStatus() const { return _status; }

  private:
    struct Location {
        int code = 0;
        std::string text;
    };

    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
    void reportChange(int status, AlertQueue const& alerts);
    std::string label() const;
    Location location() const;

    int const _index;
    std::unique_ptr<SensorMRADataObject const> const _data;
    int _status = SENSOR_NO_STATUS;
    float _reading = 0;
};

}  // namespace TRV
