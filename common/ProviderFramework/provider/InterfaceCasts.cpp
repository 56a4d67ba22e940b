#include "ProviderFramework/provider/InterfaceCasts.h"

#include "CmpiCpp/CmpiStatus.h"

namespace TRV {

namespace {

template <typename Interface>
Interface* cast(CmpiCpp::CmpiProvider* provider, char const* failure) {
    if (auto* const found = dynamic_cast<Interface*>(provider)) {
        return found;
    }
    throw CmpiCpp::CmpiStatus(CMPI_RC_ERROR_SYSTEM, failure);
}

}  // namespace

CmpiCpp::CmpiInstanceProvider* asInstanceProvider(CmpiCpp::CmpiProvider* provider) {
    return cast<CmpiCpp::CmpiInstanceProvider>(provider, "Not an instance provider");
}

CmpiCpp::CmpiMethodProvider* asMethodProvider(CmpiCpp::CmpiProvider* provider) {
    return cast<CmpiCpp::CmpiMethodProvider>(provider, "Not a method provider");
}

CmpiCpp::CmpiAssociationProvider* asAssociationProvider(CmpiCpp::CmpiProvider* provider) {
    return cast<CmpiCpp::CmpiAssociationProvider>(provider, "Not an association provider");
}

CmpiCpp::CmpiIndicationProvider* asIndicationProvider(CmpiCpp::CmpiProvider* provider) {
    return cast<CmpiCpp::CmpiIndicationProvider>(provider, "Not an indication provider");
}

}  // namespace TRV
