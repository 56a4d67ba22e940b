/*
 * Answers the BMC library's C calls from a JSON description that the current sim::Machine holds.
 * BMC_open copies identity, records, firmware and LAN channels into a heap Connection, to which
 * the pointers in BMC_t refer until BMC_close deletes it. Calls for readings, inventories,
 * variables and log entries first build an Access, which checks connection, machine and the
 * described "error", and then read the JSON afresh, so a change to the machine shows at once. A
 * record's recordId is its index in the description and links the opened copy to the live JSON.
 */
#include "Brivo/brivo.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <memory>
#include <string>
#include <vector>

#include "Brivo/Connections.h"
#include "Brivo/DescribedLocation.h"
#include "Machine/Bytes.h"
#include "Machine/Machine.h"
#include "devices/Memory/MemoryRom.h"

/// The BMC is the description's part "bmc". What it reports of itself is read when it is opened; readings,
/// inventories, variables and log entries whenever they are asked for.
///
///   "bmc": {
///     "kind": 17, "manufacturerId": 32473, "productId": 4660,
///     "records": [
///       { "type": 1, "name": "Fan 1", "entity": [29, 1], "sensor": 3, "sensorType": 4, "eventType": 1,
///         "extension": { "24": [1, 0] }, "reading": { "value": 4200, "states": 0, "raw": [42] } },
///       { "type": 17, "name": "Fan 1", "entity": [29, 1], "fru": { "partNumber": "123", "result": 0 } },
///       { "type": 8, "entity": [30, 1], "contained": [[29, 1], [29, 4]], "ranges": true } ],
///     "blade": true, "partition": 1, "propertyId": 7, "propertyError": -5,
///     "cells": [ { "partition": 1, "physloc": [112, 255, 255, 255, 0], "dimms": [[10, 11, 0, 0]], "error": 0
///     } ], "firmware": [ … ], "lanChannels": [ … ], "variables": { "NAME": [255, 1] }, "log": [ {
///     "severity": 2, "class": 5, "code": 1, "data": [0, 1] } ] }
///
/// A number in place of a "reading" is the code with which it fails; "error" is one for every access. A
/// reading with "counts" has the number at that JSON pointer as its first raw byte.
namespace {

using nlohmann::json;

// Owns what a BMC_t points to. `sensors` points into `records`, which must not grow afterwards; a
// record's extension points into an inner vector of `extensions`, whose bytes stay put when the
// outer vector grows.
struct Connection {
    std::vector<BMC_SDR> records;
    std::vector<BMC_SDR const*> sensors;
    std::vector<std::vector<uint8_t>> extensions;
    std::vector<BMC_firmware> firmware;
    std::vector<BMC_LAN_channel> lanChannels;
};

// Copies at most `size` elements and leaves the rest of the array as it was, so the target has to
// be zeroed beforehand.
template <size_t size>
void copyBytes(json const& entry, char const* key, uint8_t (&bytes)[size]) {
    if (auto const found = entry.find(key); found != entry.end()) {
        std::copy_n(found->begin(), std::min(found->size(), size), bytes);
    }
}

// Adds no terminator: a version of 16 characters fills its 16 bytes, while a shorter one ends at
// the zeros already there.
template <size_t size>
void copyText(json const& entry, char const* key, char (&text)[size]) {
    std::string const value = entry.value(key, "");
    std::copy_n(value.begin(), std::min(value.size(), size), text);
}

BMC_entity entity(json const& pair) {
    return {pair.at(0).get<uint8_t>(), pair.at(1).get<uint8_t>()};
}

void addRecord(Connection& connection, json const& entry) {
    BMC_SDR record{};
    // Each entry adds one record, in order, so this is also the entry's index in the description;
    // partOf builds its JSON path from it.
    record.recordId = static_cast<uint16_t>(connection.records.size());
    record.recordType = entry.value("type", uint8_t{BMC_SDR_FULL});
    record.entity = entity(entry.at("entity"));
    record.sensorNumber = entry.value("sensor", uint8_t{0});
    record.sensorType = entry.value("sensorType", uint8_t{0});
    record.eventType = entry.value("eventType", uint8_t{0});
    record.unitsFlags = entry.value("unitsFlags", uint8_t{0});
    record.unitsBase = entry.value("unitsBase", uint8_t{0});
    record.unitsModifier = entry.value("unitsModifier", uint8_t{0});
    json const factors = entry.value("factors", json::array());
    std::copy_n(factors.begin(), std::min(factors.size(), std::size(record.factors)), record.factors);
    std::snprintf(record.name, sizeof record.name, "%s", entry.value("name", "").c_str());
    record.location = brivo::describedLocation(entry);
    if (auto const extension = entry.find("extension"); extension != entry.end()) {
        // Starts as 48 zero bytes, over which the described bytes are laid at decimal offsets:
        // "24": [1, 0] sets bytes 0x18 and 0x19.
        auto& bytes = connection.extensions.emplace_back(0x30);
        sim::overwrite(bytes, *extension);
        record.extension = bytes.data();
    }
    json const contained = entry.value("contained", json::array());
    // Takes at most four entities. The record was zeroed, so a shorter list is followed by entity
    // id 0, which ends it.
    std::transform(contained.begin(),
                   contained.begin() + std::min(contained.size(), std::size(record.contained)),
                   record.contained, entity);
    record.containsRanges = entry.value("ranges", false);
    connection.records.push_back(record);
}

void addFirmware(Connection& connection, json const& entry) {
    BMC_firmware& firmware = connection.firmware.emplace_back();
    copyText(entry, "name", firmware.name);
    copyText(entry, "version", firmware.version);
    copyBytes(entry, "imageFlags", firmware.imageFlags);
}

void addLanChannel(Connection& connection, json const& entry) {
    BMC_LAN_channel& channel = connection.lanChannels.emplace_back();
    copyBytes(entry, "address", channel.address);
    copyBytes(entry, "subnetMask", channel.subnetMask);
    copyBytes(entry, "gateway", channel.gateway);
    copyBytes(entry, "mac", channel.mac);
    channel.state = entry.value("state", 0U);
    copyText(entry, "addressText", channel.addressText);
    copyText(entry, "hostName", channel.hostName);
    copyText(entry, "url", channel.url);
}

// A missing part counts as an empty list.
void addAll(Connection& connection, json const& description, char const* part,
            void (*add)(Connection&, json const&)) {
    for (json const& entry : description.value(part, json::array())) {
        add(connection, entry);
    }
}

/// One access over an open connection.
class Access {
  public:
    // The order matters, since get dereferences the machine. For the same reason get, countAt and
    // set may be used only when result() is 0.
    explicit Access(BMC_t const* bmc) {
        if (!bmc || !bmc->connection) {
            _result = -EBADF;
        } else if (!_machine) {
            _result = -ENODEV;
        } else if (json const error = get("error"); !error.is_null()) {
            _result = error.get<int>();
        }
    }
    int result() const { return _result; }
    json get(std::string const& part) const { return _machine->get("/bmc/" + part); }
    // The pointer starts at the machine's root, not below "/bmc/". A null there counts as 0.
    uint8_t countAt(std::string const& pointer) const {
        json const count = _machine->get(pointer);
        return count.is_null() ? 0 : count.get<uint8_t>();
    }
    void set(std::string const& part, json value) const { _machine->set("/bmc/" + part, std::move(value)); }

  private:
    std::shared_ptr<sim::Machine> const _machine = sim::Machine::current();
    int _result = 0;
};

// Record 1 and "reading" give "records/1/reading", to which Access::get adds "/bmc/".
std::string partOf(BMC_SDR const& record, char const* part) {
    return "records/" + std::to_string(record.recordId) + '/' + part;
}

/// In memory of exactly its length, so that reading beyond is found.
BMC_FRU_text inventoryText(json const& inventory, char const* key) {
    // The length has six bits, so the text is cut to 63 bytes. "S1" gets the type byte 0xC0 | 2 =
    // 0xC2.
    std::string const value = inventory.value(key, "").substr(0, 0x3F);
    if (value.empty()) {
        return {};
    }
    char* const text = new char[value.size()];
    value.copy(text, value.size());
    return {static_cast<uint8_t>(0xC0 | value.size()), text};
}

}  // namespace

// Only successful opens and closes count, so the two are equal when no connection is open.
std::atomic<uint32_t> brivo::opened;
std::atomic<uint32_t> brivo::closed;

// Clears *bmc before anything can fail, so a failed open leaves a null connection, which BMC_close
// answers with -EBADF.
int BMC_open(BMC_t* bmc, int, int) {
    *bmc = {};
    auto const machine = sim::Machine::current();
    json const description = machine ? machine->get("/bmc") : json();
    if (!description.is_object()) {
        return -ENODEV;
    }
    if (int const error = description.value("error", 0); error != 0) {
        return error;
    }
    // The unique_ptr frees the lists if a malformed entry throws; release() hands them to the
    // BMC_t at the end.
    auto connection = std::make_unique<Connection>();
    addAll(*connection, description, "records", addRecord);
    addAll(*connection, description, "firmware", addFirmware);
    addAll(*connection, description, "lanChannels", addLanChannel);
    // Has to wait until all records are added: a growing vector moves its elements, and these
    // pointers would dangle.
    for (BMC_SDR const& record : connection->records) {
        if (record.recordType == BMC_SDR_FULL || record.recordType == BMC_SDR_COMPACT) {
            connection->sensors.push_back(&record);
        }
    }

    bmc->controllerKind = description.value("kind", uint8_t{0});
    bmc->productId = description.value("productId", uint16_t{0});
    bmc->manufacturerId = description.value("manufacturerId", 0U);
    bmc->isBlade = description.value("blade", false);
    bmc->partitionNumber = description.value("partition", uint8_t{0});
    bmc->propertyId = description.value("propertyId", uint16_t{0});
    auto const show = [](auto const& list, uint32_t& count, auto const*& first) {
        count = static_cast<uint32_t>(list.size());
        first = list.data();
    };
    show(connection->records, bmc->recordCount, bmc->records);
    show(connection->sensors, bmc->sensorCount, bmc->sensors);
    show(connection->firmware, bmc->firmwareCount, bmc->firmware);
    show(connection->lanChannels, bmc->lanChannelCount, bmc->lanChannels);
    bmc->connection = connection.release();
    brivo::opened++;
    return 0;
}

// Clears the struct after the delete, so a second close returns -EBADF instead of deleting twice.
int BMC_close(BMC_t* bmc) {
    if (!bmc->connection) {
        return -EBADF;
    }
    delete static_cast<Connection*>(bmc->connection);
    *bmc = {};
    brivo::closed++;
    return 0;
}

char const* BMC_strerror(int code) {
    if (code == BMC_FRU_INCOMPLETE) {
        return "Inventory partly readable";
    }
    // Codes are negative errno values, so they are negated for the lookup, which gives null for an
    // unknown number.
    char const* const text = strerrordesc_np(-code);
    return text ? text : "Unknown error";
}

int BMC_sensor_read(BMC_t* bmc, BMC_SDR const* sensor, BMC_reading* reading) {
    Access const access(bmc);
    if (access.result() != 0) {
        return access.result();
    }
    // An object is a reading, a number is the failure code to return, and null means
    // BMC_NO_READING. `reading` is changed only in the first case.
    json const described = access.get(partOf(*sensor, "reading"));
    if (!described.is_object()) {
        return described.is_null() ? int{BMC_NO_READING} : described.get<int>();
    }
    *reading = {};
    reading->value = described.value("value", 0.0F);
    reading->states = described.value("states", uint16_t{0});
    copyBytes(described, "raw", reading->raw);
    if (described.contains("counts")) {
        reading->raw[0] = access.countAt(described["counts"]);
    }
    return 0;
}

// Knows one request: seven bytes that begin with spdRequest, of which bytes 3 to 5 go to readSpd
// and byte 6 is the number of bytes wanted. If that is 16, the response must have exactly 17
// bytes, the first for the completion code.
int BMC_CmdRsp(BMC_t* bmc, uint8_t const* request, uint32_t requestSize, uint8_t* response,
               uint32_t responseSize) {
    enum Completion : uint8_t { DONE = 0, INVALID_COMMAND = 0xC1, NOT_PRESENT = 0xCB };
    constexpr uint8_t spdRequest[] = {0xD8, 0x07, 0x01};
    Access const access(bmc);
    if (access.result() != 0 || responseSize == 0) {
        return access.result() != 0 ? access.result() : -EINVAL;
    }
    std::fill_n(response, responseSize, 0xFF);
    // The size is tested first, so that a shorter request is not read beyond its end. A refused
    // request still returns 0; the refusal is in the completion code.
    if (requestSize != 7 || std::memcmp(request, spdRequest, sizeof spdRequest) != 0 ||
        responseSize != 1U + request[6]) {
        response[0] = INVALID_COMMAND;
        return 0;
    }
    if (sim::memory::readSpd(request[3], request[4], request[5], {response + 1, request[6]})) {
        response[0] = DONE;
        return 0;
    }
    // Without SPD data "spdResult" decides: 0 lets the call succeed with completion code 0xCB,
    // another value becomes the call's own result.
    int const result = sim::memory::described("").value("spdResult", 0);
    response[0] = result == 0 ? NOT_PRESENT : DONE;
    return result;
}

// Searches the records copied at opening, so it needs no Access; the first match wins.
BMC_SDR const* BMC_FRU_match(BMC_t* bmc, uint8_t entityId, uint8_t entityInstance, int, int) {
    BMC_SDR const* const end = bmc->records + bmc->recordCount;
    BMC_SDR const* const device = std::find_if(bmc->records, end, [&](BMC_SDR const& record) {
        return record.recordType == BMC_SDR_FRU_LOCATOR && record.entity.id == entityId &&
               record.entity.instance == entityInstance;
    });
    return device == end ? nullptr : device;
}

// Clears `fru` before the checks, so that after a failed read its texts are null and BMC_FRU_free
// can still follow. The texts are allocated here and belong to the caller until then.
int BMC_FRU_read(BMC_t* bmc, BMC_SDR const* device, int, BMC_FRU* fru) {
    *fru = {};
    Access const access(bmc);
    if (access.result() != 0) {
        return access.result();
    }
    json const inventory = device ? access.get(partOf(*device, "fru")) : json();
    if (!inventory.is_object()) {
        return -ENXIO;
    }
    fru->partNumber = inventoryText(inventory, "partNumber");
    fru->serialNumber = inventoryText(inventory, "serialNumber");
    fru->productName = inventoryText(inventory, "productName");
    fru->spdFormat = inventory.value("spdFormat", uint8_t{0});
    copyBytes(inventory, "spd", fru->spd);
    fru->memoryBytes = inventory.value("memoryBytes", uint64_t{0});
    // Returned after everything is filled in, so BMC_FRU_INCOMPLETE comes together with the parts
    // that were read.
    return inventory.value("result", 0);
}

void BMC_FRU_free(BMC_FRU* fru) {
    for (BMC_FRU_text const& text : {fru->partNumber, fru->serialNumber, fru->productName}) {
        delete[] text.text;
    }
    *fru = {};
}

int BMC_property_get(BMC_t* bmc, uint16_t propertyId, int, int, uint32_t size, void* buffer) {
    constexpr size_t firstOwner = 80;
    constexpr size_t cellCount = 16;
    Access const access(bmc);
    if (access.result() != 0) {
        return access.result();
    }
    if (json const error = access.get("propertyError"); !error.is_null()) {
        return error.get<int>();
    }
    // The buffer needs at least 80 + 16 = 96 bytes. Cell 2 in partition 1 then puts 1 into byte
    // 82, and cells that are not described keep 0xFF.
    if (propertyId != bmc->propertyId || size < firstOwner + cellCount) {
        return -EINVAL;
    }
    auto* const bytes = static_cast<uint8_t*>(buffer);
    std::fill_n(bytes, size, 0xFF);
    json const cells = access.get("cells");
    for (size_t i = 0; i < std::min(cells.size(), cellCount); i++) {
        bytes[firstOwner + i] = cells[i].value("partition", uint8_t{0});
    }
    return 0;
}

int BMC_CellInfo_get(BMC_t* bmc, int cell, BMC_CellInfo* info) {
    Access const access(bmc);
    if (access.result() != 0) {
        return access.result();
    }
    json const described = access.get("cells/" + std::to_string(cell));
    // An index without a described cell gives -ENXIO. On an error `info` stays as it was.
    if (int const error = described.is_object() ? described.value("error", 0) : -ENXIO; error != 0) {
        return error;
    }
    *info = {brivo::describedLocation(described), 0, {}};
    for (json const& dimm : described.value("dimms", json::array())) {
        // Modules past the 64th are dropped, which keeps dimmCount within the array.
        if (info->dimmCount < std::size(info->dimms)) {
            info->dimms[info->dimmCount++] = {dimm.at(0), dimm.at(1), dimm.at(2), dimm.at(3)};
        }
    }
    return 0;
}

int BMC_EV_get(BMC_t* bmc, char const* name, void* buffer, uint16_t* size) {
    Access const access(bmc);
    if (access.result() != 0) {
        return access.result();
    }
    json const value = access.get(std::string("variables/") + name);
    // Returns before *size is changed, so the caller can use it again for the next call.
    if (value.is_null()) {
        return BMC_NO_VARIABLE;
    }
    *size = static_cast<uint16_t>(std::min<size_t>(value.size(), *size));
    std::copy_n(value.begin(), *size, static_cast<uint8_t*>(buffer));
    return 0;
}

// Writes to the machine, not to the Connection, so the variable outlives BMC_close. The bytes
// become a JSON array of numbers, the form that BMC_EV_get copies from.
int BMC_EV_set(BMC_t* bmc, char const* name, void const* buffer, uint16_t size) {
    Access const access(bmc);
    if (access.result() == 0) {
        auto const* const bytes = static_cast<uint8_t const*>(buffer);
        access.set(std::string("variables/") + name, std::vector<uint8_t>(bytes, bytes + size));
    }
    return access.result();
}

int BMC_ZML_get_entry(BMC_t* bmc, BMC_ZML_entry* entry, int) {
    Access const access(bmc);
    if (access.result() != 0) {
        return access.result();
    }
    // The number is used before the entry is overwritten. Past the end the result is still 0, and
    // only number -1 tells the caller to stop.
    json const described = access.get("log/" + std::to_string(entry->number));
    *entry = {described.is_null() ? -1 : entry->number, 0, 0, 0, {}};
    if (!described.is_null()) {
        entry->severity = described.value("severity", uint8_t{0});
        entry->eventClass = described.value("class", uint16_t{0});
        entry->code = described.value("code", uint16_t{0});
        copyBytes(described, "data", entry->data);
    }
    return 0;
}
