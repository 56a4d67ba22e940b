/*
 * Reads the management processor over its channel and turns the answered packets into one mpData.
 * gatherData() asks for five packets within one opening of the channel; the full record needs the
 * lot, otherwise an empty one stands in, and the PCI functions are added in either case. The
 * update methods open the channel for a single packet and change just the part of the record that
 * it covers. A fresh MPIFMRI serves each operation, so no open channel is carried from one to the
 * next.
 */
#include <algorithm>
#include <bit>
#include <ctime>
#include <memory>
#include <new>

#include "MPMRI/MPIFMRI.h"
#include "MakerIds.h"
#include "ManagedResourceAdapters/MPMRA/ChannelPackets.h"
#include "ManagedResourceAdapters/MPMRA/MPMRA.h"
#include "PCIMRA/PCIMRA.h"

namespace {

/// All that a record is made of.
struct Responses {
    pkt_8002 processor;
    pkt_8032 nic;
    pkt_8067 state;
    pkt_806E license;
    pkt_805D security;
};

class MPMRAMPIF final : public MPMRA {
  public:
    explicit MPMRAMPIF(Logger& logger) : MPMRA(logger) {}
    int setOSHostNameInMP(std::string const& name) override;

  private:
    void gatherData() override;
    void getUpdatedMPNicStatus(mpNICCondEnum& condition) override;
    int updateMPStatus(mpData& record) override;
    int updateMPFW(mpData& record) override;

    /// Null when there is no memory for it.
    std::unique_ptr<MPIFMRI> makeChannel() {
        return std::unique_ptr<MPIFMRI>(new (std::nothrow) MPIFMRI(_log));
    }
    void getMPS(MPIFMRI& channel);
    void fillData(mpData& record, Responses const&);
    void fillDataVigro(mpData& record, Responses const&);
    void fillPCIData(mpData& record);
    void addPCIFunction(mpData& record, PCIDeviceMRADataObject const& device);
    void getMPFW(pkt_8002 const&, mpData& record);
    void setMPHostName(std::string const& name, MPIFMRI& channel);
};

template <typename Packet>
bool ask(MPIFMRI& channel, Packet& response) {
    // The request is eight zero bytes. The packet's type supplies the command and the buffer for
    // the answer, and the channel must be open already.
    uint8_t header[8] = {};
    return channel.getResponse(Packet::command, header, sizeof header, response.bytes, sizeof response.bytes);
}

/// Opens the channel for one request.
template <typename Packet>
bool askOnce(MPIFMRI& channel, Packet& response) {
    // When opening fails there is nothing to close, so closeMP() is reached just after a
    // successful openMP().
    if (!channel.openMP()) {
        return false;
    }
    bool const answered = ask(channel, response);
    channel.closeMP();
    return answered;
}

// A processor that fails this has answered all the same: getMPS() calls it reduced, not missed,
// since asking again would bring no more.
bool hasFullRecord(pkt_8002 const& processor) {
    return processor.hardwareVersion() >= 2 && processor.isFull();
}

mpTypeEnum typeOf(pkt_8002 const& processor) {
    // Hardware version 2 settles the type by itself; the generation counts just for other
    // versions.
    if (processor.hardwareVersion() == 2) {
        return MP_TYPE_INTEGRATED_2;
    }
    switch (processor.generation()) {
        case 3:
            return MP_TYPE_INTEGRATED_3;
        case 4:
            return MP_TYPE_INTEGRATED_4;
        default:
            return MP_TYPE_NONE;
    }
}

// The order of the checks sets the precedence: a disabled NIC is reported as such even if its test
// failed or it uses the host's interface, and a failed test outweighs the link state.
mpNICCondEnum conditionOf(pkt_8032 const& nic, bool selfTestFailed) {
    if (!nic.isEnabled()) {
        return MP_NIC_DISABLED;
    }
    if (nic.usesHostInterface()) {
        return MP_NIC_NOT_IN_USE;
    }
    if (selfTestFailed) {
        return MP_NIC_FAILED;
    }
    switch (nic.linkState()) {
        case 2:
            return MP_NIC_OK;
        case 3:
            return MP_NIC_FAILED;
        case 4:
            return MP_NIC_DISCONNECTED;
        default:
            return MP_NIC_UNKNOWN;
    }
}

/// The lowest bit counts.
mpActivLicenseEnum kindOf(pkt_806E const& license) {
    // Only the low four bits are looked at. Kinds 12 is binary 1100, whose lowest set bit is
    // number 2, so the result is 2 + 2 = 4. The check for 0 is needed because countr_zero(0) is 32
    // and would give 34.
    uint32_t const kinds = license.licenseKinds() & 0xF;
    return kinds == 0 ? MP_LICENSE_UNKNOWN : mpActivLicenseEnum{2 + std::countr_zero(kinds)};
}

std::string inGroupsOfFive(std::string const& key) {
    std::string result;
    // "ABCDEFGHIJK" becomes "ABCDE-FGHIJ-K": substr() cuts the last group short, and the hyphen
    // goes before a group, so none trails.
    for (size_t i = 0; i < key.size(); i += 5) {
        result += (i == 0 ? "" : "-") + key.substr(i, 5);
    }
    return result;
}

void cleanStr(std::string& text) {
    // Keeps printable ASCII. Bytes from 0x80 up go whether char is signed, when they are negative
    // and below 0x20, or unsigned, when they are above 0x7E.
    std::erase_if(text, [](char c) { return c < 0x20 || c > 0x7E; });
}

// Shared by the full fill and the status update. It runs just after the processor has answered,
// which is why it clears the interface error.
void fillStatus(mpData& record, pkt_8002 const& processor) {
    record.mpInterfaceError = false;
    record.mpHackerAttemptThresholdExceeded = processor.loginThresholdExceeded();
    record.mpSelfTestError = processor.selfTestErrors();
}

}  // namespace

int MPMRAMPIF::setOSHostNameInMP(std::string const& name) {
    _log.info("setOSHostNameInMP()");
    auto const channel = makeChannel();
    if (!channel) {
        return 3;
    }
    // What happens on the channel is logged but not returned, so 0 doesn't prove that the name was
    // stored.
    setMPHostName(name, *channel);
    return 0;
}

void MPMRAMPIF::setMPHostName(std::string const& name, MPIFMRI& channel) {
    _log.info("Setting host name to %s in MP", name.c_str());
    if (!channel.openMP()) {
        return;
    }
    // The name is one part of a larger block, so the block is read first, changed in place and
    // sent back whole. Sending it without the read would overwrite the other fields.
    pkt_8004 information;
    if (!ask(channel, information) || !information.succeeded()) {
        _log.error("Failed to get server info");
    } else {
        information.setServerName(name);
        pkt_8005 response;
        if (!channel.getResponse(response.command, information.bytes, sizeof information.bytes,
                                 response.bytes, sizeof response.bytes) ||
            !response.succeeded()) {
            _log.error("Failed to set server info");
        }
    }
    // Reached after failed requests too, as the channel is open from here up.
    channel.closeMP();
}

void MPMRAMPIF::gatherData() {
    if (auto const channel = makeChannel()) {
        getMPS(*channel);
    }
}

void MPMRAMPIF::getMPS(MPIFMRI& channel) {
    _log.info("Getting MP information");
    _records.clear();
    Responses responses;
    bool complete = false;
    bool reduced = false;
    if (channel.openMP()) {
        complete = ask(channel, responses.processor);
        reduced = complete && !hasFullRecord(responses.processor);
        // `&=` still makes the request when an earlier one failed, which `&&` would skip.
        // `complete` ends true only if the five packets were answered.
        complete &= ask(channel, responses.nic);
        complete &= ask(channel, responses.state);
        complete &= ask(channel, responses.license);
        bool const security = ask(channel, responses.security);
        complete &= security;
        _log.info("security %d hacker threshold %d", security,
                  security ? responses.security.loginThreshold() : 0);
        channel.closeMP();
    }
    // Set when a new attempt may help. Processor answered in full but NIC silent: true. Channel
    // not opened: true. Processor answered with a reduced record: false, even if other packets
    // failed.
    _answerMissed = !complete && !reduced;
    mpData record;
    if (complete) {
        fillData(record, responses);
    } else {
        fillDataEmpty(record);
    }
    // Done for an empty record as well, since the PCI data doesn't come over the channel.
    fillPCIData(record);
    _records.push_back(std::move(record));
}

void MPMRAMPIF::fillData(mpData& record, Responses const& responses) {
    _log.info("Filling MP");
    if (!hasFullRecord(responses.processor)) {
        fillDataEmpty(record);
    } else {
        fillDataVigro(record, responses);
    }
}

void MPMRAMPIF::fillDataVigro(mpData& record, Responses const& responses) {
    _log.info("Filling Vigro MP");
    // The names bind by position, so they must follow the order of the fields in Responses.
    auto const& [processor, nic, state, license, security] = responses;
    constexpr uint32_t nicTestFailed = 1 << 11;

    record.mpType = typeOf(processor);
    record.mpEnabled = state.processorIsEnabled() ? MP_ENABLED : MP_DISABLED;
    // A disabled processor makes the NIC disabled whatever the NIC packet says. The update in
    // getUpdatedMPNicStatus() doesn't see the processor's state and can therefore give another
    // condition.
    record.mpNICCondition = state.processorIsEnabled()
                                ? conditionOf(nic, processor.selfTestErrors() & nicTestFailed)
                                : MP_NIC_DISABLED;
    if (record.mpNICCondition == MP_NIC_OK) {
        record.mpProtocols = {mpProtoEnum{0}};
        record.mpIPv4Addr = nic.address();
        record.mpIPv4SubnetMask = nic.subnetMask();
        record.mpIPv4GatewayAddr = nic.gateway();
    } else {
        record.mpIPv4Addr = "0.0.0.0";
    }
    record.mpURL = "https://" + record.mpIPv4Addr;
    record.mpPermanentAddr = macText(nic.mac());
    record.mpHostName = nic.hostName();
    record.mpUID = processor.uid();
    // The identifier may hold control or non-ASCII bytes, which would otherwise reach the callers.
    cleanStr(record.mpUID);
    record.mpHWVer = processor.hardwareVersion();
    getMPFW(processor, record);
    if (license.hasLicense()) {
        record.mpLicense = kindOf(license);
        // The hyphens are added here; the processor delivers the key without them. Keep the key
        // out of the log.
        record.mpLicenseKey = inGroupsOfFive(license.licenseKey());
    } else {
        record.mpLicense = MP_LICENSE_NONE;
    }
    fillStatus(record, processor);
    record.mpHackerAttemptThreshold = security.loginThreshold();
}

void MPMRAMPIF::getMPFW(pkt_8002 const& processor, mpData& record) {
    // The date is packed into 32 bits, from the seconds in the lowest bits to the year in the
    // highest.
    uint32_t const packed = processor.firmwareDate();
    // Takes the bits `first` to `last`, both included. For 22 to 25 the mask is (2 << 3) - 1 = 15.
    // Shifting 2 rather than 1 accounts for the last bit.
    auto const bits = [packed](int first, int last) {
        return static_cast<int>(packed >> first & ((2U << (last - first)) - 1));
    };
    std::tm date{};
    date.tm_sec = bits(0, 5);
    date.tm_min = bits(6, 11);
    date.tm_hour = bits(12, 16);
    date.tm_mday = bits(17, 21);
    // The packed month counts from 1 and tm_mon from 0, so 7 becomes 6, July.
    date.tm_mon = bits(22, 25) - 1;
    // The packed year counts from 1990 and tm_year from 1900: 21 becomes 111, the year 2011. Six
    // bits reach to 2053.
    date.tm_year = 90 + bits(26, 31);
    // Leaves it to mktime to find out whether summer time held, as the packed date doesn't say.
    // The date is taken as local time.
    date.tm_isdst = -1;
    record.mpDate = std::mktime(&date);

    char version[8];
    // The minor number has at least two digits: major 1 and minor 5 give "1.05", so that it
    // differs from "1.50".
    std::snprintf(version, sizeof version, "%u.%02u", processor.firmwareMajor(), processor.firmwareMinor());
    record.mpFWVer = version;
    _log.info("mpFWVer is %s", version);
}

void MPMRAMPIF::fillPCIData(mpData& record) {
    _log.info("Getting MP PCI Data");
    std::unique_ptr<PCIDeviceMRA> const adapter(pciDeviceMRAFactory(_log));
    _log.info("after PCI Device MRA factory");
    if (!adapter) {
        _log.info("create PCI Device MRA Factory failed");
        return;
    }
    // The code with which the PCI adapter ends its list; it is not a failure.
    constexpr int end = 2;
    PCIDeviceMRADataObject* device = nullptr;
    _log.info("calling getFirst PCI Device MRA");
    int result = adapter->getFirstData(false, device);
    if (result != 0 && result != end) {
        _log.info("getFirst PCI Device MRA failed");
    }
    // `device` is dereferenced just while the last result was 0, so its initial null is not
    // reached.
    while (result == 0) {
        addPCIFunction(record, *device);
        result = adapter->getNextData(false, device);
    }
    if (result != end) {
        _log.info("getNext PCI Device MRA failed");
    }
}

void MPMRAMPIF::addPCIFunction(mpData& record, PCIDeviceMRADataObject const& device) {
    uint16_t vendor = 0;
    uint16_t subDevice = 0;
    if (device.getVendorId(vendor) != 0 || device.getSubsystemId(subDevice) != 0) {
        _log.info("get PCI Vendor and subDevice MRA failed");
        return;
    }
    // Vendor and subsystem must match within the same entry. A device of the maker with another
    // subsystem id is left out.
    if (std::ranges::none_of(managementProcessorIds, [&](managementProcessorId_t const& id) {
            return id.vendor == vendor && id.subDevice == subDevice;
        })) {
        return;
    }
    _log.info("found Vigro PCI Device");
    MP_PCIData address{};
    if (device.getPCITuple(address.domain, address.bus, address.device, address.function) != 0) {
        _log.info("getPCITuple PCI Device MRA failed");
        return;
    }
    _log.info("getPCITuple worked");
    record.pciInfo.push_back(address);
    _log.info("formatted PCI ID %04x:%02x:%02d.%d", address.domain, address.bus, address.device,
              address.function);
}

int MPMRAMPIF::updateMPStatus(mpData& record) {
    _log.info("updateMPStatus()");
    auto const channel = makeChannel();
    if (!channel) {
        return 3;
    }
    pkt_8002 processor;
    // Silence is itself a status: it sets the interface error, keeps the older values and still
    // returns 0, so that the caller takes the flag over. Just a missing channel object gives 3.
    if (askOnce(*channel, processor)) {
        fillStatus(record, processor);
    } else {
        record.mpInterfaceError = true;
    }
    return 0;
}

int MPMRAMPIF::updateMPFW(mpData& record) {
    _log.info("updateMPFW()");
    auto const channel = makeChannel();
    pkt_8002 processor;
    // The null check must come first, as askOnce() is handed the dereferenced channel. On 3 the
    // record is unchanged.
    if (!channel || !askOnce(*channel, processor)) {
        return 3;
    }
    getMPFW(processor, record);
    return 0;
}

void MPMRAMPIF::getUpdatedMPNicStatus(mpNICCondEnum& condition) {
    _log.info("Getting updated MP Nic Status: initial NIC Condition %d", condition);
    auto const channel = makeChannel();
    if (!channel) {
        _log.info("MPIFMRI failed!");
        return;
    }
    pkt_8032 nic;
    if (askOnce(*channel, nic)) {
        // The NIC packet doesn't carry the self-test result, so false is passed, and a NIC
        // gathered as failed by its test may come back with its link state instead. Without an
        // answer `condition` keeps its value.
        condition = conditionOf(nic, false);
    }
    _log.info("Returning NIC Condition %d", condition);
}

MPMRA* mpMRAFactoryMPIF(Logger& logger) {
    logger.info("Creating MPMRAMPIF from factory");
    return new MPMRAMPIF(logger);
}
