#pragma once

#include "model/config.h"

namespace gorv {

// What the caller has set, kept over a run. The readers of a run only add to what they find,
// so the next one must not begin with what the last one has read.
class CallersSettings {
public:
    // Makes the configuration ready for a run. One with a command line begins as in a shell,
    // without the settings that a program has made.
    CallersSettings(Config& config, bool has_command_line);
    // Gives the caller's settings back. Findings and node groups stay.
    ~CallersSettings();
    CallersSettings(const CallersSettings&) = delete;
    CallersSettings& operator=(const CallersSettings&) = delete;

private:
    Config& config_;
    Config kept_;
    int log_level_;
};

} // namespace gorv
