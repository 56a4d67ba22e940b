#pragma once

#include <array>
#include <atomic>
#include <functional>
#include <mutex>

#include "ObjectManager/Classes.h"
#include "ObjectManager/Context.h"
#include "ObjectManager/ObjectManager.h"
#include "ObjectManager/Provider.h"

namespace sim {

/// The requests themselves, for clients and for providers that call back alike. The mutex guards the lists
/// and is never held while a provider or the listener runs.
struct ObjectManager::Impl {
    explicit Impl(std::filesystem::path folder);

    std::vector<CmpiCpp::CmpiInstance> enumInstances(CMPIContext const*, CmpiCpp::CmpiObjectPath const&,
                                                     char const** properties);
    std::vector<CmpiCpp::CmpiObjectPath> enumInstanceNames(CMPIContext const*,
                                                           CmpiCpp::CmpiObjectPath const&);
    CmpiCpp::CmpiInstance getInstance(CMPIContext const*, CmpiCpp::CmpiObjectPath const&,
                                      char const** properties);
    void modifyInstance(CMPIContext const*, CmpiCpp::CmpiObjectPath const&, CmpiCpp::CmpiInstance const&,
                        char const** properties);
    CmpiCpp::CmpiObjectPath createInstance(CMPIContext const*, CmpiCpp::CmpiObjectPath const&,
                                           CmpiCpp::CmpiInstance const&);
    MethodAnswer invokeMethod(CMPIContext const*, CmpiCpp::CmpiObjectPath const&, char const* method,
                              CmpiCpp::CmpiArgs const& in);

    /// What providers put into the result of a request.
    struct Answer {
        std::vector<CmpiCpp::CmpiInstance> instances;
        std::vector<CmpiCpp::CmpiObjectPath> paths;
        CmpiCpp::CmpiData value = CmpiCpp::CmpiData::null(CMPI_null);
    };
    /// Sends the request to each association provider of the path's namespace.
    using AssociationCall =
        std::function<CMPIStatus(CMPIAssociationMI*, CMPIContext const*, CMPIResult const*)>;
    Answer askAssociations(CMPIContext const*, CmpiCpp::CmpiObjectPath const&, AssociationCall const&);

    /// What the query of a filter selects, "SELECT … FROM class …".
    struct Subscription {
        Subscription(std::string const& source, std::string const& query);
        bool covers(Classes const&, std::string const& source, std::string const& indication) const;

        std::string nameSpace;
        std::string className;
    };
    void subscribe(CMPIContext const*, Subscription const&);
    void deliver(std::string const& nameSpace, CmpiCpp::CmpiInstance const&);
    void cleanup();

    void addProvider(std::shared_ptr<Provider> provider);
    void removeProvider(std::string const& name);
    /// The provider of that name; a plug-in's is made when it is first asked for.
    std::shared_ptr<Provider> provider(std::string const& name);
    /// The function table for a request to one provider; throws 7 when there is none.
    template <typename MI>
    MI* table(std::string const& provider, CMPIContext const*);
    /// Who has the instances of the path's class; throws 6 when nobody does.
    std::string served(CmpiCpp::CmpiObjectPath const&) const;

    Classes classes;
    std::filesystem::path const plugins;
    std::array<std::atomic<int>, 6> failures{};

    std::mutex mutex;
    std::vector<std::shared_ptr<Provider>> providers;  // in the order in which they were needed
    std::vector<Subscription> subscriptions;
    std::function<void(Indication const&)> listener;
    std::string principal = "root";
    std::vector<Indication> indications;
};

/// The broker handle of the process. Plug-ins keep it, and contexts that they prepared, beyond the life of
/// one object manager: their calls reach the one that is there.
CMPIBroker const* processBroker();
void attach(std::shared_ptr<ObjectManager::Impl> const& manager);
void detach(std::shared_ptr<ObjectManager::Impl> const& manager);

}  // namespace sim
