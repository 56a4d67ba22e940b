#pragma once

#include "elements/Element.h"

namespace TRV {

/// An adapter as a system of its own, named by its serial number.
class SasSystem : public SasHbaElement {
  protected:
    using SasHbaElement::SasHbaElement;

    void describe(PropertyWriter& property, std::string const& name, operationalStatus status,
                  std::vector<uint16_t> const& dedicated, std::string const& serialNumber) const;

  private:
    void keys(KeyWriter& key) override;
};

/// The adapter with all behind it.
class TRV_SASArraySystem : public SasSystem {
  public:
    TRV_SASArraySystem(Logger const& logger, SasHbaRecord const& hba)
        : SasSystem(logger, "TRV_SASArraySystem", hba) {}

  private:
    void properties(PropertyWriter& property) override;

    std::string const _name = makeSasHbaName(_hba);
    std::string const _serialNumber = _hba.serialNumber;
};

/// The adapter alone.
class TRV_SASArrayController : public SasSystem {
  public:
    TRV_SASArrayController(Logger const& logger, SasHbaRecord const& hba)
        : SasSystem(logger, "TRV_SASArrayController", hba) {}

  private:
    void properties(PropertyWriter& property) override;
};

}  // namespace TRV
