#pragma once

#include <cstdint>
#include <span>

namespace TRV {

enum class Machines { All, Ia64, Other };

/// The alert catalogue's plain data. Senders complete the texts that end in a blank or a colon.
struct IndicationRow {
    Machines machines;
    char const* className;
    int32_t id;
    char const* providerName;
    char const* eventID;
    int32_t severity;
    uint32_t category;
    uint16_t alertType;
    uint16_t probableCause;
    char const* description;
    char const* summary;
    char const* probableCauseDescription;
    char const* recommendedAction;
    uint32_t subCategory = 0;
    char const* otherCategory = "";
};

/// In the order in which a class lists its records.
extern std::span<IndicationRow const> const INDICATION_ROWS;

}  // namespace TRV
