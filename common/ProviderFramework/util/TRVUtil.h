#pragma once

#include <cstdint>
#include <string>

#include "CmpiCpp/CmpiArgs.h"
#include "CmpiCpp/CmpiBroker.h"
#include "CmpiCpp/CmpiInstance.h"
#include "Logger/Logger.h"
#include "ProviderFramework/util/OperationalStatus.h"

struct pcidev_t;

namespace TRV {

/// Utilities that all providers of the process share.
class TRVUtil {
  public:
    /// The broker through which everything is built and called; null before a provider has set it.
    static void setBroker(CmpiCpp::CmpiBroker const& broker);
    static CMPIBroker* getBroker();

    static std::string getHostName();

    static CmpiCpp::CmpiObjectPath getComputerSystemPath();
    static CmpiCpp::CmpiObjectPath getChassisPath();
    static CmpiCpp::CmpiObjectPath getPCIDevicePath(int segment, int bus, int device, int function);
    /// The address as it stands in that path: the device's number is decimal.
    static std::string getPCIAddressText(pcidev_t const& address);

    /// Reports the status of a provider's collection, element 0 of its GroupOperationalStatus, to the base
    /// server.
    static void postStatus(Logger& logger, CmpiCpp::CmpiContext const& context,
                           CmpiCpp::CmpiInstance const& collection);

    static std::string getServerSystemId(Logger& logger);
    static std::string getSystemUUID(Logger& logger);

    /// An argument of the given CMPI type; throws 4 when it is missing or of another type.
    static CmpiCpp::CmpiData getArg(CmpiCpp::CmpiArgs const& args, CmpiCpp::CmpiName const& name,
                                    uint16_t type);
    static bool getInstanceID(CmpiCpp::CmpiObjectPath const& path, std::string& out);
    static CmpiCpp::CmpiArray stringToUint8Array(std::string const& text);

    static bool stringVersionGetPart(std::string const& version, uint16_t& out, int part);
    static bool stringVersionToMajor(std::string const& version, uint16_t& out);
    static bool stringVersionToMinor(std::string const& version, uint16_t& out);
    static bool stringVersionToRevision(std::string const& version, uint16_t& out);
    static bool stringVersionToBuild(std::string const& version, uint16_t& out);
    static bool validateVersion(std::string const& version);

    static bool FileExistsAsRootPerms(char const* path);
    static bool PerfmonEnabled();
    /// Removes the flag file: one file enables one check.
    static bool TestIndicationsEnabled();
    static bool HeartBeatIndicationsEnabled();

    static std::string getScopedConformingProfileName();

    static int opstatusToHealthState(operationalStatus status);
    static int orvaneLogToCIMSeverity(orvanelogAlertLevel level);
};

}  // namespace TRV
