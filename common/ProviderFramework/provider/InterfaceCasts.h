#pragma once

#include "CmpiCpp/CmpiProvider.h"

namespace TRV {

// A provider as one of its interfaces. Each throws 100 for a null pointer and for a provider without the
// interface, and never returns null.
CmpiCpp::CmpiInstanceProvider* asInstanceProvider(CmpiCpp::CmpiProvider* provider);
CmpiCpp::CmpiMethodProvider* asMethodProvider(CmpiCpp::CmpiProvider* provider);
CmpiCpp::CmpiAssociationProvider* asAssociationProvider(CmpiCpp::CmpiProvider* provider);
CmpiCpp::CmpiIndicationProvider* asIndicationProvider(CmpiCpp::CmpiProvider* provider);

}  // namespace TRV
