#pragma once

#include <memory>
#include <string>

#include "Logger/Logger.h"

namespace sim {
class Record;
}

/// One image of the system firmware. A getter returns 0 when it wrote the value and leaves its argument
/// untouched otherwise.
class SFWMRADataObject {
  public:
    explicit SFWMRADataObject(Logger&) {}

    int getSFWCaption(std::string& out) const;
    int getSFWElementName(std::string& out) const;
    int getSFWVersion(std::string& out) const;
    int getSFWIdentityInfo(std::string& out) const;
    /// Seconds since the epoch.
    int getSFWReleaseDate(long& out) const;
    /// Whether the server runs this image.
    int getSFWActive(bool& out) const;

  private:
    friend class SimulatedSystemFirmware;

    std::shared_ptr<sim::Record const> _image;
};

/// Fills a data object with one image after the other: 0 when it did, 2 at the end.
class SFWMRA {
  public:
    virtual ~SFWMRA() = default;
    virtual int getFirstData(SFWMRADataObject* data) = 0;
    virtual int getNextData(SFWMRADataObject* data) = 0;
};

/// A new adapter, which the caller deletes; null when there is no server to read.
SFWMRA* sfwMRAFactory(Logger& logger);
