#pragma once

#include "elements/Element.h"

namespace TRV {

/// An enclosure as a package.
class TRV_KQStorageEnclosure : public EnclosureElement {
  public:
    TRV_KQStorageEnclosure(Logger const& logger, int controllerNumber, KavrelEnclosure const& enclosure,
                           KavrelController* controller)
        : EnclosureElement(logger, "TRV_KQStorageEnclosure", controllerNumber, enclosure, controller) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// Whether the enclosure is inside the server.
class TRV_KQStorageEnclosureLocation : public EnclosureElement {
  public:
    TRV_KQStorageEnclosureLocation(Logger const& logger, int controllerNumber,
                                   KavrelEnclosure const& enclosure, KavrelController* controller)
        : EnclosureElement(logger, "TRV_KQStorageEnclosureLocation", controllerNumber, enclosure,
                           controller) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// Has the enclosure's health: its fans, power supplies and temperature.
class TRV_KQStorageEnclosureProcessor : public EnclosureElement {
  public:
    TRV_KQStorageEnclosureProcessor(Logger const& logger, int controllerNumber,
                                    KavrelEnclosure const& enclosure, KavrelController* controller)
        : EnclosureElement(logger, "TRV_KQStorageEnclosureProcessor", controllerNumber, enclosure,
                           controller) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// The enclosure's backplane, which holds the disks.
class TRV_KQDriveCage : public EnclosureElement {
  public:
    TRV_KQDriveCage(Logger const& logger, int controllerNumber, KavrelEnclosure const& enclosure,
                    KavrelController* controller)
        : EnclosureElement(logger, "TRV_KQDriveCage", controllerNumber, enclosure, controller) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

class TRV_KQDriveCageLocation : public EnclosureElement {
  public:
    TRV_KQDriveCageLocation(Logger const& logger, int controllerNumber, KavrelEnclosure const& enclosure,
                            KavrelController* controller)
        : EnclosureElement(logger, "TRV_KQDriveCageLocation", controllerNumber, enclosure, controller) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

}  // namespace TRV
