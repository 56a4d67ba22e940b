#include "ProviderFramework/model/CmpiManagedInstance.h"

#include "CmpiCpp/CmpiStatus.h"

namespace TRV {

CmpiManagedInstance::~CmpiManagedInstance() = default;

void CmpiManagedInstance::invokeMethod(CmpiCpp::CmpiName const&, CmpiCpp::CmpiArgs const&,
                                       CmpiCpp::CmpiMethodResult&) {
    throw CmpiCpp::CmpiStatus(CMPI_RC_ERR_METHOD_NOT_FOUND);
}

CmpiManagedInstanceAssociation::~CmpiManagedInstanceAssociation() = default;

CmpiManagedInstanceMultiAssociation::~CmpiManagedInstanceMultiAssociation() = default;

}  // namespace TRV
