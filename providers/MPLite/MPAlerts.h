#pragma once

#include <cstdint>
#include <string>

#include "ProviderFramework/alerts/AlertSender.h"

namespace TRV {

extern AlertClass const MP_ALERTS;

enum MPEvent {
    EVENT_MP_POLICY_CHANGED = 1,
    EVENT_MP_COLLECTION_OK = 2,
    EVENT_MP_COLLECTION_DEGRADED = 3,
    EVENT_MP_COLLECTION_ERROR = 4,
    EVENT_MP_FAILED_LOGINS = 5,
    EVENT_MP_SELF_TEST_ERROR = 6,
    EVENT_MP_INTERFACE_ERROR = 7
};

/// An event of the collection or its view; `text` is added to the description.
Alert makeCollectionAlert(MPEvent event, std::string const& element, std::string const& text = {});
/// An alarm of the processor, with the value that its trap carries.
Alert makeProcessorAlert(MPEvent event, uint32_t value = 0);
Alert makeMPHeartbeat();

}  // namespace TRV
