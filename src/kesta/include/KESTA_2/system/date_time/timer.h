// A stopwatch that leaves out what its own clock readings cost.
//
//     timer watch(timer::microseconds, 1000);
//     watch.start();
//     for (int i = 0; i < 1000; ++i)
//         work();
//     watch.stop();
//     watch.result(); // microseconds for one work()
//
// No program here uses it.

#pragma once

#include <chrono>
#include <cstdint>

namespace KESTA_2_18::system::date_time {

class timer {
public:
    enum unit_type : std::int32_t { microseconds = 0, milliseconds = 1, seconds = 2 };

    // `count` is how often one measurement repeats the measured work.
    explicit timer(unit_type unit = microseconds, std::uint64_t count = 1)
        : m_unit(unit), m_count(count) {}

    void start() { m_start = now(); }

    // Adds the time since the start. Without a new start it does nothing.
    void stop() {
        if (m_start == 0)
            return;
        const std::uint64_t overhead =
            m_unit == microseconds ? m_count * m_overheadMicroseconds : 0;
        const std::uint64_t begin = m_start + overhead;
        const std::uint64_t end = now();
        if (end > begin)
            m_total += end - begin;
        m_start = 0;
    }

    void reset() { m_total = m_start = 0; }

    // The measured time for one repetition, in the timer's unit.
    std::uint64_t result() const { return m_count ? m_total / m_count : 0; }

    // What one clock reading costs; measured when the library is loaded.
    static std::uint64_t m_overheadMicroseconds;

private:
    std::uint64_t now() const {
        const auto time = std::chrono::system_clock::now().time_since_epoch();
        if (m_unit == microseconds)
            return std::chrono::duration_cast<std::chrono::microseconds>(time).count();
        if (m_unit == milliseconds)
            return std::chrono::duration_cast<std::chrono::milliseconds>(time).count();
        return std::chrono::duration_cast<std::chrono::seconds>(time).count();
    }

    std::int32_t m_unit;
    std::uint64_t m_start = 0; // 0 while it doesn't run
    std::uint64_t m_total = 0;
    std::uint64_t m_count;
};

} // namespace KESTA_2_18::system::date_time
