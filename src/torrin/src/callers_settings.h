#pragma once

#include "model/config.h"

#include <signal.h>

#include <array>

namespace gorv {

// What the caller has set, kept over a run. The readers of a run only add to what they find,
// so the next one must not begin with what the last one has read.
class CallersSettings {
public:
    // Makes the configuration ready for a run. One with a command line begins as in a shell,
    // without the settings that a program has made.
    CallersSettings(Config& config, bool has_command_line);
    // Gives the caller's settings back, and what it does with signals.
    ~CallersSettings();
    CallersSettings(const CallersSettings&) = delete;
    CallersSettings& operator=(const CallersSettings&) = delete;

    // The findings of this run outlast it, with the nodes and groups that they name, in place
    // of the last ones. Without this call those stay.
    void keep_analysis();

private:
    static constexpr std::array SIGNALS{SIGHUP, SIGINT, SIGPIPE, SIGTERM};

    Config& config_;
    Config kept_;
    int log_level_;
    std::array<struct sigaction, SIGNALS.size()> handlers_;
};

} // namespace gorv
