#pragma once

#include <utility>

#include "elements/Element.h"

namespace TRV {

/// Bytes of all the disks, whatever they are used for.
uint64_t totalSpace(KavrelPhysicalDisks const& disks);
/// Those that no volume has taken.
uint64_t remainingSpace(KavrelPhysicalDisks const& disks);

/// A pool or its capabilities. Whatever its array, it speaks of all disks of the controller.
class PoolElement : public ControllerElement {
  public:
    /// Empty for the primordial pool.
    std::string const& getArrayID() const { return _arrayID; }

  protected:
    PoolElement(Logger const& logger, char const* className, int controllerNumber, std::string arrayID,
                KavrelController* controller)
        : ControllerElement(logger, className, controllerNumber, controller), _arrayID(std::move(arrayID)) {}

    /// TotalManagedSpace and RemainingManagedSpace.
    void space(PropertyWriter& property) const;

  private:
    void keys(KeyWriter& key) override;

    std::string const _arrayID;
};

/// All disk space of a controller.
class TRV_KQPrimordialPool : public PoolElement {
  public:
    TRV_KQPrimordialPool(Logger const& logger, int controllerNumber, KavrelController* controller)
        : PoolElement(logger, "TRV_KQPrimordialPool", controllerNumber, "", controller) {}

  private:
    void properties(PropertyWriter& property) override;
};

/// The pool that volumes are made from.
class TRV_KQStoragePool : public PoolElement {
  public:
    TRV_KQStoragePool(Logger const& logger, int controllerNumber, std::string arrayID,
                      KavrelController* controller)
        : PoolElement(logger, "TRV_KQStoragePool", controllerNumber, std::move(arrayID), controller) {}

  private:
    void properties(PropertyWriter& property) override;
};

/// The redundancy that the controller's data disks allow.
class TRV_KQStorageCapabilities : public PoolElement {
  public:
    TRV_KQStorageCapabilities(Logger const& logger, int controllerNumber, std::string arrayID,
                              KavrelController* controller)
        : PoolElement(logger, "TRV_KQStorageCapabilities", controllerNumber, std::move(arrayID), controller) {
    }

  private:
    void properties(PropertyWriter& property) override;
};

}  // namespace TRV
