#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "CmpiCpp/CmpiArgs.h"
#include "CmpiCpp/CmpiInstance.h"
#include "CmpiCpp/CmpiProvider.h"
#include "CmpiCpp/CmpiStatus.h"

namespace sim {

/// One class of the object manager's repository.
struct ClassEntry {
    std::string name{};
    std::string superclass{};
    std::string nameSpace = "root/qzt";
    std::string provider{};  // "host" for the host's own classes; empty: served by nobody
    bool instances = false;
    bool associations = false;
    bool methods = false;
    bool indications = false;
};

struct Indication {
    std::string nameSpace;
    CmpiCpp::CmpiInstance instance;
    bool subscribed = false;  // covered by a subscription; without one a client gets nothing
};

struct MethodAnswer {
    CmpiCpp::CmpiData returnValue;
    CmpiCpp::CmpiArgs out;
};

/// The host's CIM object manager: it loads plug-ins by provider name when a class of theirs is needed, routes
/// requests to them and their calls back, and hands indications to subscribers. It holds no lock while a
/// provider runs, so calls nest and run side by side. Every request may throw a CmpiStatus.
///
/// Plug-ins stay loaded and keep their state and their broker: there is one object manager at a time, and the
/// next one in the process meets the plug-ins as the last one left them.
class ObjectManager {
  public:
    /// `plugins` holds the plug-ins ("TRVFan.so") and the class lists ("*.classes").
    explicit ObjectManager(std::filesystem::path const& plugins);
    /// Without plug-ins or classes, for tests that bring their own.
    ObjectManager();
    /// Calls `cleanup(terminating)` on all providers while calls back still work.
    ~ObjectManager();

    void addClass(ClassEntry entry);
    /// Adds the classes of a list; see the common list for its form.
    void addClasses(std::filesystem::path const& list);
    /// A provider that lives in this process, in place of a plug-in of that name.
    void addProvider(std::string const& name, std::shared_ptr<CmpiCpp::CmpiProvider> provider);
    /// Lets go of it.
    void removeProvider(std::string const& name);
    std::vector<ClassEntry> classes() const;

    std::vector<CmpiCpp::CmpiInstance> enumInstances(std::string const& nameSpace,
                                                     std::string const& className);
    std::vector<CmpiCpp::CmpiObjectPath> enumInstanceNames(std::string const& nameSpace,
                                                           std::string const& className);
    CmpiCpp::CmpiInstance getInstance(CmpiCpp::CmpiObjectPath const& path);
    void modifyInstance(CmpiCpp::CmpiObjectPath const& path, CmpiCpp::CmpiInstance const& instance,
                        char const** properties = nullptr);
    CmpiCpp::CmpiObjectPath createInstance(CmpiCpp::CmpiInstance const& instance);

    struct Filters {
        std::string assocClass, resultClass, role, resultRole;
    };
    std::vector<CmpiCpp::CmpiInstance> associators(CmpiCpp::CmpiObjectPath const& path, Filters const& = {});
    std::vector<CmpiCpp::CmpiObjectPath> associatorNames(CmpiCpp::CmpiObjectPath const& path,
                                                         Filters const& = {});
    std::vector<CmpiCpp::CmpiInstance> references(CmpiCpp::CmpiObjectPath const& path, Filters const& = {});
    std::vector<CmpiCpp::CmpiObjectPath> referenceNames(CmpiCpp::CmpiObjectPath const& path,
                                                        Filters const& = {});

    MethodAnswer invokeMethod(CmpiCpp::CmpiObjectPath const& path, std::string const& method,
                              CmpiCpp::CmpiArgs const& in);

    /// What a new subscription does to the providers: authorizeFilter, mustPoll, activateFilter and
    /// enableIndications on each whose indication class the query selects.
    void activateSubscription(std::string const& nameSpace, std::string const& query);
    /// Who the requests come from ("root"); without a name the context has no principal.
    void setPrincipal(std::string const& name);

    /// Calls the listener for every indication that is delivered; it runs on the sender's thread.
    void setListener(std::function<void(Indication const&)> listener);
    /// All indications delivered since the last call.
    std::vector<Indication> takeIndications();

    enum class Call { Attach, Enumerate, Get, Create, Invoke, Deliver };
    /// Makes the providers' calls of this kind fail with the code until it is set back to 0.
    void failCalls(Call call, int rc);

    CMPIBroker const* broker() const;

    struct Impl;

  private:
    std::shared_ptr<Impl> _impl;
};

}  // namespace sim
