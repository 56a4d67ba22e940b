#pragma once

#include <vector>

#include "CmpiCpp/CmpiArray.h"

namespace TRV {

/// A CIM array of all values, in order: of std::string, bool or an unsigned integer type.
template <typename T>
CmpiCpp::CmpiArray toArray(std::vector<T> const& values);

}  // namespace TRV
