#pragma once

#include <utility>

#include "ProviderFramework/alerts/AlertSender.h"
#include "ProviderFramework/provider/Outbox.h"

namespace TRV {

/// Where a worker's instances report their events: in the outbox, or nowhere while indications are disabled.
class AlertQueue {
  public:
    AlertQueue(AlertSender const& sender, Outbox& outbox, bool enabled)
        : _sender(sender), _outbox(outbox), _enabled(enabled) {}

    bool isEnabled() const { return _enabled; }
    void add(Alert alert) const {
        if (_enabled) {
            _outbox.alert(_sender, std::move(alert));
        }
    }

  private:
    AlertSender const& _sender;
    Outbox& _outbox;
    bool const _enabled;
};

}  // namespace TRV
