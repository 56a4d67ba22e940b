/*
 * Declares the three pools of an adapter and the capabilities that describe them. The pools share
 * their key, the summing of drive space and the writing of properties through a common base, and
 * each adds only its suffixes and its choice of drives. The capabilities stand apart from that
 * base and learn by a PoolKind which pool they are for.
 */
#pragma once

#include "elements/Element.h"

namespace TRV {

class SasPool : public SasHbaElement {
  protected:
    using SasHbaElement::SasHbaElement;

    /// Of the drives that are members or spares.
    uint64_t configuredSpace() const;
    // Sums the drives whose usage is exactly the given one, so a drive is never counted under two
    // usages.
    uint64_t spaceOf(SasDriveUsage usage) const;
    void describe(PropertyWriter& property, char const* nameSuffix, char const* idSuffix,
                  std::optional<bool> primordial, uint64_t totalSpace) const;

  private:
    void keys(KeyWriter& key) override;
};

/// The members and spares.
class TRV_SASPrimordialPool : public SasPool {
  public:
    TRV_SASPrimordialPool(Logger const& logger, SasHbaRecord const& hba)
        : SasPool(logger, "TRV_SASPrimordialPool", hba) {}

  private:
    void properties(PropertyWriter& property) override;
};

/// The unassigned drives.
class TRV_SASPrimordialPoolNoRaid : public SasPool {
  public:
    TRV_SASPrimordialPoolNoRaid(Logger const& logger, SasHbaRecord const& hba)
        : SasPool(logger, "TRV_SASPrimordialPoolNoRaid", hba) {}

  private:
    void properties(PropertyWriter& property) override;
};

/// What the volumes are taken from. It keeps the size that it had at the start.
class TRV_SASStoragePool : public SasPool {
  public:
    TRV_SASStoragePool(Logger const& logger, SasHbaRecord const& hba)
        : SasPool(logger, "TRV_SASStoragePool", hba) {}

    uint64_t getTotalManagedSpace() const { return _totalManagedSpace; }

  private:
    void properties(PropertyWriter& property) override;

    // Set once, after the base class has been built, because configuredSpace() reads the adapter's
    // record through it. Later changes to the drives do not reach it, so it can differ from what
    // TRV_SASPrimordialPool shows.
    uint64_t const _totalManagedSpace = configuredSpace();
};

enum class PoolKind { Primordial, PrimordialNoRaid, Storage };

class TRV_SASStorageCapabilities : public SasHbaElement {
  public:
    TRV_SASStorageCapabilities(Logger const& logger, SasHbaRecord const& hba, PoolKind poolKind)
        : SasHbaElement(logger, "TRV_SASStorageCapabilities", hba), _poolKind(poolKind) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    std::string _makeInstanceID() const;

    // Decides both the InstanceID and the redundancy figures, so it must match the pool that the
    // capabilities are tied to.
    PoolKind const _poolKind;
};

}  // namespace TRV
