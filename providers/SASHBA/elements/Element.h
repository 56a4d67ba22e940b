#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>

#include "LookUp.h"
#include "Naming.h"
#include "ProviderFramework/model/ManagedInstance.h"
#include "ProviderFramework/util/CimValues.h"
#include "ProviderFramework/util/OperationalStatus.h"

namespace TRV {

inline constexpr char VENDOR_SPECIFIC_NAME[] = "Other Vendor Specific Name";

operationalStatus statusOf(SasCondition condition);
/// Of the adapter alone, whose failure the library counts as no more than degraded.
operationalStatus controllerStatusOf(SasHbaRecord const& hba);
/// Wear and carriers aren't considered.
operationalStatus statusOf(SasDriveStatus status);
/// 1 for internal, 2 for external, else 0.
uint16_t placementOf(SasPlacement placement);
uint64_t bytesOf(uint32_t megabytes);

/// OperationalStatus with this one value.
PropertyWriter& showStatus(PropertyWriter& property, operationalStatus status);
/// Manufacturer, Model, and the PartNumber that no package has.
PropertyWriter& describeMake(PropertyWriter& property, std::string_view manufacturer, std::string_view model);
/// Name, Caption, Description and the classification of a firmware.
PropertyWriter& describeFirmware(PropertyWriter& property, char const* name);
/// ElementName and the identity of a drive's or an enclosure's firmware; nothing without a model.
PropertyWriter& identifyDeviceFirmware(PropertyWriter& property, std::string const& model);

/// Anything of the SAS adapters that is no association. Elements read the library's records in place whenever
/// they are asked: the provider removes them as soon as the library has freed their record.
class SasElement : public ManagedInstance {
  protected:
    SasElement(Logger const& logger, char const* className)
        : ManagedInstance(logger, className, LogStyle::Calls) {}

    /// The class name, and each number after a "-".
    std::string numberedId(std::initializer_list<uint32_t> numbers) const;
};

/// An adapter, or something of it.
class SasHbaElement : public SasElement {
  protected:
    SasHbaElement(Logger const& logger, char const* className, SasHbaRecord const& hba)
        : SasElement(logger, className), _hba(hba) {}

    /// The keys of what belongs to the adapter's array system.
    void scopedKeys(KeyWriter& key, char const* name, std::string_view value) const;

    SasHbaRecord const& _hba;
};

/// Something of a logical drive.
class SasLogDrvElement : public SasHbaElement {
  protected:
    SasLogDrvElement(Logger const& logger, char const* className, SasHbaRecord const& hba,
                     SasLogDrvRecord const& logDrv)
        : SasHbaElement(logger, className, hba), _logDrv(logDrv) {}

    SasLogDrvRecord const& _logDrv;
};

/// Something of a physical drive. The library gives its record to the drive that replaces it.
class SasPhyDrvElement : public SasHbaElement {
  protected:
    SasPhyDrvElement(Logger const& logger, char const* className, SasHbaRecord const& hba,
                     SasPhyDrvRecord const& drive)
        : SasHbaElement(logger, className, hba), _drive(drive) {}

    SasPhyDrvRecord const& _drive;
};

}  // namespace TRV
