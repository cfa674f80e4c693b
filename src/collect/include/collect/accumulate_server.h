// Receives the results of a run's providers and stores them, on a thread of its own:
//
//     serverd server(run_dir);
//     auto stored = std::async(std::launch::async, [&] { return server.accumulate(...); });
//     std::string endpoint = server.get_endpoint(); // for the runners; empty on failure
//     ...
//     server.stop_after_runners(30s);
//     bool good = stored.get() && server.all_sent();
#pragma once

#include "collect/provider_output.h"
#include "collect/result_names.h"
#include "model/config.h"

#include <atomic>
#include <chrono>
#include <functional>
#include <future>
#include <mutex>
#include <string>
#include <vector>

class serverd {
public:
    // Asked on the server's thread whether a node's result may be stored under the host name.
    using Admission = std::function<bool(const std::string& node, const std::string& host)>;

    // Only senders that can read the directory are heard; without one, all are.
    explicit serverd(std::string run_dir = {}, Admission admits = {})
        : run_dir_(std::move(run_dir)), admits_(std::move(admits)) {}

    // Listens on the configured interface, else on this host's own address, until
    // "running" is cleared and nothing more has come for 100 ms. False when it couldn't
    // start, was interrupted or couldn't store every result.
    bool accumulate(const gorv::CollectConfig& config, const provider_output::Datastore& datastore);

    // Waits until the server listens, or has given up.
    std::string get_endpoint() const { return endpoint_.get(); }

    // Clears "running", but lets the server go on until every runner has handed in its results
    // and gone, or nothing has come for the given time. Who hasn't the key is no runner.
    // Returns at once.
    void stop_after_runners(std::chrono::milliseconds limit) {
        patience_ = limit;
        running = false;
    }

    // Whether no runner was left. To be asked once "accumulate" has ended.
    bool all_sent() const { return all_sent_; }
    // Which results are in the database by now.
    gorv::collect::ResultNames stored() const;
    // Grows whenever results have come.
    unsigned arrivals() const { return arrivals_; }

    std::atomic<bool> running = true;

private:
    struct Sockets;

    std::string listen(const std::string& interface, Sockets& sockets) const;
    bool serve(const provider_output::Datastore& datastore, Sockets& sockets);
    std::vector<provider_output> receive(void* socket) const;
    bool store(const std::vector<provider_output>& results,
               const provider_output::Datastore& datastore);

    const std::string run_dir_;
    const Admission admits_;
    std::promise<std::string> endpoint_promise_;
    const std::shared_future<std::string> endpoint_ = endpoint_promise_.get_future();
    std::atomic<std::chrono::milliseconds> patience_{}; // with runners, once it is to stop
    bool all_sent_ = true;
    std::atomic<unsigned> arrivals_ = 0;
    mutable std::mutex stored_lock_;
    gorv::collect::ResultNames stored_;
};
