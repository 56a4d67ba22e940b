/*
 * Answers questions about a server and its operating system from records taken out of the
 * simulated machine's description. An adapter's `getFirstData` puts a shared record into the
 * caller's data object, and the object's getters then look up one key each in that record, so a
 * getter has something to read only after a successful fill. The solution getters go through a
 * second pointer, which `refreshSolutionData` can renew without touching the rest. The chassis
 * lights work alike, except that their adapter walks a list and keeps its place between calls.
 */
#include "ComputerSystemMRA/ComputerSystemMRA.h"

#include "Machine/Machine.h"
#include "Machine/Record.h"

// Both the first fill and the solution refresh take their snapshot from this one place, so the two
// records of a data object differ only in when they were taken.
static constexpr char DESCRIPTION[] = "/computerSystem";

// A caption set by the caller wins over the record, which is then not looked at. The test is
// whether one was set, not whether it has text: after `setHostOSCaption("")` this gives an empty
// string and returns 0.
int ComputerSystemMRADataObject::getHostOSCaption(std::string& out) const {
    if (!_hostOSCaption) {
        return sim::get(_system, "osCaption", out);
    }
    out = *_hostOSCaption;
    return 0;
}

// As with the caption, a set time hides the recorded one. A time of 0 counts as set, because the
// optional is tested and not the number in it.
int ComputerSystemMRADataObject::getLastBootUpTime(long& out) const {
    if (!_lastBootUpTime) {
        return sim::get(_system, "lastBootUpTime", out);
    }
    out = *_lastBootUpTime;
    return 0;
}

// No setter stands behind this getter or those that follow, so the result of the record lookup is
// passed on unchanged.
int ComputerSystemMRADataObject::getPrimaryOwnerName(std::string& out) const {
    return sim::get(_system, "primaryOwnerName", out);
}

int ComputerSystemMRADataObject::getPrimaryOwnerContact(std::string& out) const {
    return sim::get(_system, "primaryOwnerContact", out);
}

int ComputerSystemMRADataObject::getPrimaryOwnerPager(std::string& out) const {
    return sim::get(_system, "primaryOwnerPager", out);
}

int ComputerSystemMRADataObject::getSecondaryOwnerName(std::string& out) const {
    return sim::get(_system, "secondaryOwnerName", out);
}

int ComputerSystemMRADataObject::getSecondaryOwnerContact(std::string& out) const {
    return sim::get(_system, "secondaryOwnerContact", out);
}

int ComputerSystemMRADataObject::getSecondaryOwnerPager(std::string& out) const {
    return sim::get(_system, "secondaryOwnerPager", out);
}

int ComputerSystemMRADataObject::getSystemUUID(std::string& out) const {
    return sim::get(_system, "uuid", out);
}

int ComputerSystemMRADataObject::getSystemVirtualUUID(std::string& out) const {
    return sim::get(_system, "virtualUUID", out);
}

int ComputerSystemMRADataObject::getSystemMACAddress(std::string& out) const {
    return sim::get(_system, "macAddress", out);
}

int ComputerSystemMRADataObject::getSystemProductName(std::string& out) const {
    return sim::get(_system, "productName", out);
}

int ComputerSystemMRADataObject::getSystemSerialNumber(std::string& out) const {
    return sim::get(_system, "serialNumber", out);
}

int ComputerSystemMRADataObject::getSystemVirtualSerialNumber(std::string& out) const {
    return sim::get(_system, "virtualSerialNumber", out);
}

int ComputerSystemMRADataObject::getSystemCorrelatableId(std::string& out) const {
    return sim::get(_system, "correlatableId", out);
}

int ComputerSystemMRADataObject::getSystemProductID(std::string& out) const {
    return sim::get(_system, "productId", out);
}

int ComputerSystemMRADataObject::getSystemAssetTag(std::string& out) const {
    return sim::get(_system, "assetTag", out);
}

int ComputerSystemMRADataObject::getSystemHWVersion(std::string& out) const {
    return sim::get(_system, "hardwareVersion", out);
}

int ComputerSystemMRADataObject::getManufacturer(std::string& out) const {
    return sim::get(_system, "manufacturer", out);
}

// The two overloads read different keys, "chassisType" for the number and "chassisTypeText" for
// the words. Neither is derived from the other, so one can succeed where the other fails.
int ComputerSystemMRADataObject::getChassisType(int& out) const {
    return sim::get(_system, "chassisType", out);
}

int ComputerSystemMRADataObject::getChassisType(std::string& out) const {
    return sim::get(_system, "chassisTypeText", out);
}

// The enum names no values, so a caller gets a bare number of its `int32_t` type.
int ComputerSystemMRADataObject::getTPMStatus(TPMStatusEnum& out) const {
    return sim::get(_system, "tpmStatus", out);
}

int ComputerSystemMRADataObject::canSystemBeReset(bool& out) const {
    return sim::get(_system, "canBeReset", out);
}

int ComputerSystemMRADataObject::getBiosReleaseDate(std::string& out) const {
    return sim::get(_system, "biosReleaseDate", out);
}

// The cause 0 is `SHUTDOWN_CAUSE_NONE`, an ordinary value. Whether a cause was read at all is told
// by the return code alone.
int ComputerSystemMRADataObject::getShutdownCause(shutdownCauseEnum& out) const {
    return sim::get(_system, "shutdownCause", out);
}

int ComputerSystemMRADataObject::getPostErrOccurred(bool& out) const {
    return sim::get(_system, "postErrorOccurred", out);
}

int ComputerSystemMRADataObject::getPostErrorCodes(std::vector<unsigned char>& out) const {
    return sim::get(_system, "postErrorCodes", out);
}

// Messages and codes come from separate keys, and nothing here pairs them or compares their
// lengths.
int ComputerSystemMRADataObject::getPostErrorMessages(std::vector<std::string>& out) const {
    return sim::get(_system, "postErrorMessages", out);
}

int ComputerSystemMRADataObject::getOSType(operatingSystemEnum& out) const {
    return sim::get(_system, "osType", out);
}

int ComputerSystemMRADataObject::getHostOSName(std::string& out) const {
    return sim::get(_system, "osName", out);
}

int ComputerSystemMRADataObject::getHostOSDescription(std::string& out) const {
    return sim::get(_system, "osDescription", out);
}

int ComputerSystemMRADataObject::getHostOSVersion(std::string& out) const {
    return sim::get(_system, "osVersion", out);
}

int ComputerSystemMRADataObject::getOtherTypeDescription(std::string& out) const {
    return sim::get(_system, "osOtherType", out);
}

// Goes through `_solution`, not `_system`, so that it follows `refreshSolutionData`.
int ComputerSystemMRADataObject::getIncludedInSolution(bool& out) const {
    return sim::get(_solution, "includedInSolution", out);
}

int ComputerSystemMRADataObject::getSolutionName(std::string& out) const {
    return sim::get(_solution, "solutionName", out);
}

int ComputerSystemMRALedDataObject::getComputerSystemLedType(computerSystemLedTypeEnum& out) const {
    return sim::get(_led, "type", out);
}

int ComputerSystemMRALedDataObject::getComputerSystemLedState(computerSystemLedStateEnum& out) const {
    return sim::get(_led, "state", out);
}

ComputerSystemMRA::~ComputerSystemMRA() = default;
// Must have a body although it is never called, since a virtual function that isn't pure needs a
// definition. It reports failure, as any value but 0 does.
int ComputerSystemMRA::unused1() {
    return 1;
}
int ComputerSystemMRA::unused2() {
    return 1;
}

class SimulatedComputerSystem final : public ComputerSystemMRA {
  public:
    // Replaces both records but not the caption and boot time that the caller has set, so these
    // outlive any number of fills.
    int getFirstData(bool, ComputerSystemMRADataObject* data) override {
        data->_system = sim::snapshot(DESCRIPTION);
        // Shares one snapshot, so until the next refresh the solution and the system data are of
        // the same moment.
        data->_solution = data->_system;
        return data->_system ? 0 : 1;
    }
    // Leaves `_system` alone: the other getters go on answering from the older snapshot. On
    // failure `_solution` is null while `_system` still holds its record.
    int refreshSolutionData(ComputerSystemMRADataObject* data) override {
        data->_solution = sim::snapshot(DESCRIPTION);
        return data->_solution ? 0 : 1;
    }
};

class SimulatedComputerSystemLeds final : public ComputerSystemLedMRA {
  public:
    // The list position lives in `_leds`, so each adapter walks on its own, and two loops over one
    // adapter would disturb each other.
    int getFirstData(bool, ComputerSystemMRALedDataObject* data) override { return _leds.first(data->_led); }
    int getNextData(bool, ComputerSystemMRALedDataObject* data) override { return _leds.next(data->_led); }

  private:
    sim::RecordList _leds{"/leds"};
};

// Checks for a machine only at this moment. A caller still has to look at what each later fill
// returns.
ComputerSystemMRA* computerSystemMRAFactory(Logger&) {
    return sim::Machine::current() ? new SimulatedComputerSystem : nullptr;
}

ComputerSystemLedMRA* computerSystemLedMRAFactory(Logger&) {
    return sim::Machine::current() ? new SimulatedComputerSystemLeds : nullptr;
}
