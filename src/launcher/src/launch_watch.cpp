#include "launch_watch.h"

#include "trindle/hosts.h"
#include "trindle/strings.h"

#include <signal.h>

#include <algorithm>
#include <fstream>
#include <utility>

namespace gorv::launcher {

const std::string LOGIN_ADVICE = "Look at what the files run that a shell reads there when it "
                                 "starts, such as ~/.bashrc.";

namespace {

using namespace std::chrono_literals;

// Bytes that a node may print. pdsh needs about a second for each megabyte.
constexpr std::size_t LOGIN_LIMIT = 1 << 20, COMMAND_LIMIT = 16 << 20;
constexpr std::time_t LOGIN_SECONDS = 60;
// The node itself ends its command, and needs some time for it.
constexpr std::time_t FURTHER_SECONDS = 20;
// With a process that was asked to end.
constexpr auto PATIENCE = 2s;

const std::string ADVICE = " " + LOGIN_ADVICE;
const std::string LOGIN_FLOODS = "The login to %s was ended: it printed more than 1 MB." + ADVICE;
const std::string LOGIN_HANGS = "The login to %s was ended: it took too long." + ADVICE;
const std::string COMMAND_FLOODS = "The command on %s was given up: more than 16 MB were printed.";
const std::string COMMAND_HANGS = "The command on %s was given up: it didn't end in its time.";

// The node that an ssh is for stands among its arguments, perhaps behind a user's name.
template <class Names>
typename Names::const_iterator find_node(pid_t ssh, const Names& names) {
    std::ifstream file("/proc/" + std::to_string(ssh) + "/cmdline");
    for (std::string argument; std::getline(file, argument, '\0');)
        if (const auto found = names.find(argument.substr(argument.find('@') + 1));
            found != names.end())
            return found;
    return names.end();
}

} // namespace

std::string describe(const GivenUp& nodes) {
    std::string text;
    for (const auto& [why, names] : nodes)
        text += str::replace(why, "%s",
                             names.contains("") // it isn't known which
                                 ? "a node"
                                 : TokenizedHost::get_merged_hosts({names.begin(), names.end()})) +
                "\n";
    return text;
}

LaunchWatch::LaunchWatch(const std::set<std::string>& names, const std::string& speaker,
                         std::time_t seconds)
    : output_(names, speaker), speaker_(speaker), login_time_(std::min(seconds, LOGIN_SECONDS)),
      time_(seconds + FURTHER_SECONDS) {}

void LaunchWatch::take(std::string_view text, Sessions::Stream stream) {
    output_.take(text, stream);
}

std::string LaunchWatch::find_fault(const std::string& name, const NodeOutput::Node& node) const {
    if (node.size > (node.begun ? COMMAND_LIMIT : LOGIN_LIMIT))
        return node.begun ? COMMAND_FLOODS : LOGIN_FLOODS;
    if (name.empty()) // pdsh itself
        return "";
    if (!node.begun && used_ - last_login_ > login_time_)
        return LOGIN_HANGS;
    return used_ - last_login_ > time_ ? COMMAND_HANGS : "";
}

// True once, when the node's ssh has had the time to end.
bool LaunchWatch::stays_open(const std::string& name, const NodeOutput::Node& node) {
    if (!node.ended || name == speaker_)
        return false;
    auto& since = closing_.emplace(name, used_).first->second;
    if (used_ - since < PATIENCE)
        return false;
    since = Clock::duration::max();
    return true;
}

void LaunchWatch::look(pid_t id) {
    // Time in which this process is stopped, as by Ctrl-Z, doesn't count.
    const auto now = Clock::now();
    used_ += std::min<Clock::duration>(now - last_, 1s);
    last_ = now;

    const auto& nodes = output_.nodes();
    const auto logins = std::count_if(nodes.begin(), nodes.end(),
                                      [](const auto& node) { return node.second.begun; });
    if (logins > std::exchange(logins_, logins))
        last_login_ = used_;

    Faults faults;
    for (const auto& [name, node] : nodes) {
        const std::string fault = find_fault(name, node);
        if (fault.empty()) {
            if (stays_open(name, node))
                faults.emplace(name, "");
            continue;
        }
        // Other ways than ssh have no process for each node.
        if (name == speaker_ || node.size > 4 * COMMAND_LIMIT) {
            given_up_[fault].insert(name);
            end(id);
        } else {
            faults.emplace(name, fault);
        }
    }
    if (faults.empty())
        return;
    for (const pid_t child : children(id))
        if (const auto found = find_node(child, faults); found != faults.end()) {
            if (found->second.empty()) {
                kill(child, SIGKILL); // asked to end, it would tell pdsh of a failure
                continue;
            }
            given_up_[found->second].insert(found->first);
            end(child);
        }
    if (used_ - last_login_ > time_ + PATIENCE)
        end(id);
}

// With all that it has started itself, each in a session of its own.
void LaunchWatch::end(pid_t id) {
    const auto since = ended_.emplace(id, used_).first->second;
    const int number = used_ - since < PATIENCE ? SIGTERM : SIGKILL;
    for (const pid_t child : children(id))
        kill(child, number);
    kill(id, number);
    kill(-id, number);
}

std::map<std::string, NodeOutput::Node> LaunchWatch::finished() {
    output_.finish();
    auto nodes = output_.nodes();
    for (const auto& [why, names] : given_up_)
        for (const std::string& name : names)
            nodes.erase(name);
    return nodes;
}

} // namespace gorv::launcher
