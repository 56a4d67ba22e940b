/*
 * Gathers management processor records through the BMC library, one for each LAN channel, and
 * renews a firmware version on request. An operation that needs the hardware puts a Connection on
 * the stack, checks its result and reads the filled BMC_t while the connection lives. Records hold
 * copies and so outlive it. The host name, NIC and status operations don't reach the BMC and leave
 * what they are given unchanged.
 */
#include "Brivo/brivo.h"
#include "MakerIds.h"
#include "ManagedResourceAdapters/MPMRA/MPMRA.h"
#include "ManagedResourceAdapters/Texts.h"

namespace {

// Ties the open BMC to a scope, so that early returns close it too. Check `result` before reading
// `bmc`: 0 means open, another value is an error for BMC_strerror.
class Connection {
  public:
    Connection() : result(BMC_open(&bmc, 0, 2)) {}
    ~Connection() {
        if (result == 0) {
            BMC_close(&bmc);
        }
    }
    // A copy would close the same BMC a second time.
    Connection(Connection const&) = delete;
    Connection& operator=(Connection const&) = delete;

    // Must stay declared before `result`, whose initializer calls BMC_open to fill it.
    BMC_t bmc;
    int const result;
};

class MPMRABrivo final : public MPMRA {
  public:
    explicit MPMRABrivo(Logger& logger) : MPMRA(logger) {}

    int setOSHostNameInMP(std::string const&) override {
        _log.info("setOSHostNameInMP()");
        return 0;
    }

  private:
    void gatherData() override;
    void getUpdatedMPNicStatus(mpNICCondEnum& condition) override {
        _log.info("Getting updated MP Nic Status: initial NIC Condition %d", condition);
    }
    int updateMPStatus(mpData& record) override {
        _log.info("updateMPStatus()");
        if (record.mpEnabled == MP_ENABLED) {
            _log.info("mpEnabled");
        }
        return 0;
    }
    int updateMPFW(mpData& record) override;
};

constexpr uint8_t kindIpmiOnly = 18;

// The product decides before the controller kind: productKX420t with kind 18 is still
// MP_TYPE_STALWART_INTEGRATED_2, while an unlisted product of the maker with kind 18 is
// MP_TYPE_IPMI_ONLY. Another manufacturer's product id isn't looked at.
mpTypeEnum typeOf(BMC_t const& bmc) {
    if (bmc.manufacturerId != makerManufacturerId) {
        return MP_TYPE_STALWART_INTEGRATED_1;
    }
    switch (bmc.productId) {
        case productKX410t:
        case productKX420t:
            return MP_TYPE_STALWART_INTEGRATED_2;
        case productStalwart1:
        case productStalwart2:
            return MP_TYPE_STALWART;
        default:
            return bmc.controllerKind == kindIpmiOnly ? MP_TYPE_IPMI_ONLY : MP_TYPE_STALWART_INTEGRATED_1;
    }
}

/// Empty when there is none.
std::string firmwareVersion(BMC_t const& bmc) {
    for (uint32_t i = 0; i < bmc.firmwareCount; i++) {
        BMC_firmware const& firmware = bmc.firmware[i];
        std::string const name = boundedText(firmware.name);
        // The first match wins. A "Vigro" entry with the flags {0, 1} is passed over; with {1, 1}
        // or {0, 0} it is taken.
        if ((name.starts_with("MP") || name.starts_with("Vigro") || name.starts_with("BMC")) &&
            (firmware.imageFlags[1] == 0 || firmware.imageFlags[0] == 1)) {
            return boundedText(firmware.version);
        }
    }
    return {};
}

std::string dotted(uint8_t const (&address)[4]) {
    return ipv4Text(address[0], address[1], address[2], address[3]);
}

}  // namespace

void MPMRABrivo::gatherData() {
    _records.clear();
    // One record for all channels: what a channel doesn't say stays as the one before has said it.
    mpData record;
    Connection const connection;
    BMC_t const& bmc = connection.bmc;
    // A failed open yields one empty record, whereas an open BMC without LAN channels yields no
    // record.
    if (connection.result != 0) {
        _log.error("BMC_open failed: %s", BMC_strerror(connection.result));
        fillDataEmpty(record);
        _records.push_back(record);
        return;
    }
    record.mpNICCondition = MP_NIC_OK;
    record.mpFWVer = firmwareVersion(bmc);
    record.mpType = typeOf(bmc);
    record.mpProtocols = {mpProtoEnum{0}, mpProtoEnum{2}};
    if (record.mpType == MP_TYPE_STALWART_INTEGRATED_2) {
        record.mpProtocols.push_back(mpProtoEnum{1});
    }
    // The maker's controllers of kind 18 get a URL built from the address, even if the channel
    // brings one of its own.
    bool const reportsUrl = bmc.manufacturerId != makerManufacturerId || bmc.controllerKind != kindIpmiOnly;
    for (uint32_t i = 0; i < bmc.lanChannelCount; i++) {
        BMC_LAN_channel const& channel = bmc.lanChannels[i];
        record.mpEnabled = channel.state == 2 ? MP_ENABLED : MP_DISABLED;
        record.mpUID = record.mpPermanentAddr = macText(channel.mac);
        record.mpIPv4Addr = dotted(channel.address);
        record.mpIPv4SubnetMask = dotted(channel.subnetMask);
        record.mpIPv4GatewayAddr = dotted(channel.gateway);
        // A name of one character, such as "-", counts as none, so the name from an earlier
        // channel stays.
        if (std::string const name = boundedText(channel.hostName); name.size() > 1) {
            record.mpHostName = name;
        }
        std::string const url = boundedText(channel.url);
        record.mpURL = reportsUrl && url.size() > 1 ? url : "https://" + boundedText(channel.addressText);
        _records.push_back(record);
    }
}

int MPMRABrivo::updateMPFW(mpData& record) {
    std::string version;
    {
        Connection const connection;
        if (connection.result != 0) {
            _log.error("BMC_open failed: %s", BMC_strerror(connection.result));
            return 3;
        }
        // Without a LAN channel gatherData() makes no record either, so the version then counts as
        // unread.
        if (connection.bmc.lanChannelCount > 0) {
            version = firmwareVersion(connection.bmc);
        }
    }
    if (!version.empty()) {
        record.mpFWVer = version;
    }
    _log.info("updateMPFW():  MPFWVer is %s", record.mpFWVer.c_str());
    return version.empty() ? 3 : 0;
}

MPMRA* mpMRAFactoryBrivo(Logger& logger) {
    logger.info("Creating MPMRABrivo from factory");
    return new MPMRABrivo(logger);
}
