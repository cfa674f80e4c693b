#include "wessel/environment.h"

#include "batch.h"
#include "comparison.h"
#include "growing_lists.h"
#include "result_facts.h"
#include "trindle/classic_locale.h"
#include "trindle/log.h"

#include <fcntl.h>
#include <sched.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <future>
#include <optional>
#include <regex>
#include <sstream>
#include <system_error>
#include <utility>
#include <vector>

#include "clips_api.h"

namespace gorv::analysis {

namespace {

namespace fs = std::filesystem;

// CLIPS asks before each output whether this is the one that takes it.
int takes(void*, const char* name) {
    static const std::string names[] = {"stdout", "wclips",   "wdialog", "wdisplay",
                                        "werror", "wwarning", "wtrace"};
    return std::ranges::find(names, name) != std::end(names);
}

int take(void* env, const char*, const char* text) {
    static_cast<std::string*>(GetEnvironmentRouterContext(env))->append(text);
    return TRUE;
}

// Returns to the current folder when it ends. Not by its path, which after su or sudo may lead
// through folders that are closed to the user.
class WayBack {
public:
    WayBack() = default;
    WayBack(const WayBack&) = delete;
    WayBack& operator=(const WayBack&) = delete;
    ~WayBack() {
        if (fchdir(folder_) != 0)
            log::ErrorLog(log::WARNING) << "Unable to return to the current directory";
        close(folder_);
    }

private:
    int folder_ = open(".", O_PATH | O_CLOEXEC);
};

} // namespace

Environment::Environment() : env_(CreateEnvironment()) {
    EnvAddRouterWithContext(env_, "gorv", 50, takes, take, nullptr, nullptr, nullptr, &output_);
    add_comparison_functions(env_);
    add_list_functions(env_);
    add_batch_function(env_);
    add_result_functions(env_);
    UndefineFunction(env_, "exit"); // it would end the program
}

Environment::~Environment() {
    DestroyEnvironment(env_);
}

bool Environment::load_folder(const std::string& folder) {
    std::vector<std::string> files;
    std::error_code unreadable;
    for (fs::directory_iterator entry(folder, unreadable), end; entry != end;
         entry.increment(unreadable))
        if (entry->path().extension() == ".clp" && // editors leave hidden ones
            !entry->path().filename().string().starts_with('.'))
            files.push_back(entry->path());
    if (unreadable) {
        log::ErrorLog(log::ERROR) << "Unable to read " << folder << ": " << unreadable.message();
        return false;
    }
    std::ranges::sort(files);
    bool loaded = true;
    for (const std::string& file : files) {
        take_output();
        if (!run_commands(env_, file) || !find_complaint(output_).empty()) {
            log::ErrorLog(log::ERROR) << "Unable to load " << file << ": " << take_output();
            loaded = false;
        }
    }
    forget_errors(env_);
    return loaded;
}

// CLIPS looks for the files that a rule file loads in the current folder, which belongs to the
// embedding program. So a thread with a folder of its own loads them.
bool Environment::load_rules(const std::string& file, const std::string& folder) {
    const auto load = [&] {
        const ClassicLocale locale;
        std::optional<WayBack> way_back;
        if (unshare(CLONE_FS) != 0) // some containers forbid it
            way_back.emplace();
        fs::current_path(folder);
        return run_commands(env_, file);
    };
    bool loaded = false;
    try {
        loaded = std::async(std::launch::async, load).get();
    } catch (const fs::filesystem_error& error) {
        output_ += error.what();
    }
    forget_errors(env_);
    return loaded;
}

bool Environment::has_rule(const std::string& name) const {
    return EnvFindDefrule(env_, name.c_str());
}

bool Environment::has_removed(const std::string& name) const {
    return has_removed_rule(env_, name);
}

void Environment::reset() {
    forget_errors(env_);
    EnvReset(env_);
    forget_errors(env_);
}

bool Environment::run() {
    // A rule that fails, or says (halt), stops CLIPS; the others have their say nevertheless.
    bool good = true, waiting = true;
    while (waiting) {
        forget_errors(env_);
        EnvRun(env_, -1);
        waiting = EnvGetNextActivation(env_, nullptr);
        if (GetEvaluationError(env_) || GetHaltExecution(env_) || waiting) {
            const std::string complaint = take_output();
            log::ErrorLog(log::ERROR)
                << "A rule failed: " << (complaint.empty() ? "it calls (halt)" : complaint);
            good = false;
        }
    }
    forget_errors(env_);
    return good;
}

std::string Environment::take_output() {
    return std::exchange(output_, {});
}

std::string Environment::find_complaint(const std::string& output) {
    static const std::regex code(R"(^\[[A-Z]+[0-9]+\] )");
    std::istringstream lines(output);
    for (std::string line; std::getline(lines, line);)
        if (std::regex_search(line.substr(0, 20), code))
            return line;
    return "";
}

} // namespace gorv::analysis
