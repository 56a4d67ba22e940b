#pragma once

#include <memory>
#include <string>

#include "Logger/Logger.h"
#include "ProviderFramework/util/OperationalStatus.h"

namespace sim {
class Record;
}

/// Where a blade server sits. A getter returns 0 when it wrote the value and leaves its argument untouched
/// otherwise.
class BladeMRADataObject {
  public:
    explicit BladeMRADataObject(Logger&) {}

    bool isBlade() const;

    int getEnclosureName(std::string& out) const;
    int getEnclosureDNS(std::string& out) const;
    int getEnclosureIP(std::string& out) const;
    int getEnclosureFWVer(std::string& out) const;
    int getEnclosureModel(std::string& out) const;
    int getEnclosureProdID(std::string& out) const;
    int getEnclosureSerial(std::string& out) const;
    int getEnclosureOpStatus(TRV::operationalStatus& out) const;
    int getRackName(std::string& out) const;
    int getRackUUID(std::string& out) const;
    int getBladeBay(std::string& out) const;
    int getBladeName(std::string& out) const;

  private:
    friend class BladeMRA;

    std::shared_ptr<sim::Record const> _blade;
};

class BladeMRA {
  public:
    virtual ~BladeMRA();
    /// 0 when the object was filled.
    virtual int getFirstData(BladeMRADataObject* data);
};

/// A new adapter, which the caller deletes; null when there is no server to read.
BladeMRA* BladeMRAFactory(Logger& logger);
