#include "collect/accumulate_server.h"

#include "collect/host_address.h"
#include "collect/server_key.h"
#include "provider/czmq_ptr.h"
#include "trindle/log.h"
#include "trindle/strings.h"

#include <cerrno>
#include <string_view>
#include <thread>

using namespace gorv;

namespace {

// How soon a request to stop is seen, and how long a pause ends the results.
constexpr int POLL_MILLISECONDS = 100;

std::string zmq_error(const std::string& what) {
    const int error = errno;
    return what + " (" + std::to_string(error) + "): " + zmq_strerror(error);
}

std::string own_address() {
    char* name = zsys_hostname();
    const std::string address = hostname_to_ip(name);
    zstr_free(&name);
    return address;
}

// +1 when a sender connects, -1 when one goes.
int read_event(zactor_t* monitor) {
    const czmq::Message message(zmsg_recv(monitor));
    if (!message)
        return 0;
    zframe_t* event = zmsg_first(message.get());
    return zframe_streq(event, "ACCEPTED") ? 1 : zframe_streq(event, "DISCONNECTED") ? -1 : 0;
}

} // namespace

struct serverd::Sockets {
    czmq::Socket results;
    czmq::Actor monitor;
    czmq::Poller poller;
};

// The endpoint with the address and port that senders can use; empty on failure.
std::string serverd::listen(const std::string& interface, Sockets& sockets) const {
    const std::string host = interface.empty() ? own_address() : interface;
    if (host.empty())
        return {};
    sockets.results.reset(zsock_new(ZMQ_PULL));
    zsock_t* results = sockets.results.get();
    if (!results || (!run_dir_.empty() && !protect_server(results, run_dir_)))
        return {};

    sockets.monitor.reset(zactor_new(zmonitor, results));
    if (!sockets.monitor)
        return {};
    zstr_sendx(sockets.monitor.get(), "LISTEN", "ACCEPTED", "DISCONNECTED", nullptr);
    zstr_sendx(sockets.monitor.get(), "START", nullptr);
    zsock_wait(sockets.monitor.get());

    const std::string wanted = "tcp://" + host + ":*";
    if (zsock_bind(results, "%s", wanted.c_str()) < 0) {
        log::ErrorLog(log::ERROR) << zmq_error("Error binding socket to " + wanted);
        return {};
    }
    // The monitor comes first, or a stream of results would hold its news up.
    sockets.poller.reset(zpoller_new(sockets.monitor.get(), results, nullptr));
    if (!sockets.poller) {
        log::ErrorLog(log::ERROR) << zmq_error("Error creating poller");
        return {};
    }
    char* endpoint = zsock_last_endpoint(results);
    const std::string bound = endpoint;
    zstr_free(&endpoint);
    log::ErrorLog(log::DEBUG) << "accumulate endpoint = " << bound;
    return bound;
}

bool serverd::accumulate(const CollectConfig& config, const provider_output::Datastore& datastore) {
    Sockets sockets;
    const std::string endpoint = listen(config.network_interface, sockets);
    endpoint_promise_.set_value(endpoint);
    return !endpoint.empty() && serve(datastore, sockets);
}

bool serverd::serve(const provider_output::Datastore& datastore, Sockets& sockets) {
    log::ErrorLog(log::NOTICE) << "Accumulate server started";
    zpoller_t* poller = sockets.poller.get();
    bool all_stored = true;
    for (;;) {
        const void* ready = zpoller_wait(poller, POLL_MILLISECONDS);
        if (zsys_interrupted) { // zpoller_terminated is true after any signal
            log::ErrorLog(log::NOTICE) << "Received SIGINT / SIGTERM. Cleaning up and stopping...";
            return false;
        }
        if (ready == sockets.monitor.get()) {
            runners_ += read_event(sockets.monitor.get());
        } else if (ready) {
            if (!running)
                log::ErrorLog(log::INFO) << "Draining queue of accumulated data providers";
            provider_output result;
            if (result.recv(sockets.results.get()) && !result.dbwrite(datastore)) {
                log::ErrorLog(log::ALERT) << "Error writing to database. Data lost!";
                all_stored = false;
            }
        } else if (zpoller_expired(poller)) { // else some signal has cut the wait short
            ++pauses_;
            if (!running)
                return all_stored;
        }
    }
}

bool serverd::wait_for_runners(std::chrono::milliseconds limit) const {
    // The server learns of connections by messages, so their count is only good once it
    // has had nothing left to read.
    const unsigned pauses = pauses_;
    const auto end = std::chrono::steady_clock::now() + limit;
    while (pauses_ == pauses || runners_ != 0) {
        if (std::chrono::steady_clock::now() >= end)
            return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    return true;
}
