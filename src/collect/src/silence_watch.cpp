#include "silence_watch.h"

#include "trindle/classic_locale.h"

#include <condition_variable>
#include <mutex>
#include <utility>

namespace gorv::collect {

using namespace std::chrono_literals;

std::jthread on_silence(std::chrono::milliseconds limit, std::function<unsigned()> count,
                        std::function<void()> action) {
    return std::jthread([=](std::stop_token stop) {
        const gorv::ClassicLocale locale;
        constexpr auto step = 100ms;
        std::mutex mutex;
        std::unique_lock lock(mutex);
        std::condition_variable_any sleep; // that only a stop can end early
        unsigned last = count();
        for (auto silence = 0ms; silence < limit; silence += step) {
            if (sleep.wait_for(lock, stop, step, [&] { return stop.stop_requested(); }))
                return;
            if (const unsigned now = count(); std::exchange(last, now) != now)
                silence = -step;
        }
        action();
    });
}

} // namespace gorv::collect
