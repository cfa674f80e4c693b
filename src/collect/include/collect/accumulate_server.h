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
#include <future>
#include <string>
#include <vector>

class serverd {
public:
    // Only senders that can read the directory are heard; without one, all are.
    explicit serverd(std::string run_dir = {}) : run_dir_(std::move(run_dir)) {}

    // Listens on the configured interface, else on this host's own address, until
    // "running" is cleared and nothing more has come for 100 ms. False when it couldn't
    // start, was interrupted or couldn't store every result.
    bool accumulate(const gorv::CollectConfig& config, const provider_output::Datastore& datastore);

    // Waits until the server listens, or has given up.
    std::string get_endpoint() const { return endpoint_.get(); }

    // Clears "running", but lets the server go on until every runner has handed in its results
    // and gone, or nothing has come for the given time. Returns at once.
    void stop_after_runners(std::chrono::milliseconds limit) {
        patience_ = limit;
        running = false;
    }

    // To be asked once "accumulate" has ended: whether no runner was left, and which results are
    // in the database.
    bool all_sent() const { return runners_ == 0; }
    const ResultNames& stored() const { return stored_; }

    std::atomic<bool> running = true;

private:
    struct Sockets;

    std::string listen(const std::string& interface, Sockets& sockets) const;
    bool serve(const provider_output::Datastore& datastore, Sockets& sockets);
    std::vector<provider_output> receive(void* socket) const;
    bool store(const std::vector<provider_output>& results,
               const provider_output::Datastore& datastore);

    const std::string run_dir_;
    std::promise<std::string> endpoint_promise_;
    const std::shared_future<std::string> endpoint_ = endpoint_promise_.get_future();
    std::atomic<std::chrono::milliseconds> patience_{}; // with runners, once it is to stop
    int runners_ = 0;                                   // connected now
    ResultNames stored_;
};
