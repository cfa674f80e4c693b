// What happens to the connections of a socket, as ZMQ_EVENT_ numbers.
#pragma once

#include "provider/czmq_ptr.h"

#include <cstdint>

// A socket to read the chosen events from; none, after an error record, when it can't be made.
// It has to be there before the watched one is bound or connected.
czmq::Socket watch_events(zsock_t* watched, int events);

// The next event; 0 when the socket's time for receiving is over.
std::uint16_t read_event(zsock_t* events);
