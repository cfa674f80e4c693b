// What happens to the connections of a socket, as ZMQ_EVENT_ numbers.
#pragma once

#include "provider/czmq_ptr.h"

#include <cstdint>

// An embedding program may well have functions of these names.
namespace gorv::collect {

// A socket to read the chosen events from; none, after an error record, when it can't be made.
// It has to be there before the watched one is bound or connected.
czmq::Socket watch_events(zsock_t* watched, int events);

struct SocketEvent {
    std::uint16_t type = 0;
    std::int32_t value = 0; // of a connection that begins or ends: its file descriptor
};

// The next event; of type 0 when the socket's time for receiving is over.
SocketEvent read_event(zsock_t* events);

} // namespace gorv::collect

using gorv::collect::read_event;
using gorv::collect::SocketEvent;
using gorv::collect::watch_events;
