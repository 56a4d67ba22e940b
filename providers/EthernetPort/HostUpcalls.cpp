/*
 * Asks the host's own CIM providers for IP addresses and port MTUs and stores them in the global
 * lists _ipv4Addr, _ipv6Addr and _ethdata. Each public function empties its lists, then lets
 * upcall() enumerate one host class and hand every instance to a callback that appends a record.
 * Failures are logged and not passed on, so callers must expect lists that are empty or
 * incomplete.
 */
#include "HostUpcalls.h"

#include "AccessPoints.h"
#include "CmpiCpp/CmpiMBService.h"
#include "ManagedResourceAdapters/EthernetMRA/HostNetworkLists.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

namespace {

/// An instance of the host, whose values are logged as they are read.
class HostInstance {
  public:
    // Copies the instance but only refers to the logger, which must outlive this object.
    HostInstance(CmpiCpp::CmpiInstance const& instance, Logger const& logger)
        : _instance(instance), _logger(logger) {}

    // The label changes only the log line; the property is looked up by name.
    std::string text(char const* name, char const* label = nullptr) const {
        auto const value = _instance.getProperty(name).as<std::string>();
        _logger.info("try: upcall done, %s is %s", label != nullptr ? label : name, value.c_str());
        return value;
    }
    template <typename Number>
    Number number(char const* name, char const* label = nullptr) const {
        auto const value = _instance.getProperty(name).as<Number>();
        // The cast suits %d and affects the log alone: a 64-bit value may be logged cut short, yet
        // it is returned whole.
        _logger.info("upcall done, %s is %d", label != nullptr ? label : name, static_cast<int>(value));
        return value;
    }

  private:
    CmpiCpp::CmpiInstance const _instance;
    Logger const& _logger;
};

template <typename Read>
void upcall(CmpiCpp::CmpiContext const& context, Logger const& logger, char const* className,
            Read const& read) {
    logger.info("Upcall to %s class", className);
    // Covers the broker, the enumeration and the callback. An exception in any of them ends the
    // loop, and the records already appended stay: if the third instance throws, the first two are
    // kept.
    try {
        CmpiCpp::CmpiBroker const broker(TRVUtil::getBroker());
        auto const path = CmpiCpp::makeCmpiObjectPath(broker, "root/cimv2", className);
        for (auto found = CmpiCpp::CmpiMBService(broker, logger).enumInstances(context, path);
             found.hasNext();) {
            read(HostInstance(found.getNext().as<CmpiCpp::CmpiInstance>(), logger));
        }
    } catch (...) {
        logger.info("catch: %s Upcall failed", className);
    }
}

}  // namespace

void _doUpcalls_for_ipData(CmpiCpp::CmpiContext const& context, Logger const& logger) {
    logger.info("_doUpcalls_for_ipData");
    // Cleared before the upcall, so that a repeated call doesn't add duplicates and a failed one
    // doesn't leave old addresses behind.
    _ipv4Addr.clear();
    _ipv6Addr.clear();
    upcall(context, logger, "VMware_KernelIPProtocolEndpoint", [&](HostInstance const& endpoint) {
        std::string const name = endpoint.text("Name");
        auto const protocol = endpoint.number<uint16_t>("ProtocolIFType");
        // The protocol decides which properties are read and which list grows. An endpoint with
        // neither value, 4096 or 4097, is skipped.
        if (protocol == PROTOCOL_IPV4) {
            std::string const mask = endpoint.text("SubnetMask");
            ipv4addr_t const address = {endpoint.text("IPv4Address"), mask};
            logger.info("Adding new ipv4Alias to global _ipv4Addr.....");
            _ipv4Addr.push_back({name, address});
        } else if (protocol == PROTOCOL_IPV6) {
            ipv6addr_t const address = {endpoint.text("IPv6Address"),
                                        endpoint.number<uint16_t>("PrefixLength")};
            logger.info("Adding new ipv6Alias to global _ipv6Addr.....");
            _ipv6Addr.push_back({name, address});
        }
    });
}

void _doUpcalls_for_pciData(CmpiCpp::CmpiContext const& context, Logger const& logger) {
    logger.info("_doUpcalls_for_pciData");
    // Emptied first for the same reason as the address lists.
    _ethdata.clear();
    upcall(context, logger, "CIM_EthernetPort", [](HostInstance const& port) {
        std::string const name = port.text("ElementName", "Element Name");
        _ethdata.push_back({name, port.number<uint64_t>("ActiveMaximumTransmissionUnit", "ActiveMTU")});
    });
}

}  // namespace TRV
