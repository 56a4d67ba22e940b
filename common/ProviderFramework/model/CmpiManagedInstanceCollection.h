#pragma once

#include <pthread.h>

#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "CmpiCpp/CmpiBroker.h"
#include "CmpiCpp/CmpiResult.h"
#include "Logger/Logger.h"
#include "ProviderFramework/model/CmpiManagedInstance.h"

namespace TRV {

class AssociationClass;
class AssociationEnd;
class ManagedClass;
class WantedPath;
struct AssociationSource;

/// The instances that a provider publishes, in the order of their creation, and the answers to all queries
/// for them. It locks itself, but for `size` and the walks by index and by type: who uses those holds the
/// lock under which the provider changes the collection.
class CmpiManagedInstanceCollection {
  public:
    explicit CmpiManagedInstanceCollection(Logger const& logger);
    virtual ~CmpiManagedInstanceCollection();
    CmpiManagedInstanceCollection(CmpiManagedInstanceCollection const&) = delete;
    CmpiManagedInstanceCollection& operator=(CmpiManagedInstanceCollection const&) = delete;

    /// An end of this class that isn't in the collection doesn't exist. For classes that this provider serves
    /// to all others, which fetch them from the object manager.
    void ownClass(CmpiCpp::CmpiName const& className) { _ownClasses.push_back(className); }

    /// Refuses null.
    bool createInstance(std::shared_ptr<CmpiManagedInstance> const& instance);
    using Instances = std::vector<std::shared_ptr<CmpiManagedInstance>>;
    /// Takes instances out with all their associations, in one pass and without building a path. Null is
    /// passed by. Returns all that went, in the collection's order.
    Instances remove(Instances const& instances);
    /// Each removes the first instance with the path, all hidden ones, or all.
    bool deleteInstance(CmpiCpp::CmpiObjectPath const& path);
    void cleanup();
    void clear();

    /// The first instance with the path, hidden or not; null when there is none. A request's path goes
    /// through `onThisHost` first.
    std::shared_ptr<CmpiManagedInstance> getManagedInstance(CmpiCpp::CmpiObjectPath const& path) const;

    unsigned size() const { return static_cast<unsigned>(_entries.size()); }
    /// Null past the end.
    std::shared_ptr<CmpiManagedInstance> getManagedInstance(unsigned index) const;
    /// The instances of the type, in order.
    template <typename Instance>
    std::vector<std::shared_ptr<Instance>> all() const {
        std::vector<std::shared_ptr<Instance>> instances;
        for (Entry const& entry : _entries) {
            if (auto instance = std::dynamic_pointer_cast<Instance>(entry.instance)) {
                instances.push_back(std::move(instance));
            }
        }
        return instances;
    }
    /// Calls `use` with a std::shared_ptr to each of them. It may change the collection: the walk leaves out
    /// what is added or removed meanwhile.
    template <typename Instance, typename Use>
    void each(Use const& use) const {
        for (auto const& instance : all<Instance>()) {
            if (!instance->removed()) {
                use(instance);
            }
        }
    }
    /// The first instance of the type, or null.
    template <typename Instance>
    std::shared_ptr<Instance> first() const {
        for (Entry const& entry : _entries) {
            if (auto const instance = std::dynamic_pointer_cast<Instance>(entry.instance)) {
                return instance;
            }
        }
        return nullptr;
    }
    /// Shows or hides an instance and its associations. Without a change nothing happens: some of the
    /// associations may follow their other end.
    void setVisible(CmpiManagedInstance& instance, bool visible) const;
    /// Does so with every instance of the type, as `isPresent` says of it.
    template <typename Instance, typename Predicate>
    void showIf(Predicate const& isPresent) const {
        each<Instance>([&](auto const& instance) { setVisible(*instance, isPresent(*instance)); });
    }

    // The queries. All but the first return the number of objects delivered.

    /// False when no visible instance has the path.
    bool getInstance(CmpiCpp::CmpiInstanceResult& result, CmpiCpp::CmpiContext const& context,
                     CmpiCpp::CmpiObjectPath const& path, char const** properties) const;
    int enumInstances(CmpiCpp::CmpiInstanceResult& result, CmpiCpp::CmpiContext const& context,
                      CmpiCpp::CmpiObjectPath const& classPath, char const** properties) const;
    int enumInstanceNames(CmpiCpp::CmpiObjectPathResult& result, CmpiCpp::CmpiContext const& context,
                          CmpiCpp::CmpiObjectPath const& classPath) const;
    int referenceNames(CmpiCpp::CmpiObjectPathResult& result, CmpiCpp::CmpiContext const& context,
                       CmpiCpp::CmpiObjectPath const& path, CmpiCpp::CmpiName const& resultClass,
                       CmpiCpp::CmpiName const& role) const;
    int references(CmpiCpp::CmpiInstanceResult& result, CmpiCpp::CmpiContext const& context,
                   CmpiCpp::CmpiObjectPath const& path, CmpiCpp::CmpiName const& resultClass,
                   CmpiCpp::CmpiName const& role, char const** properties) const;
    int associatorNames(CmpiCpp::CmpiObjectPathResult& result, CmpiCpp::CmpiContext const& context,
                        CmpiCpp::CmpiObjectPath const& path, CmpiCpp::CmpiName const& assocClass,
                        CmpiCpp::CmpiName const& resultClass, CmpiCpp::CmpiName const& role,
                        CmpiCpp::CmpiName const& resultRole) const;
    int associators(CmpiCpp::CmpiInstanceResult& result, CmpiCpp::CmpiContext const& context,
                    CmpiCpp::CmpiObjectPath const& path, CmpiCpp::CmpiName const& assocClass,
                    CmpiCpp::CmpiName const& resultClass, CmpiCpp::CmpiName const& role,
                    CmpiCpp::CmpiName const& resultRole, char const** properties) const;

  private:
    /// What a query needs to know to pass an instance by without a call.
    struct Entry {
        std::shared_ptr<CmpiManagedInstance> instance;
        CmpiCpp::CmpiName const* className;  // the same object for all instances of the class
        ManagedClass* managed;               // this and the next are null for other kinds of object
        AssociationClass* association;

        bool isReported() const;
        bool isIn(std::string const& nameSpace) const;
        bool hasMoreEnds() const;
        /// Empty when the source is no end.
        std::vector<AssociationEnd> otherEnds(AssociationSource const& source) const;
    };
    class Query;

    /// Takes out what `goes`, and every association that has lost an end.
    template <typename Goes>
    Instances removeIf(Goes const& goes);
    CmpiCpp::CmpiName const* findClass(CmpiCpp::CmpiName const& className) const;
    /// The first entry with the path that `accepts`, or null.
    template <typename Accepts>
    Entry const* find(WantedPath const& path, Accepts const& accepts) const;
    bool isServedByOthers(CmpiCpp::CmpiName const& className) const;
    void ignoreProperties(char const** properties) const;
    void refuseFilters(CmpiCpp::CmpiName const& role, CmpiCpp::CmpiName const& resultRole = {},
                       char const** properties = nullptr) const;

    mutable pthread_mutex_t _mutex = PTHREAD_MUTEX_INITIALIZER;
    std::vector<Entry> _entries;
    Logger _logger;
    std::deque<CmpiCpp::CmpiName> _classNames;
    std::vector<CmpiCpp::CmpiName> _ownClasses;
};

}  // namespace TRV
