#pragma once

#include <string>
#include <vector>

#include "CmpiCpp/CmpiInstance.h"

namespace TRV {

/// "TYPE NAME = VALUE" for each property, in order.
inline std::vector<std::string> describe(CmpiCpp::CmpiInstance const& instance) {
    std::vector<std::string> lines;
    for (uint32_t i = 0; i < instance.getPropertyCount(); ++i) {
        auto const [name, value] = instance.getPropertyAt(i);
        lines.push_back(CmpiCpp::CmpiData::typeToString(value.getType()) + " " + name.str() + " = " +
                        value.str());
    }
    return lines;
}

/// "NAME=VALUE" for each property, in order; from `first` on, if one is named.
inline std::vector<std::string> assignments(CmpiCpp::CmpiInstance const& instance,
                                            std::string const& first = {}) {
    std::vector<std::string> lines;
    for (uint32_t i = 0; i < instance.getPropertyCount(); ++i) {
        auto const [name, value] = instance.getPropertyAt(i);
        if (!lines.empty() || first.empty() || name == first) {
            lines.push_back(name.str() + "=" + value.str());
        }
    }
    return lines;
}

/// The names of the instance's keys in their order, and for a reference the class that it leads to:
/// "Antecedent:TRV_FanSlot Dependent:TRV_FanModule".
inline std::string describeKeys(CmpiCpp::CmpiInstance const& instance) {
    std::string keys;
    for (uint32_t i = 0; i < instance.getPath().getKeyCount(); ++i) {
        auto const [name, value] = instance.getPath().getKeyAt(i);
        keys += (i == 0 ? "" : " ") + name.str();
        if (value.getType() == CMPI_ref) {
            keys += ":" + value.as<CmpiCpp::CmpiObjectPath>().getClassName().str();
        }
    }
    return keys;
}

}  // namespace TRV
