// Ending a collection before its time: after a signal, and where nodes have fallen silent.
#include "collect/accumulate_server.h"
#include "collect/collection_registry.h"
#include "collect/run_collect.h"
#include "collect/run_provider.h"
#include "keeve/datastore.h"
#include "trindle/log.h"
#include "trindle/strings.h"

#include <czmq.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <ctime>
#include <filesystem>
#include <iostream>
#include <thread>

using namespace gorv;
using namespace gorv::collect;

namespace {

// Interrupts the runner on the node that runs it. The number of its process group lies in a file
// that has the node's name, or the one that the node gives itself.
std::string interrupt_command(const std::string& run_dir, const std::string& node_name) {
    const std::string file = str::shell_quote(run_dir + "/pidfile_");
    return "file=" + file + node_name + "; [ -f \"$file\" ] || file=" + file +
           "$(hostname); group=$([ -f \"$file\" ] && head -n 1 \"$file\"); "
           "kill -SIGINT -- \"-$group\"; echo $?; ";
}

} // namespace

void CollectCollection::terminate_collection_entities() {
    if (const std::shared_ptr<CollectCollection> registry = ptr)
        for (const auto& run : registry->runs())
            run->terminate();
}

void CollectCollection::terminate_collection(int signal) {
    // In "gorv 2>&1 | tee" Ctrl-C has ended the reader too.
    std::signal(SIGPIPE, SIG_IGN);
    terminate_collection_entities();
    std::cout.flush();
    // Other threads still run: an ordinary exit would destroy what they use.
    _exit(signal);
}

void GorvCollect::terminate() {
    std::cerr << "\nCaught Ctrl-C. Cleaning up.\nDO NOT HIT CTRL-C AGAIN. Sending Ctrl-C multiple "
                 "times halts the cleaning process which can leave processes running on the "
                 "nodes.\n";
    const std::lock_guard guard(set_up_);
    std::this_thread::sleep_for(std::chrono::seconds(close_delay_));
    if (server_) {
        server_->running = false;
        zsys_interrupted = 1;
    }
    // A runner that only begins may not have left its group's number yet. Without this file it
    // goes no further.
    std::error_code error;
    std::filesystem::remove(config_file_, error);
    // Before that a node may not even let us in.
    if (launcher_ && has_runners_)
        end_runners(node_names_, interrupt_command(run_dir_, launcher_->nodefile_suffix()));
    else if (launcher_)
        launcher_->finish_cleanup();
    datastore::DataStoreParseUtility::clear_db_vector();
    cleanup();
}

// Ends a launch on these nodes that should long have sent a result.
void GorvCollect::give_up(const std::set<std::string>& nodes, std::chrono::seconds silence) {
    log::ErrorLog(log::ERROR) << "No result has come for " << silence.count()
                              << " seconds. The nodes that still run are given up.";
    gave_up_ = true;
    end_runners(nodes); // also those that have sent all: their command may hang nevertheless
}

// Ends all that this run has started on the nodes, and every launch, also where a node doesn't
// answer.
void GorvCollect::end_runners(const std::set<std::string>& nodes, const std::string& first) {
    // Runners have the file among their arguments, providers the folder in their environment.
    // All nodes at once: one after another, a large cluster would take minutes.
    const std::string command =
        first + get_end_cmd({config_file_, RUN_DIR_VARIABLE + "=" + run_dir_});
    // After a signal somebody waits, and a node may no longer let us in.
    std::time_t timeout = first.empty() ? 20 : 10 + static_cast<std::time_t>(nodes.size() / 50);
    if (!launcher_->launch(command, nodes, timeout, {{"", ""}}))
        log::ErrorLog(log::WARNING) << "Unable to run cleanup command (" << command << ")";
    log::ErrorLog(log::DEBUG) << launcher_->last_launch_text();
    log::ErrorLog(log::DEBUG) << launcher_->last_launch_detail();
    launcher_->finish_cleanup();
}
