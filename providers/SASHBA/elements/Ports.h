/*
 * Declares four views of one adapter as a device of the host. The base class supplies the opening
 * properties and a key made from the serial number, and the derived classes add what is special to
 * their role. The class name is what tells the four apart, since they share the serial number.
 */
#pragma once

#include "elements/Element.h"

namespace TRV {

/// The adapter in one of the roles that it has for the host.
class SasHostDevice : public SasHbaElement {
  protected:
    using SasHbaElement::SasHbaElement;

    // An enum in place of a bool, so that a call to describe() tells whether OperationalStatus is
    // written.
    enum class Status { Hidden, Shown };
    /// All up to the keys.
    PropertyWriter& describe(PropertyWriter& property, Status status) const;

  private:
    void keys(KeyWriter& key) override;
};

class TRV_SASPortController : public SasHostDevice {
  public:
    TRV_SASPortController(Logger const& logger, SasHbaRecord const& hba)
        : SasHostDevice(logger, "TRV_SASPortController", hba) {}

  private:
    void properties(PropertyWriter& property) override;
};

class TRV_SASDAPort : public SasHostDevice {
  public:
    TRV_SASDAPort(Logger const& logger, SasHbaRecord const& hba)
        : SasHostDevice(logger, "TRV_SASDAPort", hba) {}

  private:
    void properties(PropertyWriter& property) override;
};

class TRV_SASSCSIProtocolEndpoint : public SasHostDevice {
  public:
    TRV_SASSCSIProtocolEndpoint(Logger const& logger, SasHbaRecord const& hba)
        : SasHostDevice(logger, "TRV_SASSCSIProtocolEndpoint", hba) {}

  private:
    // Replaces the key of the base class. An override works although keys() is private there, but
    // it cannot call the base version.
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

class TRV_SASSCSIProtocolController : public SasHostDevice {
  public:
    TRV_SASSCSIProtocolController(Logger const& logger, SasHbaRecord const& hba)
        : SasHostDevice(logger, "TRV_SASSCSIProtocolController", hba) {}

  private:
    void properties(PropertyWriter& property) override;
};

}  // namespace TRV
