#pragma once

#include "elements/Element.h"

namespace TRV {

/// The controller with the kind of its buses and its operational status.
class TRV_KQPortController : public ControllerElement {
  public:
    TRV_KQPortController(Logger const& logger, int controllerNumber, KavrelController* controller)
        : ControllerElement(logger, "TRV_KQPortController", controllerNumber, controller) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// The controller's port towards the host.
class TRV_KQDAPort : public ControllerElement {
  public:
    TRV_KQDAPort(Logger const& logger, int controllerNumber, KavrelController* controller)
        : ControllerElement(logger, "TRV_KQDAPort", controllerNumber, controller) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// The target that the host reaches over PCI.
class TRV_KQSCSIProtocolEndpoint : public ControllerElement {
  public:
    TRV_KQSCSIProtocolEndpoint(Logger const& logger, int controllerNumber, KavrelController* controller)
        : ControllerElement(logger, "TRV_KQSCSIProtocolEndpoint", controllerNumber, controller) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// What shows the volumes to the host.
class TRV_KQSCSIProtocolController : public ControllerElement {
  public:
    TRV_KQSCSIProtocolController(Logger const& logger, int controllerNumber, KavrelController* controller)
        : ControllerElement(logger, "TRV_KQSCSIProtocolController", controllerNumber, controller) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

}  // namespace TRV
