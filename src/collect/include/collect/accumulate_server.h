// Receives the results of a run's providers and stores them, on a thread of its own:
//
//     serverd server(run_dir);
//     auto stored = std::async(std::launch::async, [&] { return server.accumulate(...); });
//     std::string endpoint = server.get_endpoint(); // for the runners; empty on failure
//     ...
//     server.wait_for_runners(30s);
//     server.running = false;
//     bool good = stored.get();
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

    // Waits until every runner has handed in its results and gone. False when some are still
    // there although nothing has come for the given time.
    bool wait_for_runners(std::chrono::milliseconds limit) const;

    // Which results are in the database. To be asked once "accumulate" has ended.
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
    std::atomic<int> runners_ = 0;       // connected now
    std::atomic<unsigned> pauses_ = 0;   // times at which nothing was waiting to be read
    std::atomic<unsigned> arrivals_ = 0; // times at which results were read
    std::atomic<bool> gone_ = false;
    ResultNames stored_;
};
