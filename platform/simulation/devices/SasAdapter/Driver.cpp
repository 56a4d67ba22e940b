// What the adapters themselves answer, at their control nodes and the SCSI generic nodes.

#include <scsi/sg.h>

#include <cerrno>
#include <cstdio>
#include <cstring>

#include "Machine/Bytes.h"
#include "Machine/Impl.h"
#include "Machine/Machine.h"
#include "MakerIds.h"
#include "devices/SasAdapter/Domain.h"

namespace sim::sas {
namespace {

constexpr uint32_t refused = 1;

template <size_t size>
void put(char (&field)[size], std::string const& text) {
    text.copy(field, size);
}

/// One request at a control node. It is answered in a copy of the caller's buffer, which may be shorter than
/// its structure: no more than the caller has room for goes back.
class Call {
  public:
    Call(json const& adapter, CsmiHeader const& header)
        : domain(adapter), _size(sizeof(header) + header.length) {
        auto const* const bytes = reinterpret_cast<uint8_t const*>(&header);
        _buffer.assign(bytes, bytes + _size);
        _buffer.resize(std::max(_size, sizeof(CsmiRaidConfig)));
    }

    Domain const domain;

    template <typename Structure>
    Structure& as() {
        return *reinterpret_cast<Structure*>(_buffer.data());
    }
    /// The caller's buffer from there on.
    std::span<uint8_t> from(size_t offset) {
        return std::span(_buffer).first(_size).subspan(std::min(offset, _size));
    }
    void refuse() { as<CsmiHeader>().returnCode = refused; }

    /// What the description says of this request to that element; it takes effect in `finish`.
    json const& about(json const& element, char const* name) {
        json const& own = part(part(element, "answers"), name);
        _change = own.empty() ? &part(part(domain.adapter, "answers"), name) : &own;
        return *_change;
    }
    /// Where the "bytes" of the change count from.
    void replyStartsAt(size_t offset) { _replyAt = offset; }

    int finish(void* callersBuffer) {
        if (int const error = _change->value("errno", 0)) {
            return -error;
        }
        auto& header = as<CsmiHeader>();
        header.returnCode = _change->value("returnCode", header.returnCode);
        std::span const room = from(_replyAt);
        Bytes reply(room.begin(), room.end());
        overwrite(reply, part(*_change, "bytes"));
        std::copy_n(reply.begin(), room.size(), room.begin());
        std::memcpy(callersBuffer, _buffer.data(), _size);
        return 0;
    }

  private:
    size_t const _size;
    Bytes _buffer;
    json const* _change = nullptr;
    size_t _replyAt = 0;
};

// ---- The controller and its phys

void controllerConfig(Call& call) {
    json const& adapter = call.domain.adapter;
    json const& pci = part(adapter, "pci");
    auto& reply = call.as<CsmiControllerConfig>();
    reply.boardId = MAKER_BOARD_ID(std::stoul(adapter.value("subsystemId", "0"), nullptr, 16));
    reply.busType = 3;
    reply.bus = pci.value("bus", uint8_t(0));
    reply.device = pci.value("device", uint8_t(0));
    reply.function = pci.value("function", uint8_t(0));
    put(reply.serialNumber, adapter.value("serialNumber", ""));
    reply.firmware = adapter.value("firmware", CsmiControllerConfig::Version{});
    reply.bios = adapter.value("bios", CsmiControllerConfig::Version{});
}

void controllerStatus(Call& call) {
    call.as<CsmiControllerStatus>().status = call.domain.adapter.value("status", 1U);
}

void phyInfo(Call& call) {
    auto& reply = call.as<CsmiPhyInfo>();
    reply.numberOfPhys =
        std::min<uint8_t>(call.domain.adapter.value("phys", uint8_t(8)), std::size(reply.phys));
    for (uint8_t phy = 0; phy < reply.numberOfPhys; phy++) {
        CsmiPhyEntry& entry = reply.phys[phy];
        entry.identify.deviceType = 0x10;
        entry.identify.sasAddress = addressOf(call.domain.adapter);
        entry.identify.phyIdentifier = entry.portIdentifier = phy;
        if (Target const* const attached = call.domain.onPhy("", phy)) {
            entry.linkRate = 9;
            entry.attached = attached->identify();
        }
    }
}

void carrierInfo(Call& call) {
    auto& reply = call.as<CsmiCarrierInfo>();
    reply.supported = call.domain.adapter.contains("carrier");
    reply.authentication = call.domain.adapter.value("carrier", uint8_t(0));
}

void readI2C(Call& call) {
    auto& reply = call.as<CsmiReadI2C>();
    Bytes const data = call.domain.adapter.value("carrierData", Bytes());
    std::copy_n(data.begin(), std::min<size_t>({data.size(), reply.length, sizeof(reply.data)}), reply.data);
}

// ---- RAID sets

struct RaidLevel {
    char const* name;
    uint8_t type;
    size_t toleratedFailures;
};
constexpr RaidLevel raidLevels[] = {{"0", 1, 0}, {"1", 2, 1},  {"10", 3, 1},
                                    {"5", 4, 1}, {"15", 5, 3}, {"volume", 8, 0}};

/// The names of a set's drives, each with its usage.
std::vector<std::pair<std::string, uint8_t>> drivesOf(json const& set) {
    std::vector<std::pair<std::string, uint8_t>> drives;
    for (json const& name : part(set, "members")) {
        drives.emplace_back(name, 1);
    }
    for (json const& name : part(set, "spares")) {
        drives.emplace_back(name, 2);
    }
    return drives;
}

void raidInfo(Call& call) {
    auto& reply = call.as<CsmiRaidInfo>();
    json const& sets = part(call.domain.adapter, "raidSets");
    reply.raidSets =
        static_cast<uint32_t>(std::ranges::count_if(sets, [](json const& set) { return !set.empty(); }));
    reply.maxDrivesPerSet = call.domain.adapter.value("drivesPerSet", 12U);
}

void raidConfig(Call& call) {
    enum DriveStatus : uint8_t { driveOk, driveRebuilding, driveFailed, driveDegraded };
    enum SetStatus : uint8_t { setOk, setDegraded, setRebuilding, setFailed };
    auto& reply = call.as<CsmiRaidConfig>();
    json const& set = part(part(call.domain.adapter, "raidSets"), std::to_string(reply.raidSetIndex));
    auto const* const level = std::ranges::find(raidLevels, set.value("raid", ""), &RaidLevel::name);
    call.about(set, "raidConfig");
    if (level == std::end(raidLevels)) {
        return call.refuse();
    }
    size_t failed = 0;
    size_t rebuilding = 0;
    for (auto const& [name, usage] : drivesOf(set)) {
        json const& drive = part(part(call.domain.adapter, "drives"), name);
        DriveStatus const status = !call.domain.named(Target::Drive, name) || drive.value("failed", false)
                                       ? driveFailed
                                   : drive.value("rebuilding", false) ? driveRebuilding
                                   : drive.value("degraded", false)   ? driveDegraded
                                                                      : driveOk;
        failed += usage == 1 && status == driveFailed;
        rebuilding += status == driveRebuilding;
        CsmiRaidDrive& entry = reply.drives[reply.driveCount++ % std::size(reply.drives)];
        put(entry.model, drive.value("model", ""));
        put(entry.firmware, drive.value("firmware", ""));
        put(entry.serialNumber, "  " + drive.value("serialNumber", ""));
        entry.sasAddress = addressOf(drive);
        entry.status = static_cast<CsmiRaidDrive::Status>(status);
        entry.usage = static_cast<CsmiRaidDrive::Usage>(usage);
    }
    SetStatus const status = failed > level->toleratedFailures ? setFailed
                             : rebuilding > 0                  ? setRebuilding
                             : failed > 0                      ? setDegraded
                                                               : setOk;
    reply.capacityMB = set.value("megabytes", 0U);
    reply.stripeSize = set.value("stripeSize", 64U);
    reply.raidType = static_cast<CsmiRaidConfig::Type>(level->type);
    reply.status = static_cast<CsmiRaidConfig::Status>(set.value("status", uint8_t(status)));
    reply.information = set.value("progress", uint8_t(0));
}

// ---- SCSI addresses

struct ScsiTarget {
    int peripheralType;
    std::vector<json const*> devices;
};

std::optional<ScsiTarget> scsiTarget(Domain const& domain, int number) {
    for (json const& set : part(domain.adapter, "raidSets")) {
        if (!set.empty() && set.value("target", -1) == number) {
            ScsiTarget volume{0, {}};
            for (auto const& drive : drivesOf(set)) {
                volume.devices.push_back(&part(part(domain.adapter, "drives"), drive.first));
            }
            return volume;
        }
    }
    for (Target const& target : domain.targets) {
        if (target.description.value("target", -1) == number) {
            constexpr int typeByKind[] = {0, 1, 31, 13};
            return ScsiTarget{typeByKind[target.kind], {&target.description}};
        }
    }
    return std::nullopt;
}

void location(Call& call) {
    auto& reply = call.as<CsmiLocation>();
    auto const target = scsiTarget(call.domain, reply.target);
    if (!target || reply.identifierLength != 96) {
        return call.refuse();
    }
    for (json const* device : target->devices) {
        CsmiLocationIdentifier& identifier = reply.identifiers[reply.count++ % std::size(reply.identifiers)];
        identifier.flags = device->contains("bay") ? 0x21 : 0x01;
        identifier.sasAddress = addressOf(*device);
        identifier.bay = device->value("bay", uint8_t(0));
        identifier.carrierSelector = device->value("phy", uint8_t(0));
    }
}

// ---- What is passed on to a device

struct Outcome {
    uint8_t status;
    uint32_t bytes;
};

template <typename PassThru>
Outcome passOn(Call& call, Protocol protocol, std::span<uint8_t const> request, size_t dataAt,
               size_t dataLength) {
    constexpr uint8_t noDestination = 3;
    constexpr uint8_t rejected = 2;
    auto& passThru = call.as<PassThru>();
    Target const* const target = call.domain.at(passThru.destination.sasAddress);
    Answer const answered = answer(call.domain, target, protocol, request);
    json const& change = call.about(target ? target->description : call.domain.adapter, answered.name);
    call.replyStartsAt(dataAt);
    std::span const room = call.from(dataAt);
    Bytes const reply = answered.reply.value_or(Bytes());
    size_t const length = std::min({reply.size(), room.size(), dataLength});
    std::copy_n(reply.begin(), length, room.begin());
    passThru.connectionStatus = change.value("connection", target ? uint8_t(0) : noDestination);
    return {change.value("status", answered.reply || !target ? uint8_t(0) : rejected),
            static_cast<uint32_t>(length)};
}

void sspPassThru(Call& call) {
    auto& request = call.as<CsmiSspPassThru>();
    if (request.flags != 1 || request.cdbLength > request.cdb.size()) {
        return call.refuse();
    }
    Outcome const outcome = passOn<CsmiSspPassThru>(
        call, Protocol::Ssp, {request.cdb.data(), request.cdbLength}, sizeof(request), request.dataLength);
    request.scsiStatus = outcome.status;
    request.dataBytes = outcome.bytes;
}

void stpPassThru(Call& call) {
    auto& request = call.as<CsmiStpPassThru>();
    if (request.flags != 0x11) {
        return call.refuse();
    }
    Outcome const outcome =
        passOn<CsmiStpPassThru>(call, Protocol::Stp, request.commandFis, sizeof(request), request.dataLength);
    request.dataBytes = outcome.bytes;
    if (outcome.status != 0) {
        call.refuse();
    }
}

void smpPassThru(Call& call) {
    auto& request = call.as<CsmiSmpPassThru>();
    if (request.requestLength > sizeof(request.request)) {
        return call.refuse();
    }
    Outcome const outcome =
        passOn<CsmiSmpPassThru>(call, Protocol::Smp, {request.request, request.requestLength},
                                offsetof(CsmiSmpPassThru, response), sizeof(request.response));
    request.response[2] = outcome.status;
    request.responseBytes = outcome.bytes;
}

// ---- The nodes

/// Of what is answered with its "bytes" alone.
void nothing(Call&) {}

constexpr struct Request {
    uint32_t code;
    char const* name;
    size_t leastSize;
    void (*answer)(Call&);
} requests[] = {
    {0xCC770001, "driverInfo", 196, nothing},
    {0xCC770002, "controllerConfig", 200, controllerConfig},
    {0xCC770003, "controllerStatus", 56, controllerStatus},
    {0xCC77000A, "raidInfo", 120, raidInfo},
    {0xCC77000B, "raidConfig", 192, raidConfig},
    {0xCC770014, "phyInfo", 2072, phyInfo},
    {0xCC770017, "smpPassThru", 2084, smpPassThru},
    {0xCC770018, "sspPassThru", 364, sspPassThru},
    {0xCC770019, "stpPassThru", 160, stpPassThru},
    {0xCC770020, "sataSignature", 44, nothing},
    {0xCC770021, "scsiAddress", 40, nothing},
    {0xCC770022, "deviceAddress", 40, nothing},
    {0xCC770024, "connectorInfo", 1172, nothing},
    {0xCC770025, "location", 124, location},
    {0xCC770026, "carrierInfo", 56, carrierInfo},
    {0xCC770028, "readI2C", 540, readI2C},
};
constexpr uint32_t hostInfoCode = 0x80645A14;

class SasNode final : public Device {
  public:
    explicit SasNode(json node) : _node(std::move(node)) {}

    int ioctl(unsigned long request, void* argument) override {
        try {
            auto const machine = Machine::current();
            json const adapters = machine ? machine->get("/sasAdapters") : json();
            auto const code = static_cast<uint32_t>(request);
            return _node.contains("control") ? control(adapters, code, argument)
                                             : generic(adapters, code, argument);
        } catch (std::exception const& e) {
            std::fprintf(stderr, "/sasAdapters of the machine's description: %s\n", e.what());
            return -EIO;
        }
    }

  private:
    int control(json const& adapters, uint32_t code, void* argument) const {
        auto const* const request = std::ranges::find(requests, code, &Request::code);
        if (request == std::end(requests) && code != hostInfoCode) {
            return -ENOTTY;
        }
        // Requests of both kinds begin with it.
        uint32_t const number = *static_cast<uint32_t const*>(argument);
        auto const adapter = std::ranges::find_if(adapters, [&](json const& each) {
            return !each.empty() && each.value("control", 0) == _node.at("control") &&
                   each.value("number", 0U) == number;
        });
        if (adapter == adapters.end()) {
            return -ENODEV;
        }
        if (code == hostInfoCode) {
            static_cast<SasHostInfo*>(argument)->hostNumber = adapter->value("host", uint16_t(0));
            return -part(part(*adapter, "answers"), "hostInfo").value("errno", 0);
        }
        auto const& header = *static_cast<CsmiHeader const*>(argument);
        if (sizeof(header) + header.length < request->leastSize || header.timeout == 0) {
            return -EINVAL;
        }
        Call call(*adapter, header);
        call.about(*adapter, request->name);
        request->answer(call);
        return call.finish(argument);
    }

    int generic(json const& adapters, uint32_t code, void* argument) const {
        if (code != SG_GET_SCSI_ID) {
            return -ENOTTY;
        }
        size_t const index = _node.value("adapter", size_t(0));
        int const number = _node.value("target", 0);
        auto const target =
            index < adapters.size() ? scsiTarget(Domain(adapters[index]), number) : std::nullopt;
        if (!target) {
            return -ENODEV;
        }
        auto& address = *static_cast<sg_scsi_id*>(argument);
        address = {};
        address.host_no = adapters[index].value("host", 0);
        address.scsi_id = number;
        address.scsi_type = target->peripheralType;
        return 0;
    }

    json const _node;
};

[[maybe_unused]] bool const registered = [] {
    Machine::registerDriver("sasAdapter", [](Machine& machine, std::string const& path) {
        return std::make_shared<SasNode>(machine.get(devicePointer(path).to_string()));
    });
    return true;
}();

}  // namespace
}  // namespace sim::sas
