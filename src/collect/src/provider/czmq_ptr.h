// Owners of CZMQ objects.
#pragma once

#include <czmq.h>

#include <memory>

namespace czmq {

struct Release {
    void operator()(zcert_t* certificate) const { zcert_destroy(&certificate); }
    void operator()(zmsg_t* message) const { zmsg_destroy(&message); }
    void operator()(zpoller_t* poller) const { zpoller_destroy(&poller); }
    void operator()(zsock_t* socket) const { zsock_destroy(&socket); }
};

using Certificate = std::unique_ptr<zcert_t, Release>;
using Message = std::unique_ptr<zmsg_t, Release>;
using Poller = std::unique_ptr<zpoller_t, Release>;
using Socket = std::unique_ptr<zsock_t, Release>;

} // namespace czmq
