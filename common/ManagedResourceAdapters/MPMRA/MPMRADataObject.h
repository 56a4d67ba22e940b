/*
 * Holds the record of one management processor and the object through which callers read it. The
 * record enters an MPMRADataObject as a whole by setMPData(), or value by value through the other
 * setters, and leaves it by getters that copy into the caller's variable. Two private helpers do
 * most of the copying, and the choice between them decides whether a getter can answer 1. The
 * object shares no state with the record it was filled from, so later changes there don't show
 * here.
 */
#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "Logger/Logger.h"

// No enumerator is 0, so a record that nothing has filled reads as neither enabled nor disabled.
enum mpEnabledEnum : int32_t { MP_ENABLED = 2, MP_DISABLED = 3 };

// These codes are not the link states that the channel reports: link state 3 becomes
// MP_NIC_FAILED, which is 6 here.
enum mpNICCondEnum : int32_t {
    MP_NIC_UNKNOWN = 0,
    MP_NIC_OK = 2,
    MP_NIC_DISABLED = 3,
    MP_NIC_NOT_IN_USE = 4,  // the processor uses the host's
    MP_NIC_DISCONNECTED = 5,
    MP_NIC_FAILED = 6
};

/// The kinds of licence follow, from 2.
enum mpActivLicenseEnum : int32_t { MP_LICENSE_UNKNOWN = 0, MP_LICENSE_NONE = 1 };

/// Codes of the provider's SupportedProtocols.
enum mpProtoEnum : int32_t {};

enum mpTypeEnum : int32_t {
    MP_TYPE_NONE = 0,
    MP_TYPE_OTHER = 1,
    MP_TYPE_PCI_BOARD = 2,
    MP_TYPE_INTEGRATED_1 = 3,
    MP_TYPE_INTEGRATED_2 = 4,
    MP_TYPE_STALWART = 5,
    MP_TYPE_STALWART_INTEGRATED_1 = 6,
    MP_TYPE_STALWART_INTEGRATED_2 = 7,
    MP_TYPE_IPMI_ONLY = 8,
    MP_TYPE_INTEGRATED_3 = 9,
    // 10 is left out, so the code can't be had by counting on from the line above.
    MP_TYPE_INTEGRATED_4 = 11
};

/// Address of a PCI function of the management processor.
struct MP_PCIData {
    uint32_t domain;
    uint32_t bus;
    uint32_t device;
    uint32_t function;
};

/// What is known of one management processor.
struct mpData {
    mpEnabledEnum mpEnabled = {};
    mpTypeEnum mpType = {};
    mpNICCondEnum mpNICCondition = {};
    // Stays empty when the channel adapter finds the NIC in another condition than MP_NIC_OK.
    std::vector<mpProtoEnum> mpProtocols;
    std::string mpUID;
    std::string mpHostName;
    std::string mpIPv6Addr;
    uint16_t mpIPv6SubnetPrefixLength = 0;
    std::string mpIPv6GatewayAddr;
    std::string mpIPv4Addr;
    std::string mpIPv4SubnetMask;
    std::string mpIPv4GatewayAddr;
    std::string mpPermanentAddr;
    std::string mpURL;
    std::string mpFWVer;
    /// Seconds since 1970, 0 when not known.
    long mpDate = 0;
    uint32_t mpHWVer = 0;
    mpActivLicenseEnum mpLicense = {};
    /// Never log it.
    std::string mpLicenseKey;
    bool mpHackerAttemptThresholdExceeded = false;
    // A set of bits, not a count. Bit 11 is the NIC's test, which the channel adapter turns into
    // MP_NIC_FAILED.
    uint32_t mpSelfTestError = 0;
    // Set when a status request went unanswered. The self-test errors and the threshold flag then
    // still hold the last answer.
    bool mpInterfaceError = false;
    uint16_t mpHackerAttemptThreshold = 0;
    // One entry for each PCI function that matched a known processor id. The BMC adapter adds
    // none.
    std::vector<MP_PCIData> pciInfo;
};

/// A caller's copy of one management processor's data. A getter returns 1 and leaves its argument untouched
/// when the value is not known.
class MPMRADataObject {
  public:
    explicit MPMRADataObject(Logger& logger);
    // With the copy operations and destructor declared there are no implicit moves, so moving an
    // object copies its whole record.
    MPMRADataObject(MPMRADataObject const&) = default;
    MPMRADataObject& operator=(MPMRADataObject const&) = default;
    ~MPMRADataObject();

    int getMPEnabled(mpEnabledEnum& out) const { return copy(_data.mpEnabled, out); }
    int getMPType(mpTypeEnum& out) const { return copy(_data.mpType, out); }
    int getMPNICCondition(mpNICCondEnum& out) const { return copy(_data.mpNICCondition, out); }
    int getMPDate(long& out) const { return copyKnown(_data.mpDate, out); }
    int getMPHWVer(unsigned int& out) const { return copy(_data.mpHWVer, out); }
    int getMPLicense(mpActivLicenseEnum& out) const { return copy(_data.mpLicense, out); }
    int getMPIPv6SubnetPrefixLength(unsigned short& out) const {
        return copyKnown(_data.mpIPv6SubnetPrefixLength, out);
    }
    int getMPHackerAttemptThresholdExceeded(bool& out) const {
        return copy(_data.mpHackerAttemptThresholdExceeded, out);
    }
    int getMPSelfTestError(unsigned int& out) const { return copy(_data.mpSelfTestError, out); }
    int getMPInterfaceError(bool& out) const { return copy(_data.mpInterfaceError, out); }
    int getMPHackerAttemptThreshold(unsigned short& out) const {
        return copy(_data.mpHackerAttemptThreshold, out);
    }
    int getMPFWVer(std::string& out) const { return copy(_data.mpFWVer, out); }
    int getMPUID(std::string& out) const { return copy(_data.mpUID, out); }
    int getMPHostName(std::string& out) const { return copyKnown(_data.mpHostName, out); }
    int getMPPermanentAddr(std::string& out) const { return copyKnown(_data.mpPermanentAddr, out); }
    int getMPIPv4GatewayAddr(std::string& out) const { return copyKnown(_data.mpIPv4GatewayAddr, out); }
    int getMPIPv4SubnetMask(std::string& out) const { return copyKnown(_data.mpIPv4SubnetMask, out); }
    int getMPIPv4Addr(std::string& out) const { return copyKnown(_data.mpIPv4Addr, out); }
    int getMPIPv6GatewayAddr(std::string& out) const { return copyKnown(_data.mpIPv6GatewayAddr, out); }
    int getMPIPv6Addr(std::string& out) const { return copyKnown(_data.mpIPv6Addr, out); }
    int getMPLicenseKey(std::string& out) const { return copyKnown(_data.mpLicenseKey, out); }
    int getMPURL(std::string& out) const { return copyKnown(_data.mpURL, out); }
    int getPCIInfo(std::vector<MP_PCIData>& out) const { return copy(_data.pciInfo, out); }
    int getMPProtocols(std::vector<mpProtoEnum>& out) const { return copy(_data.mpProtocols, out); }

    // 1 and "Unknown" for a type that has no text.
    int getMPFirmwareFamily(std::string& out) const;
    int getMPProductName(std::string& out) const;

    int setMPNICCondition(mpNICCondEnum condition) { return copy(condition, _data.mpNICCondition); }
    // Setting 0 makes the date unknown again, and getMPDate() then returns 1.
    int setMPDate(long date) { return copy(date, _data.mpDate); }
    int setMPHackerAttemptThresholdExceeded(bool exceeded) {
        return copy(exceeded, _data.mpHackerAttemptThresholdExceeded);
    }
    int setMPSelfTestError(unsigned int errors) { return copy(errors, _data.mpSelfTestError); }
    int setMPInterfaceError(bool error) { return copy(error, _data.mpInterfaceError); }
    int setMPFWVer(std::string version) {
        _data.mpFWVer = std::move(version);
        return 0;
    }
    // Replaces the whole record, including values set one by one before. The caller's record is
    // left as it is.
    int setMPData(mpData& data) { return copy(data, _data); }

  private:
    // Returns 0 whatever the value, so getters that use it hand out 0, false or an empty list as a
    // real answer: no self-test errors is a finding, not a gap.
    template <typename T>
    static int copy(T const& value, T& out) {
        out = value;
        return 0;
    }
    // Takes the type's default value for "not known". A prefix length of 0 returns 1 and leaves
    // `out` alone; 64 is copied and returns 0. Use it just for values whose default can't be a
    // real answer.
    template <typename T>
    static int copyKnown(T const& value, T& out) {
        return value == T() ? 1 : copy(value, out);
    }

    Logger _log;
    mpData _data;
};
