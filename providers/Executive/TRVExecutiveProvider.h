#pragma once

#include "Executive.h"
#include "ProviderFramework/model/CmpiManagedInstanceCollection.h"
#include "ProviderFramework/provider/IndicationSwitch.h"

namespace TRV {

/// Publishes the executive's status. The object manager's first request for one of the start classes, or its
/// enabling of indications, starts the executive.
class TRVExecutiveProvider : public CmpiCpp::CmpiInstanceProvider, public IndicationSwitch {
  public:
    TRVExecutiveProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);
    ~TRVExecutiveProvider() override;

    void enumInstanceNames(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&,
                           CmpiCpp::CmpiObjectPathResult&) override;
    void enumInstances(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&, char const** properties,
                       CmpiCpp::CmpiInstanceResult&) override;
    void getInstance(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&, char const** properties,
                     CmpiCpp::CmpiInstanceResult&) override;

    void enableIndications(CmpiCpp::CmpiContext const&) override;

    CMPIBroker* getBroker() override;
    int unloadOK(CmpiCpp::CmpiContext const&) override;
    void cleanup(CmpiCpp::CmpiContext const&, bool terminating) override;

  private:
    void checkStart(CmpiCpp::CmpiContext const&, CmpiCpp::CmpiObjectPath const&);

    Logger _logger;
    Executive _executive;
    CmpiManagedInstanceCollection _instances;
};

}  // namespace TRV
