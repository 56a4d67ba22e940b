/*
 * Declares the elements that show one box behind an adapter under five different classes. Each one
 * hands its class name and the records of the adapter and the box to a shared base when it is
 * made. After that it differs from the others only in its two overrides, one for the keys and one
 * for the properties.
 */
#pragma once

#include "elements/Element.h"

namespace TRV {

/// Something of a box.
class SasBoxElement : public SasHbaElement {
  protected:
    SasBoxElement(Logger const& logger, char const* className, SasHbaRecord const& hba,
                  SasBoxRecord const& box)
        : SasHbaElement(logger, className, hba), _box(box) {}

    // numberedId puts the class name in front of the numbers, so box 1 at adapter 0 gives
    // TRV_SASDriveCage-0-1 for the cage. The adapter's index is needed because two adapters can
    // each have a box 1.
    std::string boxKey() const { return numberedId({_hba.hbaIndex, _box.boxNumber}); }

    // Held by reference and not copied, so the record must outlive the element.
    SasBoxRecord const& _box;
};

class TRV_SASDriveCage : public SasBoxElement {
  public:
    TRV_SASDriveCage(Logger const& logger, SasHbaRecord const& hba, SasBoxRecord const& box)
        : SasBoxElement(logger, "TRV_SASDriveCage", hba, box) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

class TRV_SASEnclosureFirmware : public SasBoxElement {
  public:
    TRV_SASEnclosureFirmware(Logger const& logger, SasHbaRecord const& hba, SasBoxRecord const& box)
        : SasBoxElement(logger, "TRV_SASEnclosureFirmware", hba, box) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

class TRV_SASStorageEnclosure : public SasBoxElement {
  public:
    TRV_SASStorageEnclosure(Logger const& logger, SasHbaRecord const& hba, SasBoxRecord const& box)
        : SasBoxElement(logger, "TRV_SASStorageEnclosure", hba, box) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// Tells the box's health.
class TRV_SASStorageEnclosureProcessor : public SasBoxElement {
  public:
    TRV_SASStorageEnclosureProcessor(Logger const& logger, SasHbaRecord const& hba, SasBoxRecord const& box)
        : SasBoxElement(logger, "TRV_SASStorageEnclosureProcessor", hba, box) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

class TRV_SASStorageEnclosureLocation : public SasBoxElement {
  public:
    TRV_SASStorageEnclosureLocation(Logger const& logger, SasHbaRecord const& hba, SasBoxRecord const& box)
        : SasBoxElement(logger, "TRV_SASStorageEnclosureLocation", hba, box) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

}  // namespace TRV
