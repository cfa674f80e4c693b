#include "process_settings.h"

#include "trindle/log.h"

#include <pthread.h>
#include <signal.h>

#include <atomic>

namespace gorv {

namespace {

std::atomic<const ProcessSettings*> current = nullptr;
thread_local sigset_t signal_mask;

// A signal must wait until the new process has its own handlers.
void block_signals() {
    sigset_t all;
    sigfillset(&all);
    pthread_sigmask(SIG_SETMASK, &all, &signal_mask);
}

void unblock_signals() {
    pthread_sigmask(SIG_SETMASK, &signal_mask, nullptr);
}

} // namespace

ProcessSettings::ProcessSettings() : log_level_(log::LOG_LEVEL) {
    for (std::size_t i = 0; i < SIGNALS.size(); ++i)
        sigaction(SIGNALS[i], nullptr, &handlers_[i]);
    [[maybe_unused]] static const int ready = pthread_atfork(block_signals, unblock_signals, [] {
        if (const ProcessSettings* settings = current.exchange(nullptr))
            settings->restore_handlers();
        unblock_signals();
    });
    current = this;
}

ProcessSettings::~ProcessSettings() {
    log::LOG_LEVEL = log_level_;
    restore_handlers();
    current = nullptr;
}

void ProcessSettings::restore_handlers() const {
    for (std::size_t i = 0; i < SIGNALS.size(); ++i)
        sigaction(SIGNALS[i], &handlers_[i], nullptr);
}

} // namespace gorv
