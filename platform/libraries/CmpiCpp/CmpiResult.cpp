#include "CmpiCpp/CmpiResult.h"

namespace CmpiCpp {

CmpiInstanceResult::~CmpiInstanceResult() = default;
CmpiObjectPathResult::~CmpiObjectPathResult() = default;
CmpiMethodResult::~CmpiMethodResult() = default;

}  // namespace CmpiCpp
