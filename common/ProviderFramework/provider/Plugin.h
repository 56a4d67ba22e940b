#pragma once

#include <cstdint>

#include "ProviderFramework/provider/ProviderFactory.h"

namespace TRV {

/// What a plug-in is. Each defines one, `TRV::plugin`; the entry glue that is compiled into it does the rest.
struct Plugin {
    /// The name that the object manager knows the provider by.
    char const* provider;
    /// The class by which the executive finds the plug-in; null for one that isn't polled.
    char const* autostart = nullptr;
    /// Ticks between two polls, and where the count to the first one starts.
    uint16_t interval = 0;
    uint16_t stagger = 0;
    /// Whether the process id follows the provider's name in the log source.
    bool logProcessId = false;
    ProviderFactory create;
};

extern Plugin const plugin;

template <typename Provider>
CmpiCpp::CmpiProvider* create(CmpiCpp::CmpiBroker const& broker, Logger& logger) {
    return new Provider(broker, logger);
}

}  // namespace TRV
