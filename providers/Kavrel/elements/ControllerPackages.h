#pragma once

#include "elements/Element.h"

namespace TRV {

/// The two packages of a controller say the same, in different orders.
class ControllerPackage : public ControllerElement {
  protected:
    using ControllerElement::ControllerElement;

  private:
    void keys(KeyWriter& key) override;
};

/// The array system's package: it holds the card and the enclosures.
class TRV_KQPhysicalPackage : public ControllerPackage {
  public:
    TRV_KQPhysicalPackage(Logger const& logger, int controllerNumber, KavrelController* controller)
        : ControllerPackage(logger, "TRV_KQPhysicalPackage", controllerNumber, controller) {}

  private:
    void properties(PropertyWriter& property) override;
};

/// The controller's card.
class TRV_KQArrayControllerPhysicalPackage : public ControllerPackage {
  public:
    TRV_KQArrayControllerPhysicalPackage(Logger const& logger, int controllerNumber,
                                         KavrelController* controller)
        : ControllerPackage(logger, "TRV_KQArrayControllerPhysicalPackage", controllerNumber, controller) {}

  private:
    void properties(PropertyWriter& property) override;
};

class TRV_KQProduct : public ControllerElement {
  public:
    TRV_KQProduct(Logger const& logger, int controllerNumber, KavrelController* controller)
        : ControllerElement(logger, "TRV_KQProduct", controllerNumber, controller) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

class TRV_KQArraySystemLocation : public ControllerElement {
  public:
    TRV_KQArraySystemLocation(Logger const& logger, int controllerNumber, KavrelController* controller)
        : ControllerElement(logger, "TRV_KQArraySystemLocation", controllerNumber, controller) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

class TRV_KQArrayControllerLocation : public ControllerElement {
  public:
    TRV_KQArrayControllerLocation(Logger const& logger, int controllerNumber, KavrelController* controller)
        : ControllerElement(logger, "TRV_KQArrayControllerLocation", controllerNumber, controller) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

}  // namespace TRV
