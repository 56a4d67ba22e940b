#pragma once

#include <string>

#include "Logger/Logger.h"
#include "Machine/Record.h"

/// One image of the system firmware. A getter returns 0 when it wrote the value and leaves its argument
/// untouched otherwise.
class SFWMRADataObject {
  public:
    explicit SFWMRADataObject(Logger&) {}

    int getSFWCaption(std::string& out) const { return _image.get("caption", out); }
    int getSFWElementName(std::string& out) const { return _image.get("elementName", out); }
    int getSFWVersion(std::string& out) const { return _image.get("version", out); }
    int getSFWIdentityInfo(std::string& out) const { return _image.get("identityInfo", out); }
    /// Seconds since the epoch.
    int getSFWReleaseDate(long& out) const { return _image.get("releaseDate", out); }
    /// Whether the server runs this image.
    int getSFWActive(bool& out) const { return _image.get("active", out); }

  private:
    friend class SFWMRA;

    sim::Record _image;
};

/// Fills a data object with one image after the other: 0 when it did, 2 at the end.
class SFWMRA {
  public:
    int getFirstData(SFWMRADataObject* data);
    int getNextData(SFWMRADataObject* data);

  private:
    sim::RecordList _images{"/systemFirmware"};
};

/// A new adapter, which the caller deletes; null when there is no server to read.
SFWMRA* sfwMRAFactory(Logger& logger);
