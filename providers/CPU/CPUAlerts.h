/*
 * Declares the events a processor can raise and the two calls that lead from a status to an alert.
 */
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "Brivo/physloc.h"
#include "ProviderFramework/alerts/AlertSender.h"
#include "ProviderFramework/util/OperationalStatus.h"

namespace TRV {

extern AlertClass const CPU_ALERTS;

enum CPUEvent { EVENT_CPU_FAILED = 1, EVENT_CPU_DISABLED = 2, EVENT_CPU_FAILING = 3 };

/// Nothing for a status that is no news.
std::optional<CPUEvent> eventOf(operationalStatus status);

// `processor` serves as the description and goes into both trap oids.
Alert makeCPUAlert(CPUEvent event, uint32_t processor, std::string const& path, physloc_t const& location);

}  // namespace TRV
