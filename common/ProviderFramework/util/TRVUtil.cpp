/*
 * Gives providers a process-wide broker, builders of object paths, readers of arguments, keys and
 * version texts, and checks of flag files. A provider must set the broker before it builds paths
 * or posts a status, because these helpers fetch it from the shared pointer. The paths of system,
 * chassis and PCI device start in one builder, which sets namespace, host and class key before
 * each adds its own keys. Look-ups of the machine's ids give an empty text when their source
 * fails, whereas a bad argument is thrown as a CmpiStatus.
 */
#include "ProviderFramework/util/TRVUtil.h"

#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <vector>

#include "CmpiCpp/CmpiMBService.h"
#include "CmpiCpp/CmpiStatus.h"
#include "ComputerSystemMRA/ComputerSystemMRA.h"
#include "ManagedResourceInterfaces/SmBios/SmBios.h"
#include "Physloc/TRVPhysloc.h"
#include "ProviderFramework/util/Arrays.h"
#include "ProviderFramework/util/AutoMutex.h"
#include "ProviderFramework/util/HostName.h"
#include "ProviderFramework/util/Names.h"
#include "ProviderFramework/util/Split.h"

namespace TRV {

namespace {

// Atomic, because one thread may set the broker while others read it. It is a bare pointer:
// nothing here releases the broker.
std::atomic<CMPIBroker*> currentBroker{nullptr};

/// A path of this host in the suite's namespace that starts with the key of its own class name.
CmpiCpp::CmpiObjectPath makeHostPath(char const* className, std::string const& hostName) {
    auto path = CmpiCpp::makeCmpiObjectPath(TRVUtil::getBroker(), NAMESPACE, className, hostName);
    path.addKey("CreationClassName", className);
    return path;
}

}  // namespace

void TRVUtil::setBroker(CmpiCpp::CmpiBroker const& broker) {
    currentBroker = broker.toCMPI();
}

CMPIBroker* TRVUtil::getBroker() {
    return currentBroker;
}

std::string TRVUtil::getHostName() {
    // A name that fills the length may come without a terminator.
    constexpr size_t LENGTH = 255;
    // The last byte lies beyond the length that gethostname is given, so it stays zero and ends
    // even a name that was cut.
    char name[LENGTH + 1] = {};
    return gethostname(name, LENGTH) == 0 ? name : "Host Name Not Defined!";
}

CmpiCpp::CmpiObjectPath TRVUtil::getComputerSystemPath() {
    // Read once, so that the path's host and its Name key can't differ.
    std::string const hostName = HostName::get();
    auto path = makeHostPath(CLASS_COMPUTER_SYSTEM, hostName);
    path.addKey("Name", hostName);
    return path;
}

CmpiCpp::CmpiObjectPath TRVUtil::getChassisPath() {
    auto path = makeHostPath(CLASS_CHASSIS, HostName::get());
    path.addKey("Tag", "1");
    return path;
}

CmpiCpp::CmpiObjectPath TRVUtil::getPCIDevicePath(int segment, int bus, int device, int function) {
    std::string const hostName = HostName::get();
    auto path = makeHostPath(CLASS_PCI_DEVICE, hostName);
    path.addKey("SystemCreationClassName", CLASS_COMPUTER_SYSTEM);
    path.addKey("SystemName", hostName);
    pcidev_t const address = {static_cast<uint32_t>(segment), static_cast<uint32_t>(bus),
                              static_cast<uint32_t>(device), static_cast<uint32_t>(function)};
    // Segment 0, bus 26, device 16 and function 1 give "QZT:TRV_PCIDevice:0000:1a:16.1".
    path.addKey("DeviceID", std::string("QZT:") + CLASS_PCI_DEVICE + ":" + getPCIAddressText(address));
    return path;
}

std::string TRVUtil::getPCIAddressText(pcidev_t const& address) {
    char text[64];
    // Segment and bus are hexadecimal, device and function decimal. This text becomes part of the
    // DeviceID key, so a change of format changes the identity of every PCI device path.
    std::snprintf(text, sizeof text, "%04x:%02x:%02d.%d", address.segment, address.bus,
                  static_cast<int>(address.device), static_cast<int>(address.function));
    return text;
}

// Works in two stages: it reads the first status of the collection, then passes it with the
// collection's class name to the PostStatus method of the computer system class. A property that
// is no array or has no elements ends the work with a log line and no call.
void TRVUtil::postStatus(Logger& logger, CmpiCpp::CmpiContext const& context,
                         CmpiCpp::CmpiInstance const& collection) {
    operationalStatus status = OPSTATUS_UNKNOWN;
    try {
        auto const property = collection.getProperty("GroupOperationalStatus");
        if (!property.isArray()) {
            logger.error("Bad type for GroupOperationalStatus in TRVUtil::postStatus()");
            return;
        }
        auto const statuses = property.as<CmpiCpp::CmpiArray>();
        if (statuses.getSize() == 0) {
            logger.error("No elements in GroupOperationalStatus in TRVUtil::postStatus()");
            return;
        }
        // A number above 18 is posted as 0, OPSTATUS_UNKNOWN.
        status = opstatusFromUint16(statuses.getElementAt(0).as<uint16_t>());
    } catch (CmpiCpp::CmpiStatus const& failure) {
        // Code 6 is logged and ends the work; a failure with any other code goes on to the caller.
        if (failure.getRC() != CMPI_RC_ERR_NOT_FOUND) {
            throw;
        }
        logger.error("GroupOperationalStatus not found in collection in TRVUtil::postStatus()");
        return;
    }

    CmpiCpp::CmpiBroker const broker(getBroker());
    auto in = CmpiCpp::makeCmpiArgs(broker);
    in.addArg("ClassName", collection.getClassName().str());
    in.addArg("Status", static_cast<uint16_t>(status));
    auto out = CmpiCpp::makeCmpiArgs(broker);
    try {
        CmpiCpp::CmpiMBService(broker, logger)
            .invokeMethod(context, CmpiCpp::makeCmpiObjectPath(broker, NAMESPACE, CLASS_COMPUTER_SYSTEM),
                          "PostStatus", in, out);
    } catch (CmpiCpp::CmpiStatus const& failure) {
        // A failed call ends here: the caller gets a normal return, and only the log tells of the
        // failure.
        logger.info("ignoring exception thrown in invokeMethod() upcall in TRVUtil::postStatus(): %s",
                    failure.str().c_str());
    }
}

std::string TRVUtil::getServerSystemId(Logger& logger) {
    static pthread_mutex_t mutex = PTHREAD_MUTEX_INITIALIZER;
    // Never destroyed: threads may still ask at process exit.
    static std::string& serverSystemIdString = *new std::string;

    // Held during the whole scan, so threads that ask meanwhile wait and then find the stored id
    // instead of scanning too.
    AutoMutex const lock(&mutex);
    if (!serverSystemIdString.empty()) {
        logger.info("serverSystemIdstring already set. Skipped SmBios Scan.");
        // The copy for the caller is made before the lock goes out of scope, so no thread reads
        // the shared string unlocked.
        return serverSystemIdString;
    }
    logger.info("serverSystemIdString is empty.  Scanning from SmBios....");
    SmBios smBios(logger);
    // Only a found id is stored. After a failed scan, or when there is no such record, the string
    // stays empty and the next call scans again.
    if (smBios.scan() == 0) {
        if (auto const* const id = smBios.getQZTServerSystemId(); id != nullptr) {
            serverSystemIdString = id->serverSystemIdStr;
        }
    }
    return serverSystemIdString;
}

// Nothing is kept between calls: each one makes a new adapter and reads again. The text stays
// empty when there is no adapter or the read doesn't return 0.
std::string TRVUtil::getSystemUUID(Logger& logger) {
    std::string uuid;
    ComputerSystemMRADataObject data(logger);
    std::unique_ptr<ComputerSystemMRA> const adapter(computerSystemMRAFactory(logger));
    if (adapter && adapter->getFirstData(true, &data) == 0) {
        data.getSystemUUID(uuid);
    }
    return uuid;
}

CmpiCpp::CmpiData TRVUtil::getArg(CmpiCpp::CmpiArgs const& args, CmpiCpp::CmpiName const& name,
                                  uint16_t type) {
    auto const fail = [&name](std::string const& what) {
        return CmpiCpp::CmpiStatus(CMPI_RC_ERR_INVALID_PARAMETER, "Argument '" + name.str() + "' " + what);
    };
    // The lambda lets the result be initialised directly from getArg, while any CmpiStatus thrown
    // there is replaced by one with code 4 that names the argument.
    auto data = [&] {
        try {
            return args.getArg(name);
        } catch (CmpiCpp::CmpiStatus const&) {
            throw fail("not present");
        }
    }();
    // The type must match exactly: a uint32 is refused where a uint16 is expected, and an array is
    // refused whatever its type. Null isn't tested, so that is left to the caller.
    if (data.getType() != type || data.isArray()) {
        throw fail("has bad type " + CmpiCpp::CmpiData::typeToString(data.getType()) +
                   (data.isArray() ? " array" : "") + ", expecting " + CmpiCpp::CmpiData::typeToString(type));
    }
    return data;
}

// The output is written only when the answer is true. A path with a second key is refused even if
// it has an InstanceID.
bool TRVUtil::getInstanceID(CmpiCpp::CmpiObjectPath const& path, std::string& out) {
    if (path.getKeyCount() != 1) {
        return false;
    }
    try {
        auto const id = path.getKey("InstanceID");
        if (id.isNull() || id.isArray() || id.getType() != CMPI_string) {
            return false;
        }
        out = id.as<std::string>();
        return true;
    } catch (CmpiCpp::CmpiStatus const& failure) {
        // Code 12 means that the path's single key has another name, which is a plain no; other
        // failures go on to the caller.
        if (failure.getRC() != CMPI_RC_ERR_NO_SUCH_PROPERTY) {
            throw;
        }
        return false;
    }
}

CmpiCpp::CmpiArray TRVUtil::stringToUint8Array(std::string const& text) {
    // One element for each byte, without a terminator; an empty text gives an empty list.
    return toArray(std::vector<uint8_t>(text.begin(), text.end()));
}

// Parts count from 0. Whenever the answer is false, the output holds 0xFFFF.
bool TRVUtil::stringVersionGetPart(std::string const& version, uint16_t& out, int part) {
    out = 0xFFFF;
    if (part < 0) {
        return false;
    }
    auto const parts = split(version, ".");
    // A letter of its own in front marks the kind of release.
    bool const marked = !parts.empty() && (parts[0] == "T" || parts[0] == "F");
    // For "T.2.10.5" and part 1 the index is 2, which gives 10; for "2.10.5" it is 1, which gives
    // 10 as well. Only a first part that is exactly the letter counts as a mark.
    size_t const index = static_cast<size_t>(part) + (marked ? 1 : 0);
    if (index >= parts.size()) {
        return false;
    }
    // strtol sets errno on overflow but doesn't clear it on success, so an old ERANGE would be
    // mistaken for a new one. Trailing letters are ignored: "61b" gives 61.
    errno = 0;
    long const value = std::strtol(parts[index].c_str(), nullptr, 10);
    if (errno != ERANGE) {
        out = static_cast<uint16_t>(value);
    }
    return true;
}

bool TRVUtil::stringVersionToMajor(std::string const& version, uint16_t& out) {
    return stringVersionGetPart(version, out, 0);
}

bool TRVUtil::stringVersionToMinor(std::string const& version, uint16_t& out) {
    return stringVersionGetPart(version, out, 1);
}

bool TRVUtil::stringVersionToRevision(std::string const& version, uint16_t& out) {
    return stringVersionGetPart(version, out, 2);
}

bool TRVUtil::stringVersionToBuild(std::string const& version, uint16_t& out) {
    return stringVersionGetPart(version, out, 3);
}

// Tests the characters alone, not the number or order of the parts, so an empty text passes too.
bool TRVUtil::validateVersion(std::string const& version) {
    return version.find_first_not_of("0123456789.TFb") == std::string::npos;
}

bool TRVUtil::FileExistsAsRootPerms(char const* path) {
    // Not following links: anybody may place a link to a file of root's.
    struct stat status {};
    return lstat(path, &status) == 0 && status.st_uid == 0;
}

bool TRVUtil::PerfmonEnabled() {
    return FileExistsAsRootPerms("/tmp/TRVPerfmon");
}

bool TRVUtil::TestIndicationsEnabled() {
    constexpr char FLAG[] = "/tmp/TRV.test";
    // Must come before the removal, which would otherwise make the answer false. The removal is
    // tried whatever the answer is.
    bool const enabled = FileExistsAsRootPerms(FLAG);
    unlink(FLAG);
    return enabled;
}

bool TRVUtil::HeartBeatIndicationsEnabled() {
    return FileExistsAsRootPerms("/tmp/TRV.heartbeats");
}

std::string TRVUtil::getScopedConformingProfileName() {
    return "Base Server";
}

}  // namespace TRV
