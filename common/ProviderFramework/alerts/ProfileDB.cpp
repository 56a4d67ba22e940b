/*
 * Keeps a fixed table of management profiles and turns it into records that can be read by
 * position or found by organization, name and version. Each table row points to zero-terminated or
 * null-terminated lists, which the PRPDBRec constructor unpacks into vectors.
 * ProfileDB::initialize passes the rows on to make and has to run before the lookups can find
 * these profiles. A successful search yields the object path of the registered profile, whose key
 * is derived from the row's id. The two functions for scoped paths read no records and so do not
 * depend on initialize.
 */
#include "ProviderFramework/alerts/ProfileDB.h"

#include <algorithm>

#include "ProviderFramework/util/Names.h"
#include "ProviderFramework/util/TRVUtil.h"

using TRV::NAMESPACE;

// A list that consists of its terminator alone. Rows without classes point here, so that append
// stops at once and has no null pointer to follow.
char const* const emptyString[] = {nullptr};
// The null pointer at the end is what stops append; without it the loop would read past the array.
// This list has ten names and its companion ten namespaces, so a class added here needs an entry
// there to keep the two in step.
char const* const dmtfSWInvClassNames[] = {"TRV_BladeEnclosureFW",
                                           "TRV_EthernetPortControllerSoftwareIdentity",
                                           "TRV_EthernetPortControllerFirmwareIdentity",
                                           "TRV_FCHBAFirmwareIdentityBIOS",
                                           "TRV_FCHBAFirmwareIdentityFW",
                                           "TRV_FCHBASoftwareIdentityDrv",
                                           "TRV_MPFirmware",
                                           "TRV_SASDiskDriveFirmware",
                                           "TRV_SASFirmware",
                                           "TRV_KQDiskDriveFirmware",
                                           nullptr};
char const* const dmtfSWInvNameSpaces[] = {NAMESPACE, NAMESPACE, NAMESPACE, NAMESPACE, NAMESPACE, NAMESPACE,
                                           NAMESPACE, NAMESPACE, NAMESPACE, NAMESPACE, nullptr};
char const* const dmtfEthPortClassNames[] = {"TRV_EthernetPort", nullptr};
char const* const dmtfEthPortNameSpaces[] = {NAMESPACE, nullptr};
char const* const dmtfIPInterfaceClassNames[] = {"TRV_IPProtocolEndpoint", nullptr};
char const* const dmtfIPInterfaceNameSpaces[] = {NAMESPACE, nullptr};
char const* const dmtfOSClassNames[] = {"TRV_OperatingSystem", nullptr};
char const* const dmtfOSNameSpaces[] = {NAMESPACE, nullptr};
char const* const dmtfPCIDeviceClassNames[] = {"TRV_PCIDevice", nullptr};
char const* const dmtfPCIDeviceNameSpaces[] = {NAMESPACE, nullptr};
char const* const orvaneCPUConStatClassNames[] = {"TRV_ProcessorCollection", nullptr};
char const* const orvaneCPUConStatNameSpaces[] = {NAMESPACE, nullptr};
char const* const orvaneCSClassNames[] = {"TRV_ComputerSystem", nullptr};
char const* const orvaneCSNameSpaces[] = {NAMESPACE, nullptr};
char const* const orvaneFanClassNames[] = {"TRV_Fan", nullptr};
char const* const orvaneFanNameSpaces[] = {NAMESPACE, nullptr};
char const* const orvanePowerSupplyClassNames[] = {"TRV_PowerSupply", nullptr};
char const* const orvanePowerSupplyNameSpaces[] = {NAMESPACE, nullptr};
char const* const orvaneMemoryClassNames[] = {"TRV_Memory", nullptr};
char const* const orvaneMemoryNameSpaces[] = {NAMESPACE, nullptr};
char const* const orvaneCPUClassNames[] = {"TRV_Processor", nullptr};
char const* const orvaneCPUNameSpaces[] = {NAMESPACE, nullptr};
// The Phys lists name module, chip and chassis classes and serve the Physical Asset profiles 31 to
// 35. The lists without Phys for fan, power supply, memory and processor serve profiles 27 to 30.
char const* const orvanePhysFanClassNames[] = {"TRV_FanModule", nullptr};
char const* const orvanePhysFanNameSpaces[] = {NAMESPACE, nullptr};
char const* const orvanePhysCPUClassNames[] = {"TRV_ProcessorChip", nullptr};
char const* const orvanePhysCPUNameSpaces[] = {NAMESPACE, nullptr};
char const* const orvanePhysMemoryClassNames[] = {"TRV_MemoryModule", nullptr};
char const* const orvanePhysMemoryNameSpaces[] = {NAMESPACE, nullptr};
char const* const orvanePhysPowerSupplyClassNames[] = {"TRV_PowerSupplyModule", nullptr};
char const* const orvanePhysPowerSupplyNameSpaces[] = {NAMESPACE, nullptr};
char const* const orvanePhysCSClassNames[] = {"TRV_ComputerSystemChassis", nullptr};
char const* const orvanePhysCSNameSpaces[] = {NAMESPACE, nullptr};
char const* const orvaneSensorClassNames[] = {"TRV_NumericSensor", nullptr};
char const* const orvaneSensorNameSpaces[] = {NAMESPACE, nullptr};
char const* const orvaneRecordLogClassNames[] = {"TRV_ZMLRecordLog", nullptr};
char const* const orvaneRecordLogNameSpaces[] = {NAMESPACE, nullptr};
// Six names, matched by six namespaces below. These belong to profile 38, which conforms to
// profile 1, and that one has a different list of its own.
char const* const orvaneSWInvClassNames[] = {"TRV_TRVSoftwareIdentity",
                                             "TRV_SystemFirmware",
                                             "TRV_PowerControllerFirmware",
                                             "TRV_SASEnclosureFirmware",
                                             "TRV_KQEnclosureFirmware",
                                             "TRV_KQFirmware",
                                             nullptr};
char const* const orvaneSWInvNameSpaces[] = {NAMESPACE, NAMESPACE, NAMESPACE, NAMESPACE,
                                             NAMESPACE, NAMESPACE, nullptr};
char const* const orvaneEnclavoLiteClassNames[] = {"TRV_BladeEnclosureCS", nullptr};
char const* const orvaneEnclavoLiteNameSpaces[] = {NAMESPACE, nullptr};
char const* const orvaneMPLiteClassNames[] = {"TRV_ManagementProcessor", nullptr};
char const* const orvaneMPLiteNameSpaces[] = {NAMESPACE, nullptr};
char const* const orvaneFCHBAClassNames[] = {"TRV_FCHBAComputerSystem", nullptr};
char const* const orvaneFCHBANameSpaces[] = {NAMESPACE, nullptr};
// One profile, number 43, covers both kinds of enclosure; profiles 44 and 45 both refer to it.
char const* const orvaneStorageEncClassNames[] = {"TRV_KQStorageEnclosure", "TRV_SASStorageEnclosure",
                                                  nullptr};
char const* const orvaneStorageEncNameSpaces[] = {NAMESPACE, NAMESPACE, nullptr};
char const* const orvaneKQClassNames[] = {"TRV_KQArraySystem", nullptr};
char const* const orvaneKQNameSpaces[] = {NAMESPACE, nullptr};
char const* const orvaneSASClassNames[] = {"TRV_SASArraySystem", nullptr};
char const* const orvaneSASNameSpaces[] = {NAMESPACE, nullptr};
char const* const sniaArrayClassNames[] = {"TRV_KQArraySystem", "TRV_SASArraySystem", nullptr};
char const* const sniaArrayNameSpaces[] = {NAMESPACE, NAMESPACE, nullptr};
char const* const sniaHHRCClassNames[] = {"TRV_KQPortController", "TRV_SASPortController", nullptr};
char const* const sniaHHRCNameSpaces[] = {NAMESPACE, NAMESPACE, nullptr};
char const* const orvaneEthernetTeamingClassNames[] = {"TRV_EthernetPort", nullptr};
char const* const orvaneEthernetTeamingNameSpaces[] = {NAMESPACE, nullptr};

namespace TRV {

// The namespace in which getECTPpath places registered profiles. The classes in the lists above
// are given NAMESPACE instead.
char const* const PRPNameSpace = "interop";

namespace {

// These numbers go into the records unchanged and are compared with the organization passed to
// getECTPpath, so a new value here changes what callers must pass.
enum Organization : int32_t { ORVANE = 1, DMTF = 2, SNIA = 11 };

// One profile in constant form. The defaults let a row end early: omitted ids become zeros and
// omitted lists become emptyString, both of which append reads as an empty list.
struct ProfileRow {
    int32_t id;
    Organization organization;
    char const* name;
    char const* version;
    // Ids of other rows, ended by a zero. The last slot has to stay zero, so 14 slots hold at most
    // 13 ids, which is exactly what profile 14 uses with 1 to 13.
    int32_t references[14] = {};
    // Follows the same rule as the references: one id and its closing zero, so a second id would
    // need a larger array.
    int32_t conformsTo[2] = {};
    // Must not be null, because append reads the first entry before it tests anything.
    char const* const* classNames = emptyString;
    char const* const* nameSpaces = emptyString;
};

// Builds both list names from one stem, so a row cannot combine the classes of one list with the
// namespaces of another: LISTS(orvaneFan) gives orvaneFanClassNames, orvaneFanNameSpaces.
#define LISTS(name) name##ClassNames, name##NameSpaces

// Ids run from 1 to 45 without gaps, and rows refer to each other by id, not by position. Profile
// 26, for instance, refers to 25 and conforms to 14, which in turn refers to 1 to 13. Since the id
// also ends up in the InstanceID key, renumbering a row changes the path of its profile as well as
// the links to it. The table can be constexpr because it needs only the addresses of the lists,
// not their contents.
constexpr ProfileRow PROFILES[] = {
    {1, DMTF, "Software Inventory", "1.0.0", {}, {}, LISTS(dmtfSWInv)},
    {2, DMTF, "Physical Asset", "1.0.0"},
    {3, DMTF, "Fan", "1.0.0"},
    {4, DMTF, "Power Supply", "1.1.0"},
    {5, DMTF, "System Memory", "1.0.0"},
    {6, DMTF, "CPU", "1.0.0"},
    {7, DMTF, "Profile Registration", "1.0.0"},
    {8, DMTF, "Record Log", "1.0.0"},
    {9, DMTF, "Ethernet Port", "1.0.0", {}, {}, LISTS(dmtfEthPort)},
    {10, DMTF, "IP Interface", "1.0.1", {}, {}, LISTS(dmtfIPInterface)},
    {11, DMTF, "Sensors", "1.0.1"},
    {12, DMTF, "OS Status", "1.0.0", {}, {}, LISTS(dmtfOS)},
    {13, DMTF, "PCI Device", "1.0.0", {}, {}, LISTS(dmtfPCIDevice)},
    {14, DMTF, "Base Server", "1.0.0", {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13}},
    {15, SNIA, "Block Services", "1.3.0"},
    {16, SNIA, "Disk Drive Lite", "1.3.0"},
    {17, SNIA, "Extent Composition", "1.2.0"},
    {18, SNIA, "Disk Sparing", "1.3.0"},
    {19, SNIA, "Generic Initiator Ports", "1.3.0"},
    {20, SNIA, "DA Target Ports", "1.3.0"},
    {21, SNIA, "Indication", "1.3.0"},
    {22, SNIA, "Host Hardware RAID Controller", "1.1.0", {2, 15, 16, 1, 17, 18, 19, 20, 21}},
    {23, SNIA, "FC Initiator Port", "1.3.0"},
    {24, SNIA, "FC HBA", "1.3.0", {23}},
    {25, ORVANE, "Orvane CPU Consolidated Status", "1.0.0", {}, {}, LISTS(orvaneCPUConStat)},
    {26, ORVANE, "Orvane Base Server", "2.0.0", {25}, {14}, LISTS(orvaneCS)},
    {27, ORVANE, "Orvane Fan", "1.3.0", {}, {3}, LISTS(orvaneFan)},
    {28, ORVANE, "Orvane Power Supply", "1.3.0", {}, {4}, LISTS(orvanePowerSupply)},
    {29, ORVANE, "Orvane Memory", "1.0.0", {}, {5}, LISTS(orvaneMemory)},
    {30, ORVANE, "Orvane CPU", "1.1.0", {}, {6}, LISTS(orvaneCPU)},
    {31, ORVANE, "Orvane Fan Physical Asset", "1.1.0", {}, {2}, LISTS(orvanePhysFan)},
    {32, ORVANE, "Orvane CPU Physical Asset", "1.0.0", {}, {2}, LISTS(orvanePhysCPU)},
    {33, ORVANE, "Orvane Memory Physical Asset", "1.0.0", {}, {2}, LISTS(orvanePhysMemory)},
    {34, ORVANE, "Orvane Power Supply Physical Asset", "1.0.2", {}, {2}, LISTS(orvanePhysPowerSupply)},
    {35, ORVANE, "Orvane Base Server Physical Asset", "1.4.0", {}, {2}, LISTS(orvanePhysCS)},
    {36, ORVANE, "Orvane Sensors", "1.2.0", {}, {11}, LISTS(orvaneSensor)},
    {37, ORVANE, "Orvane Record Log", "1.1.0", {}, {8}, LISTS(orvaneRecordLog)},
    {38, ORVANE, "Orvane Software Inventory", "2.0.0", {}, {1}, LISTS(orvaneSWInv)},
    {39, ORVANE, "Orvane Profile Registration", "2.0.0", {}, {7}},
    {40, ORVANE, "Orvane Enclavo Lite", "2.1.0", {26}, {}, LISTS(orvaneEnclavoLite)},
    {41, ORVANE, "Orvane Management Processor Lite", "2.1.1", {26}, {}, LISTS(orvaneMPLite)},
    {42, ORVANE, "Orvane FC HBA", "1.0.5", {}, {24}, LISTS(orvaneFCHBA)},
    {43, ORVANE, "Orvane Storage Enclosure", "1.0.2", {}, {}, LISTS(orvaneStorageEnc)},
    {44, ORVANE, "Orvane Kavrel", "2.0.0", {43}, {22}, LISTS(orvaneKQ)},
    {45, ORVANE, "Orvane SAS HBA", "2.0.0", {43}, {22}, LISTS(orvaneSAS)},
};

#undef LISTS

// Serves both kinds of list, as a zero id and a null pointer both count as false. For the
// references {25} it adds 25 and stops at the zero in the second slot. The list itself must not be
// null, and 0 cannot be used as a profile id.
template <typename T>
void append(std::vector<T>& values, auto const* list) {
    for (; *list; ++list) {
        values.emplace_back(*list);
    }
}

}  // namespace

// Takes the class lists before the ids, whereas ProfileRow stores the ids first, so a caller has
// to reorder them. The two id lists have the same type, and so do the two text lists, so the
// compiler would not notice a swap.
PRPDBRec::PRPDBRec(int32_t id, int32_t organization, std::string const& organizationName,
                   std::string const& name, std::string const& version, char const* const* classNames,
                   char const* const* nameSpaces, int32_t const* references, int32_t const* conformsTo)
    : id(id), organization(organization), organizationName(organizationName), name(name), version(version) {
    // The parameter hides the member of the same name; this-> is what selects the vector to be
    // filled.
    append(this->references, references);
    append(this->conformsTo, conformsTo);
    append(this->classNames, classNames);
    append(this->nameSpaces, nameSpaces);
}

// Prepares only the logger here; the table is loaded by initialize.
ProfileDB::ProfileDB(Logger const& logger) : _logger(logger) {
    _logger.appendLogSource(":");
    _logger.appendLogSource("ProfileDB");
}

ProfileDB::~ProfileDB() {
    _logger.info("dxtor()");
}

// Passes the whole table to make in table order and returns 0 in every case. It should be called
// once, since each call hands over all rows again.
int ProfileDB::initialize() {
    for (auto const& row : PROFILES) {
        // The organization's name depends only on whether the row is ORVANE; DMTF and SNIA rows
        // share the other value. A search has to pass the matching name along with the number.
        make({row.id, row.organization, row.organization == ORVANE ? "Orvane WBEM TC" : "", row.name,
              row.version, row.classNames, row.nameSpaces, row.references, row.conformsTo});
    }
    return 0;
}

// The index is a position counted from 0, not a profile id. A caller can count upwards until 4
// comes back, at which point the record keeps its former content.
int ProfileDB::getRecord(unsigned int index, PRPDBRec& record) const {
    if (index >= _records.size()) {
        return 4;
    }
    record = _records[index];
    return 0;
}

// Organization, its name and the profile's name must match exactly, including case. An empty
// version accepts whichever version comes first. Organization 1 with its name, "Orvane Fan" and an
// empty version finds row 27 and gives the key "QZT:27"; version "1.0.0" would find nothing, as
// that row has "1.3.0".
CmpiCpp::CmpiObjectPath ProfileDB::getECTPpath(int organization, std::string const& organizationName,
                                               std::string const& name, std::string const& version) const {
    CmpiCpp::CmpiBroker const broker(TRVUtil::getBroker());
    auto const found = std::find_if(_records.begin(), _records.end(), [&](PRPDBRec const& record) {
        return record.organization == organization && record.organizationName == organizationName &&
               record.name == name && (version.empty() || record.version == version);
    });
    // A failed search is neither logged nor thrown: the caller receives a path made from the
    // broker alone, without the namespace, class and key set below, and has to allow for that.
    if (found == _records.end()) {
        return CmpiCpp::makeCmpiObjectPath(broker);
    }
    auto path =
        CmpiCpp::makeCmpiObjectPath(broker, PRPNameSpace, "TRV_RegisteredProfile", TRVUtil::getHostName());
    // The only key of the path. The prefix and the id together form the profile's identity, so
    // both must stay stable for clients that keep such paths.
    path.addKey("InstanceID", "QZT:" + std::to_string(found->id));
    return path;
}

CmpiCpp::CmpiObjectPath ProfileDB::getScopedPathToComputerSystem() const {
    return TRVUtil::getComputerSystemPath();
}

// Builds the path by hand from two keys. The class constant appears both as the path's class and
// as CreationClassName, and the two must agree. The Name key holds the system's UUID, while the
// host name is used only in making the path.
CmpiCpp::CmpiObjectPath ProfileDB::getScopedPathToFCHBAComputerSystem() {
    auto path = CmpiCpp::makeCmpiObjectPath(TRVUtil::getBroker(), NAMESPACE, CLASS_FCHBA_COMPUTER_SYSTEM,
                                            TRVUtil::getHostName());
    path.addKey("CreationClassName", CLASS_FCHBA_COMPUTER_SYSTEM);
    path.addKey("Name", TRVUtil::getSystemUUID(_logger));
    return path;
}

}  // namespace TRV
