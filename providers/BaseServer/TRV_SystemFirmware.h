/*
 * Declares a firmware image and its two associations with the server. One merely says that the
 * image is installed; the other also tells whether it is active, which it takes from the same data
 * as the image.
 */
#pragma once

#include "ProviderFramework/model/Association.h"
#include "SFWMRA/SFWMRA.h"

namespace TRV {

/// One image of the system firmware.
class TRV_SystemFirmware : public ManagedInstance {
  public:
    /// Images are numbered from 1.
    TRV_SystemFirmware(Logger const& logger, SFWMRADataObject const& data, int number)
        : ManagedInstance(logger, "TRV_SystemFirmware", LogStyle::Calls), _data(data), _number(number) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;

    // A copy, so the caller may reuse its data object for the next image.
    SFWMRADataObject const _data;
    // Part of the key, so two images with the same number would share a path.
    int const _number;
};

/// Says whether the server runs the image.
class TRV_SystemElementFirmwareIdentity
    : public Association<"TRV_SystemElementFirmwareIdentity", "Antecedent", TRV_SystemFirmware, "Dependent",
                         ComputerSystemEnd, LogsCalls> {
  public:
    // Pass the data of the same image that `firmware` stands for, as nothing here compares them.
    // An image that doesn't say whether it is active counts as active, so a server that tells
    // nothing about it still shows current firmware.
    TRV_SystemElementFirmwareIdentity(Logger const& logger, End<TRV_SystemFirmware> const& firmware,
                                      ComputerSystemEnd const& computerSystem, SFWMRADataObject const& data)
        : Association(logger, firmware, computerSystem),
          _isActive(ask(data, &SFWMRADataObject::getSFWActive).value_or(true)) {}

  private:
    void extras(PropertyWriter& property) override;

    // Settled at construction; a change of the active image shows only in a new object.
    bool const _isActive;
};

using TRV_SystemInstalledFirmwareIdentity =
    Association<"TRV_SystemInstalledFirmwareIdentity", "System", ComputerSystemEnd, "InstalledSoftware",
                TRV_SystemFirmware, LogsCalls>;

}  // namespace TRV
