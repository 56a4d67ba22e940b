#include "ProviderFramework/model/AssociationEnd.h"

#include <algorithm>

#include "Physloc/TRVPhysloc.h"
#include "ProviderFramework/model/ManagedInstance.h"
#include "ProviderFramework/model/WantedPath.h"
#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

using CmpiCpp::CmpiObjectPath;

AssociationEnd::PathSource::~PathSource() = default;

bool AssociationEnd::isGone() const {
    return _path == nullptr && instance() == nullptr;
}

std::shared_ptr<CmpiManagedInstance> AssociationEnd::instance() const {
    auto const present = _instance.lock();
    return present != nullptr && !present->removed() ? present : nullptr;
}

CmpiObjectPath AssociationEnd::path() const {
    if (_path != nullptr) {
        return _path->path();
    }
    auto const present = instance();
    return present != nullptr ? present->getPath() : CmpiCpp::makeCmpiObjectPath(TRVUtil::getBroker());
}

bool AssociationEnd::is(CmpiManagedInstance& instance) const {
    if (_path == nullptr) {
        return _address == &instance && !isGone();
    }
    return _path->className == instance.getClassName() && _path->path() == instance.getPath();
}

bool AssociationEnd::isAt(WantedPath const& wanted) const {
    if (_path != nullptr) {
        return _path->className == wanted.path().getClassName() &&
               sameReference(_path->path(), wanted.path());
    }
    auto const present = instance();
    return present != nullptr && hasPath(*present, wanted);
}

bool AssociationEnd::isAt(AssociationSource const& source) const {
    if (_path != nullptr) {
        return isAt(source.path);
    }
    return std::find(source.instances.begin(), source.instances.end(), _address) != source.instances.end() &&
           !isGone();
}

ComputerSystemEnd::ComputerSystemEnd() : AssociationEnd(TRVUtil::getComputerSystemPath) {}

ChassisEnd::ChassisEnd() : AssociationEnd(TRVUtil::getChassisPath) {}

PCIDeviceEnd::PCIDeviceEnd(pcidev_t const& address)
    : AssociationEnd([address] {
          return TRVUtil::getPCIDevicePath(static_cast<int>(address.segment), static_cast<int>(address.bus),
                                           static_cast<int>(address.device),
                                           static_cast<int>(address.function));
      }) {}

}  // namespace TRV
