#include "collect/accumulate_server.h"

#include "collect/host_address.h"
#include "collect/server_key.h"
#include "handshake.h"
#include "pimmet/command.h"
#include "provider/socket_events.h"
#include "trindle/log.h"
#include "trindle/output_log.h"
#include "trindle/strings.h"

#include <algorithm>
#include <cerrno>
#include <set>

using namespace gorv;
using namespace gorv::collect;

namespace {

using Clock = std::chrono::steady_clock;

// How soon a request to stop is seen, and how long a pause ends the results.
constexpr std::chrono::milliseconds PAUSE(100);

// Bytes of output that are stored together at most, but for the last result.
constexpr std::size_t BATCH_SIZE = 16 << 20;

// A provider's output with what the encryption adds.
constexpr int LARGEST_FRAME = util::cmd::LENGTH_LIMIT + 1024;

std::string zmq_error(const std::string& what) {
    const int error = errno;
    return what + " (" + std::to_string(error) + "): " + zmq_strerror(error);
}

int milliseconds_until(Clock::time_point time) {
    const auto left = std::chrono::ceil<std::chrono::milliseconds>(time - Clock::now());
    return std::max(static_cast<int>(left.count()), 0);
}

std::string own_address() {
    char* name = zsys_hostname();
    const std::string address = hostname_to_ip(name);
    zstr_free(&name);
    return address;
}

} // namespace

struct serverd::Sockets {
    ~Sockets() {
        if (results) // without a listener its last events would block it
            zmq_socket_monitor(zsock_resolve(results.get()), nullptr, 0);
    }

    czmq::Socket results;
    czmq::Socket monitor; // tells who connects to the first one
    czmq::Poller poller;
    int port = 0;
};

// The endpoint with the address and port that senders can use; empty on failure.
std::string serverd::listen(const std::string& interface, Sockets& sockets) const {
    const std::string host = interface.empty() ? own_address() : interface;
    if (host.empty())
        return {};
    sockets.results.reset(zsock_new(ZMQ_PULL));
    zsock_t* results = sockets.results.get();
    // Results wait on their nodes rather than here: those of a large cluster may be more than
    // the memory holds.
    if (results) {
        zsock_set_rcvhwm(results, 1);
        zsock_set_maxmsgsize(results, LARGEST_FRAME);
    }
    if (!results || (!run_dir_.empty() && !protect_server(results, run_dir_)))
        return {};

    sockets.monitor = watch_events(results, ZMQ_EVENT_ACCEPTED | ZMQ_EVENT_DISCONNECTED);
    if (!sockets.monitor)
        return {};

    const std::string wanted = "tcp://" + host + ":*";
    sockets.port = zsock_bind(results, "%s", wanted.c_str());
    if (sockets.port < 0) {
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
    std::chrono::milliseconds waited{}; // in vain, since it is to stop
    std::set<int> connections;
    Clock::time_point next_look; // at those connections
    // Only results break a pause. Senders that are refused, as those of a collection that was
    // killed and had this port, try again and again.
    for (auto pause_end = Clock::now() + PAUSE;;) {
        const void* ready = zpoller_wait(poller, milliseconds_until(pause_end));
        if (const auto now = Clock::now(); now >= next_look) {
            end_floods(connections, sockets.port);
            next_look = now + PAUSE;
        }
        // Any signal ends the wait, but only some are meant for us.
        if (zsys_interrupted || (zpoller_terminated(poller) && errno != EINTR)) {
            log::ErrorLog(log::NOTICE) << "Received SIGINT / SIGTERM. Cleaning up and stopping...";
            return false;
        }
        if (ready == sockets.monitor.get()) {
            const SocketEvent event = read_event(sockets.monitor.get());
            if (event.type == ZMQ_EVENT_ACCEPTED)
                connections.insert(event.value);
            else if (event.type == ZMQ_EVENT_DISCONNECTED)
                connections.erase(event.value);
        } else if (ready) {
            all_stored &= store(receive(sockets.results.get()), datastore);
            ++arrivals_;
            waited = {};
            pause_end = Clock::now() + PAUSE;
        } else if (zpoller_expired(poller)) {
            // It learns of connections by messages, so their list is only good now that nothing
            // is left to read.
            all_sent_ = std::ranges::none_of(connections, has_passed_handshake);
            if (!running && (all_sent_ || (waited += PAUSE) >= patience_.load()))
                return all_stored;
            pause_end = Clock::now() + PAUSE;
        }
    }
}

// What has come by now, within reason.
std::vector<provider_output> serverd::receive(void* socket) const {
    std::vector<provider_output> results;
    std::size_t size = 0;
    do {
        if (!running)
            log::ErrorLog(log::INFO) << "Draining queue of accumulated data providers";
        provider_output result;
        if (!result.recv(socket) ||
            (admits_ && !admits_(result.node(), provider::get_text(result.header.hostname))))
            continue;
        if (log::LOG_LEVEL < log::INFO) // which tells more of each
            log::OutputLog() << ".";
        size += result.stdout.size() + result.stderr.size();
        results.push_back(std::move(result));
    } while (size < BATCH_SIZE && !zsys_interrupted && (zsock_events(socket) & ZMQ_POLLIN));
    return results;
}

bool serverd::store(const std::vector<provider_output>& results,
                    const provider_output::Datastore& datastore) {
    const bool at_once = results.size() > 1 && provider_output::dbwrite(results, datastore);
    bool all_stored = true;
    for (const provider_output& result : results)
        if (at_once || result.dbwrite(datastore)) {
            const std::lock_guard guard(stored_lock_);
            stored_.emplace(result.node(), provider::get_text(result.header.name));
        } else {
            log::ErrorLog(log::ALERT) << "Error writing to database. Data lost!";
            all_stored = false;
        }
    return all_stored;
}

ResultNames serverd::stored() const {
    const std::lock_guard guard(stored_lock_);
    return stored_;
}
