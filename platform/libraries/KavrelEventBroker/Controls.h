#pragma once

#include <functional>

#include "KavrelEventBroker/eventbroker.h"

/// What tests can make the event broker do.
///
/// By itself the broker looks at the machine's "arrays" once a simulated second. A controller whose
/// description has changed ("blinking" aside) reports one significant event, unless it has "reportsEvents":
/// false; a no-more-events event follows.
namespace sim::eventbroker {

/// Looks at once, and returns when every reader has dealt with all its events and waits again: the changed
/// controllers are refreshed then. False when a reader takes more than half a minute.
bool lookNow();
/// Does something at a moment when a reader is there and none is at work, and keeps them waiting meanwhile.
/// False when no such moment comes within half a minute.
bool whileIdle(std::function<void()> const& action);

/// These queue an event for every registered reader; `lookNow` waits until it is dealt with.
void queue(kq_event_t const&);
void queueNull();
void queueNoMoreEvents();
void queueTimeout();

void refuseRegistration(bool refuse);

}  // namespace sim::eventbroker
