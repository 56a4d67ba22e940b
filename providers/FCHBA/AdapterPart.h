#pragma once

#include <cstddef>
#include <string>

#include "FcHbaMRA/FcHbaMRA.h"
#include "ProviderFramework/model/ManagedInstance.h"
#include "ProviderFramework/util/OperationalStatus.h"

namespace TRV {

/// What the classes of one adapter have in common. They keep nothing of it: each shows what the adapter last
/// read, and some have it read again. So all of them are used under the provider's lock.
class AdapterPart : public ManagedInstance {
  protected:
    /// The provider owns the adapter. `adapterNumber` counts the adapters of a card, from 1.
    AdapterPart(Logger const& logger, char const* className, FcHbaAdapter& adapter, int adapterNumber)
        : ManagedInstance(logger, className), _adapter(adapter), _adapterNumber(adapterNumber) {}

    /// "WWN:NUMBER".
    std::string shortId() const;
    /// "WWN:SERIAL:NUMBER".
    std::string longId() const;
    /// "PCI Slot 4".
    std::string slotText() const;

    FcHbaAdapter& _adapter;
    int const _adapterNumber;
};

struct PortStatus {
    operationalStatus status;
    char const* description;
};

/// What the classes of one port have in common.
class PortPart : public AdapterPart {
  public:
    /// By the state that was last read.
    PortStatus getPortStatus() const;

  protected:
    PortPart(Logger const& logger, char const* className, FcHbaAdapter& adapter, int adapterNumber,
             size_t portIndex)
        : AdapterPart(logger, className, adapter, adapterNumber), _portIndex(portIndex) {}

    /// One with state 0, empty texts and zero values when the adapter has no such port.
    FcHbaPort const& port() const;
    /// "QZT:WWN-PORTWWN".
    std::string portId() const;

  private:
    size_t const _portIndex;
};

}  // namespace TRV
