/*
 * Tells where a blade server sits, from the simulated machine's description. getFirstData() puts a
 * snapshot of the "/blade" record into the data object, and the getters then look up one named
 * entry each, so they answer from the same snapshot until it is called again. The result of
 * sim::get() is passed on unchanged.
 */
#include "BladeMRA/BladeMRA.h"

#include "Machine/Machine.h"
#include "Machine/Record.h"

bool BladeMRADataObject::isBlade() const {
    // Starts as false, so an entry that can't be read counts the same as one that says false.
    bool blade = false;
    return sim::get(_blade, "isBlade", blade) == 0 && blade;
}

int BladeMRADataObject::getEnclosureName(std::string& out) const {
    return sim::get(_blade, "enclosureName", out);
}

int BladeMRADataObject::getEnclosureDNS(std::string& out) const {
    return sim::get(_blade, "enclosureDNS", out);
}

int BladeMRADataObject::getEnclosureIP(std::string& out) const {
    return sim::get(_blade, "enclosureIP", out);
}

int BladeMRADataObject::getEnclosureFWVer(std::string& out) const {
    return sim::get(_blade, "enclosureFirmwareVersion", out);
}

int BladeMRADataObject::getEnclosureModel(std::string& out) const {
    return sim::get(_blade, "enclosureModel", out);
}

int BladeMRADataObject::getEnclosureProdID(std::string& out) const {
    return sim::get(_blade, "enclosureProductId", out);
}

int BladeMRADataObject::getEnclosureSerial(std::string& out) const {
    return sim::get(_blade, "enclosureSerialNumber", out);
}

int BladeMRADataObject::getEnclosureOpStatus(TRV::operationalStatus& out) const {
    return sim::get(_blade, "enclosureStatus", out);
}

int BladeMRADataObject::getRackName(std::string& out) const {
    return sim::get(_blade, "rackName", out);
}

int BladeMRADataObject::getRackUUID(std::string& out) const {
    return sim::get(_blade, "rackUUID", out);
}

int BladeMRADataObject::getBladeBay(std::string& out) const {
    return sim::get(_blade, "bay", out);
}

int BladeMRADataObject::getBladeName(std::string& out) const {
    return sim::get(_blade, "name", out);
}

BladeMRA::~BladeMRA() = default;

int BladeMRA::getFirstData(BladeMRADataObject* data) {
    // A null snapshot is stored as well and replaces an earlier one, so after a 1 the object no
    // longer holds old data.
    data->_blade = sim::snapshot("/blade");
    return data->_blade ? 0 : 1;
}

BladeMRA* BladeMRAFactory(Logger&) {
    // Only asks whether there is a machine; whether it has a blade record shows later, in
    // getFirstData().
    return sim::Machine::current() ? new BladeMRA : nullptr;
}
