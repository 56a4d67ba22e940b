#pragma once

#include <cstddef>
#include <cstdint>

#include "Logger/Logger.h"

/// What a controller reports. Its numbers are little-endian, as the host's are.
struct kq_event_t {
    uint8_t lun[8];
    char device_node[1024];
    /// The broker's own; ask the two functions below.
    uint32_t kind;
    uint32_t time;
    uint16_t event_class;
    uint16_t code;
    uint16_t detail;
    /// These four tell of a logical drive's change of status.
    uint16_t logical_drive;
    uint8_t previous_state;
    uint8_t new_state;
    uint8_t spare_state;
    uint8_t more_data[59];
    char message[80];
};
static_assert(offsetof(kq_event_t, device_node) == 8 && offsetof(kq_event_t, time) == 1036 &&
              offsetof(kq_event_t, event_class) == 1040 && offsetof(kq_event_t, code) == 1042 &&
              offsetof(kq_event_t, detail) == 1044 && offsetof(kq_event_t, logical_drive) == 1046 &&
              offsetof(kq_event_t, previous_state) == 1048 && offsetof(kq_event_t, new_state) == 1049 &&
              offsetof(kq_event_t, spare_state) == 1050 && offsetof(kq_event_t, message) == 1110);

/// Runs a broker on the caller's thread until it is stopped. Each start takes one stop, which may come first.
int kq_eventbroker_start(Logger const&, int mode);
void kq_eventbroker_stop();

/// Waits for the broker to come up. The consumer's handle, or a negative number.
int kq_eventbroker_register_for_events();
/// Waits for the next event, which the caller frees. Null when the broker fails.
kq_event_t* kq_eventbroker_get_event(int handle, int timeoutSeconds);
/// Whether the event only marks the end of a burst, or of a wait in vain.
int kq_eventbroker_no_more_events(kq_event_t const*);
int kq_eventbroker_timeout_event(kq_event_t const*);
void kq_eventbroker_free_event(kq_event_t*);
/// The consumer's pending wait and all its later ones time out at once.
void kq_eventbroker_request_server_shutdown(int handle);
void kq_eventbroker_disconnect(int handle);
