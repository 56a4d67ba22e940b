/*
 * Declares the elements that show one adapter as firmware, product, package and slot. They share a
 * base that works out the adapter's names once, at construction, and differ in the class name they
 * pass up and in their two overrides.
 */
#pragma once

#include "elements/Element.h"

namespace TRV {

/// Something of the adapter as a piece of hardware. It keeps the names that the adapter had at the start.
class SasCardElement : public SasHbaElement {
  protected:
    using SasHbaElement::SasHbaElement;

    // The base class has bound _hba before these initializers run, so they may read the record.
    // Both strings are owned copies, and a later change of the record doesn't reach them.
    std::string const _modelName = getSasHbaModelName(_hba);
    std::string const _name = makeSasHbaName(_hba);
};

class TRV_SASFirmware : public SasCardElement {
  public:
    TRV_SASFirmware(Logger const& logger, SasHbaRecord const& hba)
        : SasCardElement(logger, "TRV_SASFirmware", hba) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

class TRV_SASProduct : public SasCardElement {
  public:
    TRV_SASProduct(Logger const& logger, SasHbaRecord const& hba)
        : SasCardElement(logger, "TRV_SASProduct", hba) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

class TRV_SASPhysicalPackage : public SasCardElement {
  public:
    TRV_SASPhysicalPackage(Logger const& logger, SasHbaRecord const& hba)
        : SasCardElement(logger, "TRV_SASPhysicalPackage", hba) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

// Built from the slot number alone, apart from the display name.
class TRV_SASArraySystemLocation : public SasCardElement {
  public:
    TRV_SASArraySystemLocation(Logger const& logger, SasHbaRecord const& hba)
        : SasCardElement(logger, "TRV_SASArraySystemLocation", hba) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

}  // namespace TRV
