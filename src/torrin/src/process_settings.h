#pragma once

#include "trindle/classic_locale.h"

#include <signal.h>

#include <array>

namespace gorv {

// What a run changes of the process that it is a guest in: what that does with signals, the log
// level, and this thread's locale. All is as before when the object ends. A process that the
// program forks meanwhile has its own handlers of signals from the beginning.
class ProcessSettings {
public:
    ProcessSettings();
    ~ProcessSettings();
    ProcessSettings(const ProcessSettings&) = delete;
    ProcessSettings& operator=(const ProcessSettings&) = delete;

private:
    void restore_handlers() const;

    static constexpr std::array SIGNALS{SIGHUP, SIGINT, SIGPIPE, SIGQUIT, SIGTERM, SIGXFSZ};

    const ClassicLocale locale_;
    int log_level_;
    std::array<struct sigaction, SIGNALS.size()> handlers_;
};

} // namespace gorv
