#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "CmpiCpp/CmpiObjectPath.h"
#include "Logger/Logger.h"

// Central classes of the registered profiles and the namespaces that they live in, place by place. Each list
// ends with a null pointer. They are offered to clients of the library.
extern char const* const emptyString[];
extern char const *const dmtfSWInvClassNames[], *const dmtfSWInvNameSpaces[];
extern char const *const dmtfEthPortClassNames[], *const dmtfEthPortNameSpaces[];
extern char const *const dmtfIPInterfaceClassNames[], *const dmtfIPInterfaceNameSpaces[];
extern char const *const dmtfOSClassNames[], *const dmtfOSNameSpaces[];
extern char const *const dmtfPCIDeviceClassNames[], *const dmtfPCIDeviceNameSpaces[];
extern char const *const orvaneCPUConStatClassNames[], *const orvaneCPUConStatNameSpaces[];
extern char const *const orvaneCSClassNames[], *const orvaneCSNameSpaces[];
extern char const *const orvaneFanClassNames[], *const orvaneFanNameSpaces[];
extern char const *const orvanePowerSupplyClassNames[], *const orvanePowerSupplyNameSpaces[];
extern char const *const orvaneMemoryClassNames[], *const orvaneMemoryNameSpaces[];
extern char const *const orvaneCPUClassNames[], *const orvaneCPUNameSpaces[];
extern char const *const orvanePhysFanClassNames[], *const orvanePhysFanNameSpaces[];
extern char const *const orvanePhysCPUClassNames[], *const orvanePhysCPUNameSpaces[];
extern char const *const orvanePhysMemoryClassNames[], *const orvanePhysMemoryNameSpaces[];
extern char const *const orvanePhysPowerSupplyClassNames[], *const orvanePhysPowerSupplyNameSpaces[];
extern char const *const orvanePhysCSClassNames[], *const orvanePhysCSNameSpaces[];
extern char const *const orvaneSensorClassNames[], *const orvaneSensorNameSpaces[];
extern char const *const orvaneRecordLogClassNames[], *const orvaneRecordLogNameSpaces[];
extern char const *const orvaneSWInvClassNames[], *const orvaneSWInvNameSpaces[];
extern char const *const orvaneEnclavoLiteClassNames[], *const orvaneEnclavoLiteNameSpaces[];
extern char const *const orvaneMPLiteClassNames[], *const orvaneMPLiteNameSpaces[];
extern char const *const orvaneFCHBAClassNames[], *const orvaneFCHBANameSpaces[];
extern char const *const orvaneStorageEncClassNames[], *const orvaneStorageEncNameSpaces[];
extern char const *const orvaneKQClassNames[], *const orvaneKQNameSpaces[];
extern char const *const orvaneSASClassNames[], *const orvaneSASNameSpaces[];
extern char const *const sniaArrayClassNames[], *const sniaArrayNameSpaces[];
extern char const *const sniaHHRCClassNames[], *const sniaHHRCNameSpaces[];
extern char const *const orvaneEthernetTeamingClassNames[], *const orvaneEthernetTeamingNameSpaces[];

namespace TRV {

/// Namespace of the registered-profile instances.
extern char const* const PRPNameSpace;

/// One registered profile.
struct PRPDBRec {
    PRPDBRec() = default;
    /// The texts end with a null pointer, the ids with 0.
    PRPDBRec(int32_t id, int32_t organization, std::string const& organizationName, std::string const& name,
             std::string const& version, char const* const* classNames, char const* const* nameSpaces,
             int32_t const* references, int32_t const* conformsTo);

    int32_t id = 0;
    int32_t organization = 0;      // CIM's RegisteredOrganization
    std::string organizationName;  // only of an organization that CIM doesn't number
    std::string name;
    std::string version;
    std::vector<int32_t> references;
    std::vector<int32_t> conformsTo;
    std::vector<std::string> classNames;
    std::vector<std::string> nameSpaces;
};

/// The table of registered profiles: empty until it is initialized.
class ProfileDB {
  public:
    explicit ProfileDB(Logger const& logger);
    ~ProfileDB();
    ProfileDB(ProfileDB const&) = delete;
    ProfileDB& operator=(ProfileDB const&) = delete;

    int initialize();
    void make(PRPDBRec const& record) { _records.push_back(record); }

    unsigned int getNumRecords() const { return static_cast<unsigned int>(_records.size()); }
    /// 0 and the record at the position, or 4 past the end; `record` is then untouched.
    int getRecord(unsigned int index, PRPDBRec& record) const;

    /// The profile's registered-profile instance, or the empty path. An empty version means any.
    CmpiCpp::CmpiObjectPath getECTPpath(int organization, std::string const& organizationName,
                                        std::string const& name, std::string const& version) const;
    CmpiCpp::CmpiObjectPath getScopedPathToComputerSystem() const;
    CmpiCpp::CmpiObjectPath getScopedPathToFCHBAComputerSystem();

  private:
    std::vector<PRPDBRec> _records;
    Logger _logger;
};

}  // namespace TRV
