#include "SFWMRA/SFWMRA.h"

#include "Machine/Machine.h"
#include "Machine/Record.h"

int SFWMRADataObject::getSFWCaption(std::string& out) const {
    return sim::get(_image, "caption", out);
}

int SFWMRADataObject::getSFWElementName(std::string& out) const {
    return sim::get(_image, "elementName", out);
}

int SFWMRADataObject::getSFWVersion(std::string& out) const {
    return sim::get(_image, "version", out);
}

int SFWMRADataObject::getSFWIdentityInfo(std::string& out) const {
    return sim::get(_image, "identityInfo", out);
}

int SFWMRADataObject::getSFWReleaseDate(long& out) const {
    return sim::get(_image, "releaseDate", out);
}

int SFWMRADataObject::getSFWActive(bool& out) const {
    return sim::get(_image, "active", out);
}

class SimulatedSystemFirmware final : public SFWMRA {
  public:
    int getFirstData(SFWMRADataObject* data) override { return _images.first(data->_image); }
    int getNextData(SFWMRADataObject* data) override { return _images.next(data->_image); }

  private:
    sim::RecordList _images{"/systemFirmware"};
};

SFWMRA* sfwMRAFactory(Logger&) {
    return sim::Machine::current() ? new SimulatedSystemFirmware : nullptr;
}
