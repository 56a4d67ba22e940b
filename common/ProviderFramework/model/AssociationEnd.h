#pragma once

#include <concepts>
#include <memory>
#include <vector>

#include "CmpiCpp/CmpiObjectPath.h"
#include "ProviderFramework/model/CmpiManagedInstance.h"

struct pcidev_t;

namespace TRV {

class WantedPath;

/// An object whose associations are looked for: its path, and the provider's own instances that have it.
struct AssociationSource {
    WantedPath const& path;
    std::vector<CmpiManagedInstance const*> instances;
};

/// One end of an association: an instance of the same provider, or the path of another provider's instance.
/// Paths are asked for at each use, because keys change. An instance that is destroyed or was removed from
/// its collection is no end any more.
class AssociationEnd {
  public:
    template <std::derived_from<CmpiManagedInstance> Instance>
    AssociationEnd(std::shared_ptr<Instance> const& instance)
        : _address(instance.get()), _instance(instance) {}
    /// A path that never changes.
    AssociationEnd(CmpiCpp::CmpiObjectPath const& path) : AssociationEnd([path] { return path; }) {}

    bool isGone() const;
    /// Null when the end is a path or is gone.
    std::shared_ptr<CmpiManagedInstance> instance() const;
    /// Empty when the end is gone.
    CmpiCpp::CmpiObjectPath path() const;

    bool is(CmpiManagedInstance& instance) const;
    bool isAt(WantedPath const& path) const;
    bool isAt(AssociationSource const& source) const;

  protected:
    /// What gives the path.
    template <std::invocable Source>
    explicit AssociationEnd(Source source) : _path(std::make_shared<PathFrom<Source>>(source)) {}

  private:
    struct PathSource {
        explicit PathSource(CmpiCpp::CmpiName const& className) : className(className) {}
        virtual ~PathSource();
        virtual CmpiCpp::CmpiObjectPath path() const = 0;
        CmpiCpp::CmpiName const className;
    };
    template <typename Source>
    struct PathFrom : PathSource {
        explicit PathFrom(Source const& source) : PathSource(source().getClassName()), source(source) {}
        CmpiCpp::CmpiObjectPath path() const override { return source(); }
        Source const source;
    };

    CmpiManagedInstance const* _address = nullptr;
    std::weak_ptr<CmpiManagedInstance> _instance;
    std::shared_ptr<PathSource const> _path;
};

// The classes of ends that other plug-ins serve.

struct ComputerSystemEnd : AssociationEnd {
    ComputerSystemEnd();
};
struct ChassisEnd : AssociationEnd {
    ChassisEnd();
};
struct PCIDeviceEnd : AssociationEnd {
    explicit PCIDeviceEnd(pcidev_t const& address);
};

/// An end of one class, or of any that derives from it. Nothing else converts to it.
template <typename Class>
class End : public AssociationEnd {
  public:
    template <std::derived_from<Class> Instance>
    End(std::shared_ptr<Instance> const& instance) : AssociationEnd(instance) {}
    template <std::same_as<Class> Foreign>
    requires std::derived_from<Foreign, AssociationEnd> End(Foreign const& end) : AssociationEnd(end) {}
};

}  // namespace TRV
