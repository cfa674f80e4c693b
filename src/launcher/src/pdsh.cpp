// The launcher over SSH: pdsh runs the commands on the nodes. Only where this host is a run's one
// node, a plain shell does.
#include "collect/collect_extension.h"
#include "collect/collection_registry.h"
#include "launch_watch.h"
#include "sessions.h"
#include "trindle/hosts.h"
#include "trindle/log.h"
#include "trindle/strings.h"

#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>

using namespace gorv;
using namespace gorv::launcher;

namespace {

using Clock = std::chrono::steady_clock;

constexpr std::time_t PRECHECK_SECONDS = 60;
constexpr std::size_t DETAIL_SIZE = 16384;

// Of the calling thread's last launch.
thread_local std::string launch_text;
thread_local std::string launch_detail;

std::string get_variable(const char* name, const std::string& otherwise) {
    const char* value = std::getenv(name);
    return value ? value : otherwise;
}

// ssh ends lines of its own as on a terminal.
std::string unix_lines(const std::string& text) {
    return str::replace(text, "\r\n", "\n");
}

// As the shell's ulimit takes it.
std::string open_file_limit() {
    rlimit limit{};
    getrlimit(RLIMIT_NOFILE, &limit);
    return limit.rlim_cur == RLIM_INFINITY ? "unlimited" : std::to_string(limit.rlim_cur);
}

// pdsh's own setting.
std::string way_to_nodes() {
    return get_variable("PDSH_RCMD_TYPE", "ssh");
}

// The command as a script for bash, after GORV_NODE has been set. Each line that it prints gets the
// mark and the node's name in front. When it fails all that it started is ended: nobody would watch
// the time of a provider whose runner was killed.
std::string make_script(const std::string& command, const std::string& environment_script) {
    const std::string file = str::shell_quote(environment_script);
    const std::string launch = "GORV_LAUNCH=" + gorv::host_name() + "." + std::to_string(getpid()) +
                               "." + std::to_string(Clock::now().time_since_epoch().count());
    return "export GORV_NODE; echo \"" + MARK + "$GORV_NODE\"; " +
           (environment_script.empty() ? "" : "[ -r " + file + " ] && . " + file + "; ") +
           "export " + str::shell_quote(launch) + "; set -o pipefail; ( " + command +
           " ) 2>&1 | sed \"s/^/" + MARK + "$GORV_NODE: /\" || { status=$?; unset GORV_LAUNCH; " +
           collect::get_end_cmd({launch}) + "; exit $status; }; echo \"" + MARK + "$GORV_NODE:\"";
}

// The command line that runs the script in bash. The user's own shell reads it first. It may be
// csh, which takes quotes of one line only and looks for "!" inside.
std::string with_timeout(std::time_t seconds, const std::string& script) {
    return "exec timeout -s INT -k 10 " + std::to_string(seconds) + " bash --norc -c " +
           str::replace(str::shell_quote(script), "!", "'\\!'") + " </dev/null";
}

struct Outcome {
    int status = 0;    // 0 when the command ended well on all nodes
    std::string error; // why it couldn't be started
    GivenUp given_up;
    std::string out, err;         // of the others
    std::set<std::string> silent; // those on which the command didn't begin
    std::string refusals;         // their errors, and pdsh's own

    Outcome(const Sessions::Outcome& program, LaunchWatch& watch);
};

Outcome::Outcome(const Sessions::Outcome& program, LaunchWatch& watch)
    : status(program.status), error(program.error), given_up(watch.given_up()) {
    bool good = given_up.empty();
    for (const auto& [name, node] : watch.finished()) {
        out += node.out;
        err += node.err;
        if (!node.begun) {
            refusals += node.err;
            if (!name.empty())
                silent.insert(name);
        }
        good = good && (!node.killed || node.ended); // pdsh counts such an ssh as a success
    }
    if (!good)
        status = std::max(status, 1);
}

class Pdsh : public CollectExtension {
public:
    bool precheck(const std::set<std::string>& nodes) override;
    bool launch(const std::string& command, const std::set<std::string>& nodes,
                std::time_t& timeout, std::unordered_map<std::string, std::string> map) override;
    std::string nodefile_suffix() override { return "$GORV_NODE"; }
    const std::string& last_launch_text() override { return launch_text; }
    const std::string& last_launch_detail() override { return launch_detail; }
    void finish_cleanup() override { sessions_.end_all(); }

private:
    Outcome run(const std::string& script, const std::set<std::string>& nodes, std::time_t seconds);
    Outcome run_here(const std::string& script, const std::string& node, std::time_t seconds);
    Outcome run_remotely(const std::string& script, const std::set<std::string>& nodes,
                         std::time_t seconds);

    Sessions sessions_;
    const std::string open_files_ = open_file_limit(); // before the collection raises it for itself
    bool is_alone_ = false;                            // this host, among the nodes of the run
};

Outcome Pdsh::run_here(const std::string& script, const std::string& node, std::time_t seconds) {
    const std::string text =
        "ulimit -Sn " + open_files_ + "; GORV_NODE=" + str::shell_quote(node) + "; " + script;
    LaunchWatch watch({node}, node, seconds);
    const Sessions::Outcome program =
        sessions_.run({"sh", "-c", with_timeout(seconds, text)}, "", watch);
    return {program, watch};
}

Outcome Pdsh::run_remotely(const std::string& script, const std::set<std::string>& nodes,
                           std::time_t seconds) {
    // Over ssh, pdsh replaces "%h" by the node's name, as we called it, and "%%" by "%". Its
    // other ways to a node leave the text alone.
    const std::string module = way_to_nodes();
    const std::string text = "GORV_NODE=%h; case $GORV_NODE in [!A-Za-z0-9]*) "
                             "GORV_NODE=$(hostname);; esac; " +
                             (module == "ssh" ? str::replace(script, "%", "%%") : script);
    // Without a terminal nobody can answer questions, and a node that goes down in the middle
    // of a command has to be noticed.
    // The user's other connections must not end with these, nor want the same ports.
    const std::string ssh_options = get_variable("PDSH_SSH_ARGS_APPEND", "") +
                                    " -oBatchMode=yes -oServerAliveInterval=15 -oLogLevel=ERROR"
                                    " -oControlMaster=no -oClearAllForwardings=yes";
    LaunchWatch watch(nodes, "", seconds);
    const Sessions::Outcome program =
        sessions_.run({"pdsh", "-b", "-S", "-f", std::to_string(nodes.size()), "-t", "10", "-w",
                       "-", with_timeout(seconds, text)},
                      str::vect_to_str({nodes.begin(), nodes.end()}, "\n") + "\n", watch,
                      {"PDSH_RCMD_TYPE=" + module, "PDSH_SSH_ARGS_APPEND=" + ssh_options});
    return {program, watch};
}

Outcome Pdsh::run(const std::string& script, const std::set<std::string>& nodes,
                  std::time_t seconds) {
    Outcome outcome = is_alone_ ? run_here(script, *nodes.begin(), seconds)
                                : run_remotely(script, nodes, seconds);
    launch_text = script;
    if (outcome.status == 0)
        outcome.err.clear(); // more of what shells say when they start
    launch_detail = str::stripws(unix_lines(outcome.error + describe(outcome.given_up) +
                                            outcome.err + outcome.out))
                        .substr(0, DETAIL_SIZE);
    return outcome;
}

bool Pdsh::precheck(const std::set<std::string>& nodes) {
    is_alone_ = nodes.size() == 1 && is_this_host(*nodes.begin());
    const std::string directory =
        CollectCollection::get_instance().lock()->get_value(CollectCollection::SHARED_DIR_KEY);
    const Outcome outcome =
        run(make_script(get_precheck_cmd(directory, LAUNCHER_SSH), ""), nodes, PRECHECK_SECONDS);
    log::ErrorLog(log::DEBUG) << launch_text;
    log::ErrorLog(log::DEBUG) << launch_detail;
    if (!outcome.error.empty()) { // which says nothing of the nodes
        log::ErrorLog(log::ERROR) << outcome.error;
        return false;
    }
    std::set<std::string> others = nodes;
    if (const std::string given_up = describe(outcome.given_up); !given_up.empty())
        log::ErrorLog(log::ERROR) << str::stripws(given_up);
    for (const auto& [why, names] : outcome.given_up)
        for (const std::string& name : names)
            others.erase(name);
    std::map<std::string, std::string> labels;
    const std::string way = is_alone_ ? "" : way_to_nodes();
    const bool good = process_extension_output(outcome.out, others, labels, directory,
                                               way == "ssh" ? LAUNCHER_SSH : LAUNCHER_OTHER);
    if (!outcome.silent.empty()) {
        if (!is_alone_ && way != "ssh")
            log::ErrorLog(log::ERROR)
                << "Unable to access the following nodes: "
                << TokenizedHost::get_merged_hosts({outcome.silent.begin(), outcome.silent.end()})
                << " using " << way << ", as PDSH_RCMD_TYPE says.";
        // Of two nodes whose names begin alike, pdsh calls both by that beginning.
        const std::string& errors = outcome.refusals.empty() ? outcome.err : outcome.refusals;
        const std::string why = str::stripws(unix_lines(errors).substr(0, 1000));
        log::ErrorLog(log::ERROR) << (why.empty()
                                          ? "Logins ended before any command ran. " + LOGIN_ADVICE
                                          : why);
    }
    return good && outcome.given_up.empty();
}

bool Pdsh::launch(const std::string& command, const std::set<std::string>& nodes,
                  std::time_t& timeout, std::unordered_map<std::string, std::string> map) {
    launch_text = command;
    launch_detail.clear();
    if (timeout <= 0)
        return false;
    const auto start = Clock::now();
    const std::string& environment_script = map["ENV_PROP"];
    const Outcome outcome = run(make_script(command, environment_script), nodes, timeout);
    timeout -= std::chrono::round<std::chrono::seconds>(Clock::now() - start).count();
    if (timeout <= 0)
        launch_detail += "\nThe time for the whole collection is over.";
    return outcome.status == 0;
}

} // namespace

extern "C" {

CollectExtension* create() {
    return new Pdsh;
}

void destroy(CollectExtension* launcher) {
    delete launcher;
}
}
