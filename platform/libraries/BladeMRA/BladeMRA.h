#pragma once

#include <string>

#include "Logger/Logger.h"
#include "Machine/Record.h"
#include "ProviderFramework/util/OperationalStatus.h"

/// Where a blade server sits. A getter returns 0 when it wrote the value and leaves its argument untouched
/// otherwise.
class BladeMRADataObject {
  public:
    explicit BladeMRADataObject(Logger&) {}

    bool isBlade() const;

    int getEnclosureName(std::string& out) const { return _blade.get("enclosureName", out); }
    int getEnclosureDNS(std::string& out) const { return _blade.get("enclosureDNS", out); }
    int getEnclosureIP(std::string& out) const { return _blade.get("enclosureIP", out); }
    int getEnclosureFWVer(std::string& out) const { return _blade.get("enclosureFirmwareVersion", out); }
    int getEnclosureModel(std::string& out) const { return _blade.get("enclosureModel", out); }
    int getEnclosureProdID(std::string& out) const { return _blade.get("enclosureProductId", out); }
    int getEnclosureSerial(std::string& out) const { return _blade.get("enclosureSerialNumber", out); }
    int getEnclosureOpStatus(TRV::operationalStatus& out) const { return _blade.get("enclosureStatus", out); }
    int getRackName(std::string& out) const { return _blade.get("rackName", out); }
    int getRackUUID(std::string& out) const { return _blade.get("rackUUID", out); }
    int getBladeBay(std::string& out) const { return _blade.get("bay", out); }
    int getBladeName(std::string& out) const { return _blade.get("name", out); }

  private:
    friend class BladeMRA;

    sim::Record _blade;
};

class BladeMRA {
  public:
    virtual ~BladeMRA();
    /// 0 when the object was filled.
    virtual int getFirstData(BladeMRADataObject* data);
};

/// A new adapter, which the caller deletes; null when there is no server to read.
BladeMRA* BladeMRAFactory(Logger& logger);
