#pragma once

#include <string>

#include "BladeMRA/BladeMRA.h"
#include "ProviderFramework/model/ManagedInstance.h"

namespace TRV {

/// What the classes of the enclosure have in common: its data, as it was when the provider started.
class EnclosurePart : public ManagedInstance {
  protected:
    EnclosurePart(Logger const& logger, char const* className, BladeMRADataObject const& data)
        : ManagedInstance(logger, className, LogStyle::Calls), _data(data) {}

    /// "QZT:CLASS:" and the suffix.
    std::string id(std::string const& suffix = "1") const;
    std::string enclosureCaption() const;
    operationalStatus status() const;
    std::string statusDescription() const;

    BladeMRADataObject const _data;
};

/// The enclosure that holds this server.
class TRV_BladeEnclosureCS : public EnclosurePart {
  public:
    TRV_BladeEnclosureCS(Logger const& logger, BladeMRADataObject const& data)
        : EnclosurePart(logger, "TRV_BladeEnclosureCS", data) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// The firmware of the enclosure's management module.
class TRV_BladeEnclosureFW : public EnclosurePart {
  public:
    TRV_BladeEnclosureFW(Logger const& logger, BladeMRADataObject const& data)
        : EnclosurePart(logger, "TRV_BladeEnclosureFW", data) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// Brings the status of its one member, the enclosure, into the server's health.
class TRV_BladeEnclosureCollection : public EnclosurePart {
  public:
    TRV_BladeEnclosureCollection(Logger const& logger, BladeMRADataObject const& data)
        : EnclosurePart(logger, "TRV_BladeEnclosureCollection", data) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
};

/// The bay in which this server sits.
class TRV_BladeCSLocation : public EnclosurePart {
  public:
    TRV_BladeCSLocation(Logger const& logger, BladeMRADataObject const& data)
        : EnclosurePart(logger, "TRV_BladeCSLocation", data) {}

  private:
    void keys(KeyWriter& key) override;
    void properties(PropertyWriter& property) override;
    std::string bay() const;
};

}  // namespace TRV
