#pragma once

#include <memory>

#include "AccessPoints.h"
#include "ManagedResourceAdapters/EthernetMRA/EthernetMRA.h"
#include "ManagedResourceInterfaces/EVFilters/TRVEVFilters.h"
#include "ProviderFramework/provider/IncludeFlags.h"
#include "ProviderFramework/provider/IndicationSwitch.h"
#include "ProviderFramework/provider/ManagedProvider.h"
#include "ProviderFramework/util/LocationService.h"
#include "TRV_EthernetIndication.h"

namespace TRV {

class TRV_EthernetPortController;

/// Publishes the network adapters and their ports, and tells when a link is lost and restored. It builds
/// nothing before the first request, whose context it needs to ask the host. Its lock also serialises the
/// Ethernet library, which has none.
class TRVEthernetPortProvider : public PolledProvider, public IndicationSwitch {
  public:
    TRVEthernetPortProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);
    ~TRVEthernetPortProvider() override;

    void invokeMethod(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                      CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                      CmpiCpp::CmpiMethodResult& result) override;

  private:
    /// The last running numbers that a build has given.
    struct Numbers {
        int controller = 0;
        int port = 0;
        uint16_t lanEndpoint = 0;
        uint16_t ipEndpoint = 0;
    };

    void prepare(CmpiCpp::CmpiContext const& context) override;
    void prepareGet(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path) override;
    void modify(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                CmpiCpp::CmpiInstance const& instance, char const** properties) override;
    uint32_t refresh(CmpiCpp::CmpiContext const& context, Outbox& outbox) override;
    void _processIndications(Outbox& outbox, bool enabled);
    /// Whether there are instances after it.
    bool startUp(CmpiCpp::CmpiContext const& context);

    void _cmpiManagedInstanceFactory();
    void addAdapter(Numbers& numbers, EthernetAdapterDataObject const& adapter);
    void addPort(Numbers& numbers, std::shared_ptr<TRV_EthernetPortController> const& controller,
                 EthernetAdapterDataObject const& adapter, EthernetPort const& data);
    void addIPEndpoints(Numbers& numbers, std::shared_ptr<TRV_EthernetLANEndpoint> const& lanEndpoint,
                        IPProtocol protocol, EthernetPort const& data);
    void addCollection();

    TRV_EthernetIndication const _sender;
    TRVEVFilters::Reference const _evFilters;
    LocationService const _locationService;
    std::unique_ptr<EthernetMRA> _ethMRA;
    IncludeFlags _includeFlags;
};

}  // namespace TRV
