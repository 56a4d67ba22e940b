#pragma once

#include <string>

#include "elements/Element.h"

namespace TRV {

/// The storage system that a controller forms with its volumes, enclosures and disks, and the health of all.
class TRV_KQArraySystem : public ControllerElement {
  public:
    TRV_KQArraySystem(Logger const& logger, int controllerNumber, KavrelController* controller);

    /// OK, degraded, error or unknown, as of the last pass.
    operationalStatus getArrayStatus() const { return _health.status; }
    std::string getArrayStatusDescription() const { return _health.description; }
    void manageDynamic(bool indicationsEnabled);

    using ControllerElement::invokeMethod;
    /// "Identify" makes all its disks blink.
    uint32_t invokeMethod(CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in) override;

  private:
    struct ArrayHealth {
        operationalStatus status = OPSTATUS_OK;
        char const* description = "Array is operating properly";
    };
    static ArrayHealth rollUp(KavrelRecords const& records);

    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    ArrayHealth _health;
};

}  // namespace TRV
