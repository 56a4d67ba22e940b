#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "CmpiCpp/CmpiBroker.h"
#include "CmpiCpp/CmpiInstance.h"
#include "CmpiCpp/CmpiObjectPath.h"
#include "Logger/Logger.h"

namespace TRV {

/// One value that an alert shows under a name of its own.
struct AlertVariable {
    char const* name;
    uint16_t type;  // 1 text, 3 uint8, 4 uint16, 5 uint32, 9 real32
    std::string value;
};

/// Adds the three parallel arrays of names, types and values.
void addVariables(CmpiCpp::CmpiInstance& instance, std::vector<AlertVariable> const& variables);

/// What every indication carries. A builder lives on the stack of the sender, who delivers its instance.
class CIMIndication {
  public:
    CIMIndication(Logger const& logger, std::string const& className, std::string const& nameSpace,
                  int perceivedSeverity);
    virtual ~CIMIndication();
    CIMIndication(CIMIndication const&) = delete;
    CIMIndication& operator=(CIMIndication const&) = delete;

    /// The indication's number, unique in the process.
    uint32_t getId() const { return _id; }

    virtual CmpiCpp::CmpiObjectPath getPath();
    /// Adds this level's own properties.
    virtual void addProperties(CmpiCpp::CmpiInstance& instance);
    virtual CmpiCpp::CmpiInstance getInstance() = 0;

  protected:
    std::string const _className;
    std::string const _nameSpace;
    int32_t const _perceivedSeverity;
    uint32_t const _id;
    Logger _logger;
};

/// Adds what the standard's alerts carry.
class CIMAlertIndication : public CIMIndication {
  public:
    CIMAlertIndication(Logger const& logger, std::string const& className, std::string const& nameSpace,
                       int perceivedSeverity);
    ~CIMAlertIndication() override;

    void setDescription(std::string const& text) { _description = text; }
    void setEventID(std::string const& text) { _eventID = text; }
    void setAlertType(int type) { _alertType = type; }
    void setProviderName(std::string const& name) { _providerName = name; }
    void setRecommendedActions(std::string const& text) { _recommendedAction = text; }
    void setSystemCreationClassName(std::string const& name) { _systemCreationClassName = name; }
    void setAlertingManagedElement(std::string const& path) { _alertingManagedElement = path; }
    void setAlertingElementFormat(int format) { _alertingElementFormat = format; }

    void addProperties(CmpiCpp::CmpiInstance& instance) override;
    CmpiCpp::CmpiInstance getInstance() override;

  private:
    std::string _description = "unknown";
    std::string _eventID = "0";
    int32_t _alertType = 1;
    std::string _providerName = "unknown";
    std::string _recommendedAction = "none";
    std::string _systemCreationClassName = "unknown";
    std::string _alertingManagedElement;
    int32_t _alertingElementFormat = 0;
};

/// The suite's alert: adds the hardware concerned, the server it sits in and the server's addresses.
class OrvaneAlertIndication : public CIMAlertIndication {
  public:
    OrvaneAlertIndication(Logger const& logger, std::string const& className, std::string const& nameSpace,
                          int perceivedSeverity);
    ~OrvaneAlertIndication() override;

    void setSummary(std::string const& text) { _summary = text; }
    void setEventCategory(int category) { _eventCategory = category; }
    void setEventSubCategory(int category) { _eventSubCategory = category; }
    void setProbableCause(int cause) { _probableCause = cause; }
    void setProbableCauseDescription(std::string const& text) { _probableCauseDescription = text; }
    /// No property carries this text.
    void setOtherEventCategory(std::string const&) {}

    // An empty text is not sent.
    void setHWLogicalLocation(std::string const& text) { _hwLogicalLocation = text; }
    void setHWPhysicalLocation(std::string const& text) { _hwPhysicalLocation = text; }
    void setHWFirmwareVersion(std::string const& text) { _hwFirmwareVersion = text; }
    void setHWManufacturer(std::string const& text) { _hwManufacturer = text; }
    void setHWSerialNumber(std::string const& text) { _hwSerialNumber = text; }
    void setDeviceModel(std::string const& text) { _deviceModel = text; }
    void setDeviceControllerLogicalLocation(std::string const& text) {
        _deviceControllerLogicalLocation = text;
    }

    void setTemperatureVariables(float upperCritical, float upperFatal);

    /// Asks the object manager for the server's addresses; a failure leaves the alert without them.
    void setNetworkIPAddress(CmpiCpp::CmpiContext const& context);

    void addProperties(CmpiCpp::CmpiInstance& instance) override;
    CmpiCpp::CmpiInstance getInstance() override;

  private:
    void addServer(CmpiCpp::CmpiInstance& instance);
    void addBladePosition(CmpiCpp::CmpiInstance& instance);

    std::string _summary = "unknown";
    int32_t _eventCategory = 0;
    int32_t _eventSubCategory = 0;
    int32_t _probableCause = 0;
    std::string _probableCauseDescription = "unknown";
    std::vector<AlertVariable> _temperatureVariables;
    std::vector<std::string> _networkAddresses;
    std::string _hwLogicalLocation;
    std::string _hwFirmwareVersion;
    std::string _hwManufacturer;
    std::string _hwSerialNumber;
    std::string _deviceModel;
    std::string _hwPhysicalLocation;
    std::string _deviceControllerLogicalLocation;
    uint16_t _impactedDomain = 4;
};

/// The address of an instance of Orvane_IPProtocolEndpoint; none when it is neither an IPv4 nor an IPv6 one.
std::optional<std::string> getEndpointAddress(CmpiCpp::CmpiInstance const& endpoint);

}  // namespace TRV
