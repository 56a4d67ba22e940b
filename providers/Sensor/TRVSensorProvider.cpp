#include "TRVSensorProvider.h"

#include "ProviderFramework/provider/AlertQueue.h"
#include "ProviderFramework/provider/Plugin.h"
#include "SensorAlerts.h"
#include "SensorAssociations.h"

namespace TRV {

Plugin const plugin = {
    .provider = "TRVSensor",
    .autostart = "TRV_AutoStartSensor",
    .interval = 30,
    .stagger = 10,
    .create = create<TRVSensorProvider>,
};

TRVSensorProvider::TRVSensorProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger)
    : PolledProvider(broker, logger, {.unknownMethod = UnknownMethod::Throws}),
      _sender(_logger, SENSOR_ALERTS),
      _sensorMRA(SensorMRAFactory(_logger)) {
    _logger.info("cxtor()");
    _cmpiManagedInstanceFactory();
}

TRVSensorProvider::~TRVSensorProvider() {
    _logger.info("dxtor()");
}

void TRVSensorProvider::_cmpiManagedInstanceFactory() {
    _logger.info("_cmpiManagedInstanceFactory");
    ComputerSystemEnd const system;
    auto const collection = add<TRV_SensorCollection>();
    add<TRV_HostedSensorCollection>(system, collection);

    _logger.info("looking for temperature sensors");
    if (_sensorMRA == nullptr) {
        return;
    }
    int index = 0;
    SensorMRADataObject* data = nullptr;
    for (int result = _sensorMRA->getFirstData(data); result == 0; result = _sensorMRA->getNextData(data)) {
        auto const sensor = add<TRV_NumericSensor>(index++, std::unique_ptr<SensorMRADataObject const>(data));
        add<TRV_SystemSensor>(sensor, system);
        add<TRV_MemberOfSensorCollection>(collection, sensor);
    }
}

uint32_t TRVSensorProvider::refresh(CmpiCpp::CmpiContext const&, Outbox& outbox) {
    _logger.info("::_backgroundWorker");
    AlertQueue const alerts(_sender, outbox, indicationsEnabled());
    if (heartBeatsEnabled()) {
        alerts.add({.event = EVENT_HEARTBEAT});
    }

    std::vector<operationalStatus> statuses;
    _instances.each<TRV_NumericSensor>([&](auto const& sensor) {
        sensor->manageDynamic(alerts);
        statuses.push_back(sensorStatusToOpStatus(sensor->getStatus()));
    });
    auto const collection = _instances.first<TRV_SensorCollection>();
    collection->manageDynamic(statuses);
    outbox.postStatus(collection->getInstance());
    return 0;
}

}  // namespace TRV
