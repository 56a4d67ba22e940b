#pragma once

#include <cstdint>
#include <string>

#include "ManagedResourceAdapters/MPMRA/MPMRA.h"
#include "ProviderFramework/model/ManagedInstance.h"
#include "ProviderFramework/util/OperationalStatus.h"

namespace TRV {

/// The status of a processor, a controller or the collection. A higher code is a worse one.
struct MPStatus {
    operationalStatus code;
    char const* text;
    uint16_t healthState;
};

inline constexpr MPStatus MP_STATUS_UNKNOWN = {OPSTATUS_UNKNOWN, "Unknown", 0};
inline constexpr MPStatus MP_STATUS_OK = {OPSTATUS_OK, "OK", 5};
inline constexpr MPStatus MP_STATUS_DEGRADED = {OPSTATUS_DEGRADED, "Degraded", 10};
inline constexpr MPStatus MP_STATUS_ERROR = {OPSTATUS_ERROR, "Error", 20};

inline MPStatus worse(MPStatus const& one, MPStatus const& other) {
    return other.code > one.code ? other : one;
}

/// What the classes of one management processor have in common: its number, and a copy of its data that the
/// adapter renews in part.
class MPPart : public ManagedInstance {
  public:
    void setData(MPMRADataObject const& data) { _data = data; }

  protected:
    /// The adapter must outlive all requests.
    MPPart(Logger const& logger, char const* className, int number, MPMRADataObject const& data,
           MPMRA& adapter);

    /// The processor's health, which is that of its network interface.
    struct Condition {
        mpEnabledEnum enabled;
        int nicCondition;
        MPStatus status;
        operationalStatus nicStatus;
        char const* nicText;
    };
    /// Asks the processor.
    Condition readCondition();

    /// The part's Name, DeviceID or InstanceID.
    std::string id() const;
    std::string productName() const;
    /// The product name, and whether the processor is active.
    std::string caption(mpEnabledEnum enabled) const;

    int const _number;
    MPMRADataObject _data;
    MPMRA& _adapter;
};

}  // namespace TRV
