// Ends a launch on nodes that print without end or outstay their time, each for itself: on the
// others it goes on. It may be their login that hangs, before any limit of the node's own holds, or
// what the login has left in the background, after the command has ended.
#pragma once

#include "node_output.h"

#include <chrono>
#include <cstddef>
#include <ctime>
#include <map>
#include <set>
#include <string>

namespace gorv::launcher {

// What to do about a login that doesn't work.
extern const std::string LOGIN_ADVICE;

// Nodes by the reason, as "%s printed too much."
using GivenUp = std::map<std::string, std::set<std::string>>;

// Sentences for the user.
std::string describe(const GivenUp& nodes);

class LaunchWatch : public Sessions::Watch {
public:
    // For the nodes of one program, as NodeOutput has them. The command has so many seconds since
    // the last login: a busy host logs in to many nodes one after another.
    LaunchWatch(const std::set<std::string>& names, const std::string& speaker,
                std::time_t seconds);

    void take(std::string_view text, Sessions::Stream stream) override;
    void look(pid_t id) override;

    const GivenUp& given_up() const { return given_up_; }
    // What the other nodes have printed, once the program has ended.
    std::map<std::string, NodeOutput::Node> finished();

private:
    using Clock = std::chrono::steady_clock;
    using Faults = std::map<std::string, std::string, std::less<>>; // of nodes

    std::string find_fault(const std::string& name, const NodeOutput::Node& node) const;
    bool stays_open(const std::string& name, const NodeOutput::Node& node);
    void end(pid_t id);

    NodeOutput output_;
    const std::string speaker_;
    const std::chrono::seconds login_time_, time_;
    Clock::time_point last_ = Clock::now();
    Clock::duration used_{}, last_login_{};
    std::ptrdiff_t logins_ = 0;
    std::map<std::string, Clock::duration> closing_; // nodes whose command has ended, and when
    GivenUp given_up_;
    std::map<pid_t, Clock::duration> ended_; // and when
};

} // namespace gorv::launcher
