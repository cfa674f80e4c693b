#include "run_provider/server_watch.h"

#include "pimmet/command.h"
#include "provider/socket_events.h"
#include "trindle/log.h"

#include <unistd.h>

#include <chrono>
#include <cstdlib>
#include <utility>

using namespace std::chrono_literals;

namespace {

// A connection that breaks is made again by itself.
constexpr auto PATIENCE = 30s;

void watch(const czmq::Socket& events, const std::string& endpoint) {
    using Clock = std::chrono::steady_clock;
    bool connected = false;
    auto since = Clock::now();
    while (connected || Clock::now() < since + PATIENCE)
        switch (read_event(events.get()).type) {
        case ZMQ_EVENT_HANDSHAKE_SUCCEEDED:
            connected = true;
            break;
        case ZMQ_EVENT_DISCONNECTED:
            // Whoever listens on the port by now and refuses us isn't the collection.
            if (std::exchange(connected, false))
                since = Clock::now();
            break;
        case ZMQ_EVENT_MONITOR_STOPPED:
            return;
        }
    gorv::log::ErrorLog(gorv::log::ERROR)
        << "The collection doesn't answer at " << endpoint
        << ". Results of this node are lost. If nodes can't reach that address, open the "
           "firewall there, or set network_interface in the configuration.";
    gorv::util::cmd::stop_all();
    _exit(EXIT_FAILURE); // an ordinary exit would wait for the collection
}

} // namespace

void ServerWatch::start(zsock_t* results, const std::string& endpoint) {
    // Tells of a host that has lost its power, and so can't end its connections.
    zsock_set_tcp_keepalive(results, 1);
    zsock_set_tcp_keepalive_idle(results, 60);
    zsock_set_tcp_keepalive_intvl(results, 10);
    czmq::Socket events =
        watch_events(results, ZMQ_EVENT_HANDSHAKE_SUCCEEDED | ZMQ_EVENT_DISCONNECTED |
                                  ZMQ_EVENT_MONITOR_STOPPED);
    if (!events)
        return;
    zsock_set_rcvtimeo(events.get(), 1000);
    thread_ = std::thread([events = std::move(events), endpoint] { watch(events, endpoint); });
}

ServerWatch::~ServerWatch() {
    if (thread_.joinable())
        thread_.join();
}
