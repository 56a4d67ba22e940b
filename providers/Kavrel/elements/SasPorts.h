/*
 * Declares the classes for the two ends of a SAS connection. The controller's side stores the
 * port's name and derives its key from that, while the disk's side leaves disk, path and index to
 * DiskPathElement. At either end one class stands for the port and another for the SCSI endpoint
 * on it, and they differ in class name, keys and properties.
 */
#pragma once

#include <utility>

#include "elements/Element.h"

namespace TRV {

/// Something at the controller's end of a SAS port.
class InitiatorElement : public ControllerElement {
  public:
    /// "1I", "2E"
    std::string const& getPort() const { return _port; }

  protected:
    // The port is taken by value and moved into the member, so a temporary is not copied.
    InitiatorElement(Logger const& logger, char const* className, int controllerNumber,
                     KavrelController* controller, std::string port)
        : ControllerElement(logger, className, controllerNumber, controller), _port(std::move(port)) {}

    // Put together at each call from the controller's last data, unlike the port's name, which is
    // stored.
    std::string portKey() const;

  private:
    // Const because the keys are built from it: with another name this would be another instance.
    std::string const _port;
};

/// A SAS port of the controller.
class TRV_KQISASPort : public InitiatorElement {
  public:
    TRV_KQISASPort(Logger const& logger, int controllerNumber, KavrelController* controller, std::string port)
        : InitiatorElement(logger, "TRV_KQISASPort", controllerNumber, controller, std::move(port)) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// The initiator on that port.
class TRV_KQISASSCSIProtocolEndpoint : public InitiatorElement {
  public:
    TRV_KQISASSCSIProtocolEndpoint(Logger const& logger, int controllerNumber, KavrelController* controller,
                                   std::string port)
        : InitiatorElement(logger, "TRV_KQISASSCSIProtocolEndpoint", controllerNumber, controller,
                           std::move(port)) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// A disk's port on one of its paths.
class TRV_KQTSASPort : public DiskPathElement {
  public:
    // The index is also what the port is called: pathIndex 1 gives the ElementName "1".
    TRV_KQTSASPort(Logger const& logger, int controllerNumber, KavrelPhysicalDisk const& disk,
                   KavrelPhysicalPath const& path, int pathIndex, KavrelController* controller)
        : DiskPathElement(logger, "TRV_KQTSASPort", controllerNumber, disk, path, pathIndex, controller) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// The target on that port.
class TRV_KQTSASSCSIProtocolEndpoint : public DiskPathElement {
  public:
    TRV_KQTSASSCSIProtocolEndpoint(Logger const& logger, int controllerNumber, KavrelPhysicalDisk const& disk,
                                   KavrelPhysicalPath const& path, int pathIndex,
                                   KavrelController* controller)
        : DiskPathElement(logger, "TRV_KQTSASSCSIProtocolEndpoint", controllerNumber, disk, path, pathIndex,
                          controller) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

}  // namespace TRV
