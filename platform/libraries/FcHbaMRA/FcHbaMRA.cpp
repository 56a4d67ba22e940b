/*
 * Reads Fibre Channel adapters and their ports from the simulated machine's description into
 * objects that the caller owns. `FcHbaReader` does the work for both ways in: `FcHbaMRA` has it
 * make a new adapter for a list position, and `updateAll` has it read that position again into an
 * existing one. An adapter remembers its position, which is also how the next one is found.
 * Between reads the getters return stored values, so they don't follow changes of the machine.
 */
#include "FcHbaMRA/FcHbaMRA.h"

#include <algorithm>
#include <memory>
#include <nlohmann/json.hpp>

#include "Machine/Machine.h"

using nlohmann::json;

/// The adapters are the description's list "fcAdapters". What an entry leaves out is empty or 0.
///
///   "fcAdapters": [
///     { "nodeWWN": "20000200…", "serialNumber": "F1", …, "pci": { "domain": 0, "bus": 10, "device": 0 },
///       "ports": [ { "portWWN": "10000200…", "state": 2, …, "txFrames": 12, … } ] },
///     { "status": 3, "missing": true } ]
///
/// "status" comes with the adapter; one that is "missing" isn't handed out, which ends the list.
struct FcHbaReader {
    static json described(size_t index) {
        auto const machine = sim::Machine::current();
        return machine ? machine->get("/fcAdapters/" + std::to_string(index)) : json();
    }

    static bool isThere(json const& entry) { return entry.is_object() && !entry.value("missing", false); }

    // The status is set before the adapter's presence is checked, so a problem can be told without
    // an adapter. { "status": 3, "missing": true } gives null with 3, while a position past the
    // end gives null with `FCHBA_STATUS_OK`.
    static FcHbaAdapter* make(size_t index, FcHbaAdapterStatusEnum& status) {
        json const entry = described(index);
        status = entry.is_object() ? entry.value("status", FCHBA_STATUS_OK) : FCHBA_STATUS_OK;
        if (!isThere(entry)) {
            return nullptr;
        }
        // The constructor is private, open to this friend but not to `std::make_unique`. The smart
        // pointer frees the adapter if a value of the wrong type makes the reading below throw.
        std::unique_ptr<FcHbaAdapter> adapter(new FcHbaAdapter(index));
        // The one place where the number of ports is set. It must come before `read`, which fills
        // only ports that exist.
        adapter->ports.resize(entry.value("ports", json::array()).size());
        read(entry, *adapter);
        return adapter.release();
    }

    static FcHbaAdapter* makeNext(FcHbaAdapter const& previous, FcHbaAdapterStatusEnum& status) {
        return make(previous._index + 1, status);
    }

    // A key that is left out resets the value to empty or 0, so a second read doesn't keep what
    // the description has dropped. The entry must be an object, as `value` throws on anything
    // else.
    template <typename Value>
    static void read(json const& entry, char const* key, Value& value) {
        value = entry.value(key, Value());
    }

    static void read(json const& entry, FcHbaAdapter& adapter) {
        read(entry, "nodeWWN", adapter._nodeWWN);
        read(entry, "serialNumber", adapter._serialNumber);
        read(entry, "manufacturer", adapter._manufacturer);
        read(entry, "model", adapter._model);
        read(entry, "modelDescription", adapter._modelDescription);
        read(entry, "name", adapter._name);
        read(entry, "hardwareVersion", adapter._hardwareVersion);
        read(entry, "firmwareVersion", adapter._firmwareVersion);
        read(entry, "optionROMVersion", adapter._optionROMVersion);
        read(entry, "driverVersion", adapter._driverVersion);

        // Cleared first, since the adapter may have had an address at its last read and have none
        // now.
        adapter._address.reset();
        adapter._location = BMC_physloc_NULL;
        if (json const pci = entry.value("pci", json()); pci.is_object()) {
            adapter._address = pcidev_t{pci.value("domain", 0U), pci.value("bus", 0U),
                                        pci.value("device", 0U), pci.value("function", 0U)};
            adapter._location = TRV::TRVPhysloc::getPhyslocFromPCITuple(*adapter._address);
        }

        json const ports = entry.value("ports", json::array());
        // The smaller count bounds the loop. If two ports were made and the list now has three,
        // the third is ignored; if it has one, the second port keeps its old values.
        for (size_t i = 0; i < std::min(ports.size(), adapter.ports.size()); ++i) {
            read(ports[i], adapter.ports[i]);
        }
    }

    static void read(json const& entry, FcHbaPort& port) {
        read(entry, "portWWN", port._portWWN);
        read(entry, "number", port._number);
        read(entry, "state", port._state);
        read(entry, "type", port._type);
        read(entry, "speed", port._speed);
        read(entry, "supportedSpeed", port._supportedSpeed);
        read(entry, "maxFrameSize", port._maxFrameSize);
        read(entry, "txFrames", port._txFrames);
        read(entry, "rxFrames", port._rxFrames);
        read(entry, "txWords", port._txWords);
        read(entry, "rxWords", port._rxWords);
        read(entry, "lipCount", port._lipCount);
        read(entry, "nosCount", port._nosCount);
        read(entry, "errorFrames", port._errorFrames);
        read(entry, "dumpedFrames", port._dumpedFrames);
        read(entry, "linkFailures", port._linkFailures);
        read(entry, "lossOfSync", port._lossOfSync);
        read(entry, "lossOfSignal", port._lossOfSignal);
        read(entry, "protocolErrors", port._protocolErrors);
        read(entry, "invalidTxWords", port._invalidTxWords);
        read(entry, "invalidCRCs", port._invalidCRCs);
    }
};

FcHbaAdapter::~FcHbaAdapter() = default;

// Leaves the argument untouched when the entry had no "pci" object.
int FcHbaAdapter::getPCIInfo(pcidev_t& address) const {
    if (!_address) {
        return 1;
    }
    address = *_address;
    return 0;
}

// Finds the adapter by its position in the list, not by its WWN. The check comes before any
// reading, which is what preserves the old values on failure.
int FcHbaAdapter::updateAll() {
    json const entry = FcHbaReader::described(_index);
    if (!FcHbaReader::isThere(entry)) {
        return 1;
    }
    FcHbaReader::read(entry, *this);
    return 0;
}

FcHbaAdapter* FcHbaMRA::getFirstData(FcHbaAdapterStatusEnum& status) {
    return FcHbaReader::make(0, status);
}

// The status is set here because a null `previous` never reaches `make`. Only the position is
// taken from `previous`, so it must still exist during the call, and it stays the caller's to
// delete.
FcHbaAdapter* FcHbaMRA::getNextData(FcHbaAdapter* previous, FcHbaAdapterStatusEnum& status) {
    status = FCHBA_STATUS_OK;
    return previous != nullptr ? FcHbaReader::makeNext(*previous, status) : nullptr;
}
