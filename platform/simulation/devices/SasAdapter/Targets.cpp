// What drives, tapes, enclosures and expanders answer.

#include "Machine/Bytes.h"
#include "devices/SasAdapter/Domain.h"

namespace sim::sas {
namespace {

using Reply = std::optional<Bytes>;

struct Asked {
    Domain const& domain;
    Target const& target;
    json const& device;
    std::span<uint8_t const> request;
};

template <typename Range>
void putBytes(Bytes& reply, size_t offset, Range const& bytes) {
    reply.resize(std::max(reply.size(), offset + bytes.size()));
    std::ranges::copy(bytes, reply.data() + offset);
}

void putNumber(Bytes& reply, size_t offset, size_t width, uint64_t value) {
    Bytes bytes(width);
    for (; width > 0; value >>= 8) {
        bytes[--width] = static_cast<uint8_t>(value);
    }
    putBytes(reply, offset, bytes);
}

void putText(Bytes& reply, size_t offset, size_t width, std::string text) {
    text.resize(width, ' ');
    putBytes(reply, offset, text);
}

void putModel(Bytes& reply, size_t offset, json const& device) {
    putText(reply, offset, 8, device.value("vendor", "Orvane"));
    putText(reply, offset + 8, 16, device.value("model", ""));
    putText(reply, offset + 24, 4, device.value("firmware", ""));
}

/// Pages of most kinds count their bytes after the first four.
Bytes withLength(Bytes page) {
    putNumber(page, 2, 2, page.size() - 4);
    return page;
}

// ---- Identity

Reply inquiry(Asked const& asked) {
    Bytes reply(56);
    reply[0] = asked.target.kind == Target::Tape ? 1 : asked.target.kind == Target::Enclosure ? 13 : 0;
    putModel(reply, 8, asked.device);
    reply[41] = asked.device.contains("vendorPage") ? 0x0C : 0;
    reply[54] = asked.device.value("carriers", false) ? 0x04 : 0;
    return reply;
}

Reply serialNumber(Asked const& asked) {
    Bytes reply = {0, 0x80, 0, 0};
    putBytes(reply, 4, "  " + asked.device.value("serialNumber", ""));
    return withLength(reply);
}

Reply vendorPage(Asked const& asked) {
    Bytes reply = {0, 0xCC};
    putModel(reply, 8, part(asked.device, "vendorPage"));
    return withLength(reply);
}

Reply arrayIdentification(Asked const& asked) {
    Bytes reply = {0, 0x85};
    putBytes(reply, 8, asked.device.value("firstId", ""));
    putBytes(reply, 36, asked.device.value("secondId", ""));
    return withLength(reply);
}

// ---- Drives

template <size_t width>
Reply capacity(Asked const& asked) {
    Bytes reply;
    uint64_t const lastBlock = asked.device.value("blocks", uint64_t(1) << 28) - 1;
    putNumber(reply, 0, width, std::min(lastBlock, UINT64_MAX >> (64 - 8 * width)));
    putNumber(reply, width, 4, asked.device.value("blockSize", 512));
    return reply;
}

Reply exceptionsControl(Asked const& asked) {
    return Bytes{15, 0, 0, 0, 0x1C, 10, uint8_t(asked.device.value("smart", true) ? 0 : 0x08)};
}

Reply geometry(Asked const& asked) {
    Bytes reply = {27, 0, 0, 0, 0x04, 22};
    putNumber(reply, 24, 2, asked.device.value("solidState", false) ? 1 : asked.device.value("rpm", 10000));
    return reply;
}

Reply exceptionsLog(Asked const& asked) {
    bool const predicted = asked.device.value("predictiveFailure", false);
    return withLength(
        {0x2F, 0, 0, 0, 0, 0, 0x03, 2, uint8_t(predicted ? 0x5D : 0), uint8_t(predicted ? 0x10 : 0)});
}

Reply grownDefects(Asked const& asked) {
    Bytes reply = {0, 0x0D};
    putNumber(reply, 2, 2, 8 * asked.device.value("reallocations", uint64_t(0)));
    return reply;
}

bool hasWorkloadLog(json const& drive) {
    return drive.contains("enduranceUsed");
}

Reply supportedLogs(Asked const& asked) {
    Bytes reply = {0, 0, 0, 0, 0x00, 0x2F};
    if (asked.device.value("solidState", false)) {
        reply.push_back(0x11);
    }
    if (hasWorkloadLog(asked.device)) {
        reply.push_back(0x36);
    }
    return withLength(reply);
}

Reply workloadLog(Asked const& asked) {
    if (!hasWorkloadLog(asked.device)) {
        return std::nullopt;
    }
    Bytes reply(128);
    reply[14] = asked.device.value("endOfLife", false) ? 0x08 : 0;
    putNumber(reply, 18, 2, asked.device.value("powerOnHours", 0));
    putNumber(reply, 26, 2, asked.device.value("enduranceUsed", 0));
    putText(reply, 64, 4, "QV03");
    return reply;
}

Reply carrierData(Asked const& asked) {
    return asked.device.value("carrierData", Bytes());
}

void putWord(Bytes& reply, size_t word, unsigned value) {
    putBytes(reply, 2 * word, Bytes{uint8_t(value), uint8_t(value >> 8)});
}

Reply identifyDevice(Asked const& asked) {
    Bytes reply(512);
    putWord(reply, 217, asked.device.value("solidState", false) ? 1 : asked.device.value("rpm", 7200));
    return reply;
}

Reply logDirectory(Asked const& asked) {
    Bytes reply(512);
    putWord(reply, 0, 1);
    putWord(reply, 182, hasWorkloadLog(asked.device));
    return reply;
}

// ---- Enclosures

Target const* driveInBay(Asked const& asked, unsigned bay) {
    for (Target const& drive : asked.domain.targets) {
        if (drive.description.value("enclosure", "") == asked.target.name &&
            drive.description.value("bay", 0U) == bay) {
            return &drive;
        }
    }
    return nullptr;
}

/// The status codes of the elements, by their type.
std::vector<std::pair<uint8_t, Bytes>> elementsOf(Asked const& asked) {
    constexpr uint8_t notInstalled = 5;
    Bytes slots;
    for (unsigned bay = 1; bay <= asked.device.value("bays", 0U); bay++) {
        Target const* const drive = driveInBay(asked, bay);
        slots.push_back(drive ? drive->description.value("slotStatus", uint8_t(1)) : notInstalled);
    }
    return {{23, slots},
            {2, asked.device.value("powerSupplies", Bytes())},
            {3, asked.device.value("fans", Bytes())},
            {4, asked.device.value("temperatures", Bytes())}};
}

Reply sesConfiguration(Asked const& asked) {
    Bytes reply = {1};
    putModel(reply, 20, asked.device);
    reply[11] = static_cast<uint8_t>(reply.size() - 12);
    for (auto const& [type, codes] : elementsOf(asked)) {
        reply[10]++;
        putBytes(reply, reply.size(), Bytes{type, uint8_t(codes.size()), 0, 0});
    }
    return withLength(reply);
}

Reply sesStatus(Asked const& asked) {
    Bytes reply = {2, 0, 0, 0, 0, 0, 0, 0};
    for (auto const& [type, codes] : elementsOf(asked)) {
        // The overall element tells nothing.
        reply.resize(reply.size() + 4);
        for (uint8_t const code : codes) {
            putBytes(reply, reply.size(), Bytes{code, 0, 0, 0});
        }
    }
    return withLength(reply);
}

Reply sesSlots(Asked const& asked) {
    bool const indexed = asked.device.value("elementIndexes", true);
    Bytes reply = {10, 0, 0, 0, 0, 0, 0, 0};
    for (unsigned bay = 1; bay <= asked.device.value("bays", 0U); bay++) {
        auto const index = static_cast<uint8_t>(bay - 1);
        putBytes(reply, reply.size(),
                 indexed ? Bytes{0x16, 34, 0, index, 1, 0, 0, index} : Bytes{0x06, 30, 1, 0});
        Bytes phy(28);
        if (Target const* const drive = driveInBay(asked, bay)) {
            CsmiIdentify const identify = drive->identify();
            phy[0] = identify.deviceType;
            phy[3] = identify.targetProtocols;
            putBytes(phy, 4, addressOf(asked.device));
            putBytes(phy, 12, identify.sasAddress);
        }
        putBytes(reply, reply.size(), phy);
    }
    return withLength(reply);
}

// ---- Expanders

Reply reportGeneral(Asked const& asked) {
    Bytes reply = {0x41, 0x00};
    putNumber(reply, 9, 1, asked.device.value("phys", 0));
    return reply;
}

Reply reportManufacturer(Asked const& asked) {
    Bytes reply = {0x41, 0x01};
    putModel(reply, 12, asked.device);
    return reply;
}

Reply discover(Asked const& asked) {
    uint8_t const phy = asked.request[9];
    if (phy >= asked.device.value("phys", 0)) {
        return std::nullopt;
    }
    Bytes reply = {0x41, 0x10};
    reply.resize(56);
    putBytes(reply, 16, addressOf(asked.device));
    if (Target const* const attached = asked.domain.onPhy(asked.target.name, phy)) {
        CsmiIdentify const identify = attached->identify();
        reply[12] = identify.deviceType;
        reply[15] = identify.targetProtocols;
        putBytes(reply, 24, identify.sasAddress);
        reply[43] = attached->kind == Target::Enclosure ? 0x80 : 0;
    }
    return reply;
}

// ---- The requests

enum Audience : unsigned {
    sasDrives = 1,
    sataDrives = 2,
    tapes = 4,
    enclosures = 8,
    expanders = 16,
    drives = sasDrives | sataDrives,
    endDevices = drives | tapes | enclosures,
};

Audience audienceOf(Target const& target) {
    constexpr Audience byKind[] = {sasDrives, tapes, expanders, enclosures};
    return target.isSata() ? sataDrives : byKind[target.kind];
}

struct Request {
    char const* name;
    Protocol protocol;
    Audience audience;
    Reply (*reply)(Asked const&);
    /// The first bytes of the request, and how long it is in all.
    std::string_view start;
    size_t length;
    /// Where it says how many bytes it wants, and in how many.
    size_t wantedAt = 0;
    size_t wantedWidth = 0;
};

using namespace std::string_view_literals;

constexpr Request requests[] = {
    {"inquiry", Protocol::Ssp, endDevices, inquiry, "\x12\x00\x00"sv, 6, 3, 2},
    {"serialNumber", Protocol::Ssp, endDevices, serialNumber, "\x12\x01\x80", 6, 3, 2},
    {"vendorPage", Protocol::Ssp, tapes, vendorPage, "\x12\x01\xCC", 6, 3, 2},
    {"arrayIdentification", Protocol::Ssp, enclosures, arrayIdentification, "\x12\x01\x85", 6, 3, 2},
    {"capacity", Protocol::Ssp, drives, capacity<4>, "\x25\x00"sv, 10},
    {"longCapacity", Protocol::Ssp, drives, capacity<8>, "\x9E\x10", 16, 10, 4},
    {"exceptionsControl", Protocol::Ssp, sasDrives, exceptionsControl, "\x1A\x08\x1C", 6, 4, 1},
    {"geometry", Protocol::Ssp, sasDrives, geometry, "\x1A\x08\x04", 6, 4, 1},
    {"grownDefects", Protocol::Ssp, sasDrives, grownDefects, "\x37\x00\x0D"sv, 10, 7, 2},
    {"exceptionsLog", Protocol::Ssp, sasDrives, exceptionsLog, "\x4D\x00\x6F"sv, 10, 7, 2},
    {"supportedLogs", Protocol::Ssp, sasDrives, supportedLogs, "\x4D\x00\x40"sv, 10, 7, 2},
    {"workloadLog", Protocol::Ssp, sasDrives, workloadLog, "\x4D\x00\x76"sv, 10, 7, 2},
    {"carrierData", Protocol::Ssp, drives, carrierData, "\x26\x00"sv, 10, 7, 2},
    {"sesConfiguration", Protocol::Ssp, enclosures, sesConfiguration, "\x1C\x01\x01", 6, 3, 2},
    {"sesStatus", Protocol::Ssp, enclosures, sesStatus, "\x1C\x01\x02", 6, 3, 2},
    {"sesSlots", Protocol::Ssp, enclosures, sesSlots, "\x1C\x01\x0A", 6, 3, 2},
    {"identifyDevice", Protocol::Stp, sataDrives, identifyDevice, "\x27\x80\xEC", 20},
    {"logDirectory", Protocol::Stp, sataDrives, logDirectory, "\x27\x80\x2F\0\0\0\0\0\0\0\0\0\x01"sv, 20},
    {"workloadLog", Protocol::Stp, sataDrives, workloadLog, "\x27\x80\x2F\0\xB6\0\0\0\0\0\0\0\x01"sv, 20},
    {"reportGeneral", Protocol::Smp, expanders, reportGeneral, "\x40\x00"sv, 4},
    {"reportManufacturer", Protocol::Smp, Audience(expanders | enclosures), reportManufacturer, "\x40\x01",
     4},
    {"discover", Protocol::Smp, expanders, discover, "\x40\x10", 12},
};

}  // namespace

Answer answer(Domain const& domain, Target const* target, Protocol protocol, std::span<uint8_t const> bytes) {
    std::string_view const text(reinterpret_cast<char const*>(bytes.data()), bytes.size());
    auto const* const request = std::ranges::find_if(requests, [&](Request const& each) {
        return each.protocol == protocol && each.length == text.size() && text.starts_with(each.start);
    });
    if (request == std::end(requests)) {
        return {};
    }
    if (!target || !(request->audience & audienceOf(*target))) {
        return {request->name, std::nullopt};
    }
    Reply reply = request->reply({domain, *target, target->description, bytes});
    size_t wanted = 0;
    for (uint8_t const byte : bytes.subspan(request->wantedAt, request->wantedWidth)) {
        wanted = wanted << 8 | byte;
    }
    if (reply && request->wantedWidth > 0 && reply->size() > wanted) {
        reply->resize(wanted);
    }
    return {request->name, reply};
}

}  // namespace sim::sas
