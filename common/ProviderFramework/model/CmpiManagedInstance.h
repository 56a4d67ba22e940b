#pragma once

#include <atomic>
#include <vector>

#include "CmpiCpp/CmpiArgs.h"
#include "CmpiCpp/CmpiInstance.h"
#include "CmpiCpp/CmpiResult.h"

namespace TRV {

/// The object behind one CIM instance that a provider publishes.
class CmpiManagedInstance {
  public:
    CmpiManagedInstance() = default;
    CmpiManagedInstance(CmpiManagedInstance const&) = delete;
    CmpiManagedInstance& operator=(CmpiManagedInstance const&) = delete;
    virtual ~CmpiManagedInstance();

    /// The path that the instance is known by, the host name included.
    virtual CmpiCpp::CmpiObjectPath getPath() = 0;
    virtual CmpiCpp::CmpiInstance getInstance() = 0;
    /// Throws 17 (method not found) unless the class has methods.
    virtual void invokeMethod(CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                              CmpiCpp::CmpiMethodResult& result);
    virtual CmpiCpp::CmpiName getClassName() = 0;

    /// Whether queries report the instance.
    bool visible() const { return _visible; }
    void setVisible(bool visible) { _visible = visible; }
    /// Whether its collection has let go of it. Who still holds it holds something that no query reports.
    bool removed() const { return _removed; }

  private:
    friend class CmpiManagedInstanceCollection;

    std::atomic<bool> _visible{true};
    std::atomic<bool> _removed{false};
};

/// An association with two ends.
class CmpiManagedInstanceAssociation : public CmpiManagedInstance {
  public:
    ~CmpiManagedInstanceAssociation() override;
    /// The path of the other end, or an empty path when the given one is neither.
    virtual CmpiCpp::CmpiObjectPath getAssociatedPath(CmpiCpp::CmpiObjectPath const& oneEnd) = 0;
};

/// An association with more than two ends.
class CmpiManagedInstanceMultiAssociation : public CmpiManagedInstance {
  public:
    ~CmpiManagedInstanceMultiAssociation() override;
    /// The paths of all other ends in a fixed order; none when the given path is no end.
    virtual std::vector<CmpiCpp::CmpiObjectPath> getAssociatedPaths(
        CmpiCpp::CmpiObjectPath const& oneEnd) = 0;
};

}  // namespace TRV
