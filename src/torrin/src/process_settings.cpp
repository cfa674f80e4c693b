#include "process_settings.h"

#include "trindle/log.h"

namespace gorv {

ProcessSettings::ProcessSettings() : log_level_(log::LOG_LEVEL) {
    for (std::size_t i = 0; i < SIGNALS.size(); ++i)
        sigaction(SIGNALS[i], nullptr, &handlers_[i]);
}

ProcessSettings::~ProcessSettings() {
    log::LOG_LEVEL = log_level_;
    for (std::size_t i = 0; i < SIGNALS.size(); ++i)
        sigaction(SIGNALS[i], &handlers_[i], nullptr);
}

} // namespace gorv
