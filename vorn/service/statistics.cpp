#include "service/statistics.h"

#include "service/lock.h"

#include <algorithm>
#include <mutex>
#include <utility>

namespace {

enum Mode { NEW_PEAK = -1, OFF = 0, ON = 1, READ = 2 };

constinit vorn::SpinLock figures_lock;
std::atomic<bool> enabled = false;
std::int64_t current = 0, peak = 0;

} // namespace

void vorn::count_for_peak(std::int64_t bytes) {
    if (!enabled)
        return;
    const std::lock_guard lock(figures_lock);
    if (enabled) {
        current += bytes;
        peak = std::max(peak, current);
    }
}

std::int64_t vorn_serv_peak_mem_usage(int mode) {
    const std::lock_guard lock(figures_lock);
    switch (mode) {
    case ON:
        peak = 0;
        enabled = true;
        return 0;
    case OFF:
        enabled = false;
        return 0;
    case READ:
        return enabled ? peak : -1;
    case NEW_PEAK:
        return enabled ? std::exchange(peak, current) : -1;
    default:
        return -1;
    }
}
