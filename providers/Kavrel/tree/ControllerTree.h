#pragma once

#include <concepts>
#include <map>
#include <memory>
#include <string>
#include <tuple>
#include <typeindex>
#include <utility>
#include <vector>

#include "ProviderFramework/model/CmpiManagedInstanceCollection.h"
#include "TRV_KQArrayController.h"
#include "TRV_KQArraySystem.h"
#include "elements/Associations.h"

namespace TRV {

/// All objects of one controller in the suite's namespace: makes them, and keeps them in line with the
/// hardware. It knows no objects but its own, so the equal boxes, bays and ports of another controller are
/// never taken for them. Used under the provider's lock.
class ControllerTree {
  public:
    /// Publishes the controller and all that it has now.
    ControllerTree(Logger const& logger, CmpiManagedInstanceCollection& instances, int controllerNumber,
                   KavrelController* controller);

    std::shared_ptr<TRV_KQArraySystem> const& arraySystem() const { return _system; }
    /// It was made before the adapter could read the controller, from a record that holds nothing. Such a
    /// tree follows no changes: another has to take its place.
    bool isPlaceholder() const { return _isPlaceholder; }

    /// One pass: alerts the changes, deletes what is gone, then makes what is new.
    void update(ArrayAlerts const& alerts);
    void manageRedundancySets(bool indicationsEnabled) const;

  private:
    template <typename Element>
    using List = std::vector<std::shared_ptr<Element>>;
    using Instances = CmpiManagedInstanceCollection::Instances;

    /// Makes an instance, its logger in front of the given arguments, and publishes it.
    template <typename Instance, typename... Arguments>
    std::shared_ptr<Instance> add(Arguments&&... arguments) {
        auto const instance = std::make_shared<Instance>(_logger, std::forward<Arguments>(arguments)...);
        if constexpr (std::derived_from<Instance, EnclosureElement>) {
            _ofEnclosures.push_back(instance);
        } else if constexpr (std::derived_from<Instance, DiskElement>) {
            _ofDisks.push_back(instance);
        } else if constexpr (std::derived_from<Instance, VolumeElement>) {
            _ofVolumes.push_back(instance);
        }
        _instances.createInstance(instance);
        return instance;
    }
    /// A family's objects of one class.
    template <typename Instance, typename Element>
    static List<Instance> only(List<Element> const& family) {
        List<Instance> instances;
        for (auto const& element : family) {
            if (auto instance = std::dynamic_pointer_cast<Instance>(element)) {
                instances.push_back(std::move(instance));
            }
        }
        return instances;
    }
    /// The first that stands for the record, or null.
    template <typename Instance, typename Record>
    std::shared_ptr<Instance> find(List<Instance> const& instances, Record const& record) const {
        for (auto const& instance : instances) {
            if (instance->standsFor(_number, record)) {
                return instance;
            }
        }
        return nullptr;
    }

    // Creation.cpp

    void addController();
    void addPool();
    void addPort(std::string const& name);
    void _createAllEnclosureInstances(KavrelEnclosures const& enclosures);
    void _createAllPhysicalDiskInstances(KavrelPhysicalDisks const& disks);
    void _createAllLogicalDiskInstances(KavrelLogicalDisks const& volumes);
    void addDisk(KavrelPhysicalDisk const& disk);
    void addStatistics(KavrelPhysicalDisk const& disk, std::shared_ptr<TRV_KQDiskDrive> const& drive);
    void addPath(KavrelPhysicalDisk const& disk, KavrelPhysicalPath const& path, int index,
                 std::shared_ptr<TRV_KQDiskDrive> const& drive,
                 std::shared_ptr<TRV_KQStorageExtent> const& extent);
    /// Logs how many objects have been made since the collection had this size.
    void logMade(unsigned sizeBefore) const;

    // Update.cpp

    void logChanges(ArrayChanges const& changes) const;
    void addAndRemove(ArrayChanges const& changes);
    void addGainedPaths(KavrelPhysicalDisks const& disks);
    /// For disks whose statistics didn't answer when their objects were made.
    void addGainedStatistics(KavrelPhysicalDisks const& disks);
    /// Takes the elements out with their associations.
    void remove(List<ControllerElement> const& elements);

    // Memberships.cpp

    /// Gives the controller exactly the redundancy sets, and the associations of disks with cages, pool,
    /// volumes and sets, that its last-seen records call for.
    void linkMembers();
    void updateRedundancySets(KavrelLogicalDisks const& volumes);
    using ExtentsByID = std::map<int32_t, std::shared_ptr<TRV_KQStorageExtent>>;
    void linkVolume(KavrelLogicalDisk const& record, std::shared_ptr<TRV_KQStorageVolume> const& volume,
                    std::shared_ptr<TRV_KQStorageRedundancySet> const& set, ExtentsByID const& extents);
    /// Keeps the association, or makes it. Nothing when an end is null.
    template <typename Class, typename First, typename Second>
    void link(std::shared_ptr<First> const& first, std::shared_ptr<Second> const& second);

    Logger const _logger;
    CmpiManagedInstanceCollection& _instances;
    int const _number;
    KavrelController* const _controller;
    bool const _isPlaceholder;

    // What stays for ever, and others are tied to.
    std::shared_ptr<TRV_KQArraySystem> _system;
    std::shared_ptr<TRV_KQArrayController> _arrayController;
    std::shared_ptr<TRV_KQPhysicalPackage> _package;
    std::shared_ptr<TRV_KQPortController> _portController;
    std::shared_ptr<TRV_KQSCSIProtocolController> _protocolController;
    std::shared_ptr<TRV_KQPrimordialPool> _primordialPool;
    std::shared_ptr<TRV_KQStoragePool> _pool;
    List<TRV_KQISASSCSIProtocolEndpoint> _initiators;

    // What comes and goes, by family.
    List<EnclosureElement> _ofEnclosures;
    List<DiskElement> _ofDisks;
    List<VolumeElement> _ofVolumes;

    /// The associations of `linkMembers`, by class and ends.
    struct Link {
        std::shared_ptr<CmpiManagedInstance> association;
        bool wanted = false;
    };
    std::map<std::tuple<void const*, void const*, std::type_index>, Link> _links;
};

}  // namespace TRV
