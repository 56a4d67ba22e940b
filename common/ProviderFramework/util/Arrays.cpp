/*
 * Copies a vector into a CMPI array made by the broker that TRVUtil holds at that moment.
 */
#include "ProviderFramework/util/Arrays.h"

#include <cstdint>
#include <string>

#include "ProviderFramework/util/TRVUtil.h"

namespace TRV {

template <typename T>
CmpiCpp::CmpiArray toArray(std::vector<T> const& values) {
    // The element type comes from a default value of T, so even an empty vector gives a typed
    // array.
    auto array = CmpiCpp::makeCmpiArray(TRVUtil::getBroker(), static_cast<uint32_t>(values.size()),
                                        CmpiCpp::CmpiData(T()).getType());
    for (uint32_t i = 0; i < values.size(); ++i) {
        array.setElementAt(i, T(values[i]));
    }
    return array;
}

// The template's body is visible only here, so another element type needs a line of its own or it
// won't link.
template CmpiCpp::CmpiArray toArray(std::vector<std::string> const&);
template CmpiCpp::CmpiArray toArray(std::vector<bool> const&);
template CmpiCpp::CmpiArray toArray(std::vector<uint8_t> const&);
template CmpiCpp::CmpiArray toArray(std::vector<uint16_t> const&);
template CmpiCpp::CmpiArray toArray(std::vector<uint32_t> const&);
template CmpiCpp::CmpiArray toArray(std::vector<uint64_t> const&);

}  // namespace TRV
