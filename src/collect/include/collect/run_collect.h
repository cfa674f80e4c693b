// One collection: runs the providers on the nodes and stores what they print.
//
//     std::shared_ptr<GorvCollect> run = GorvCollect::createInstance().lock();
//     int status = run->run_collect(config);
//     CollectCollection::get_instance().lock()->deleteEntry(run);
#pragma once

#include "collect/collect_extension.h"
#include "collect/result_names.h"
#include "model/config.h"
#include "trindle/non_deep_copyable.h"

#include <atomic>
#include <chrono>
#include <cstdint>
#include <ctime>
#include <future>
#include <list>
#include <memory>
#include <mutex>
#include <set>
#include <string>

class serverd;
namespace gorv::collect {
class UseMark;
}

class GorvCollect : public gorv::util::NonDeepCopyable<GorvCollect> {
public:
    // The registry (collection_registry.h) keeps the run until it is told to delete it.
    // Throws std::runtime_error when there is no directory to share with the nodes.
    static std::weak_ptr<GorvCollect> createInstance();

    GorvCollect();
    ~GorvCollect() override;

    // Takes a configuration as the configuration stage leaves it, with its datastores opened.
    // 0 when every provider could be run and every result is stored. Once it has begun,
    // SIGINT and SIGTERM clean up on all nodes and end the process, now and later; so do SIGHUP
    // and SIGQUIT where they had their default action.
    int run_collect(gorv::Config& config);

    // The clean-up after a signal: ends this run's processes on all nodes and removes its
    // files.
    void terminate();

    std::int64_t collection_key = -1; // in the registry

private:
    int collect(gorv::Config& config);
    bool loadExtension(const std::string& path);
    bool share_files(gorv::Config& config, const std::string& auxiliary_path);
    bool copy_to_shared_location(gorv::Config& config, const std::string& auxiliary_path);
    bool copy_env_to_shared_location(gorv::Config& config);
    bool run(gorv::Config& config, std::time_t last_run);
    void give_up(const std::set<std::string>& nodes, std::chrono::seconds silence);
    void end_runners(const std::set<std::string>& nodes, const std::string& first = "");
    std::string gorv_run_provider_command(const gorv::Config& config) const;
    bool await_results(std::future<bool>& stored);
    bool cleanup();

    // Locked until all is known that a clean-up has to end and remove.
    std::mutex set_up_;
    std::string config_file_; // the copy that the nodes read
    std::string endpoint_;    // where they send their results
    std::set<std::string> node_names_;
    gorv::collect::ResultNames expected_;
    bool gave_up_ = false; // on a launch
    // Whether a node may run something of this collection that outlasts its launch.
    std::atomic<bool> has_runners_ = false;
    std::string run_dir_, env_dir_;
    std::list<gorv::collect::UseMark> use_marks_; // of these two
    int close_delay_ = 1;                         // seconds
    std::unique_ptr<serverd> server_;
    std::shared_ptr<CollectExtension> launcher_;
};
