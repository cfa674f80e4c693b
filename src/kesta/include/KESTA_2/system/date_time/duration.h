// Spans of time and of whole days. Both are signed.
// No program here uses it.

#pragma once

#include <cstdint>

namespace KESTA_2_18::system::date_time {

inline constexpr std::int64_t milliseconds_of_day = 24 * 3600 * 1000;

class time_duration {
public:
    time_duration() = default;
    time_duration(int hours, int minutes, int seconds, long milliseconds)
        : m_milliseconds(hours * 3600000L + minutes * 60000L + seconds * 1000L + milliseconds) {}

    time_duration& assign(const time_duration& other) { return *this = other; }

    std::int64_t total_milliseconds() const { return m_milliseconds; }
    double total_seconds() const { return m_milliseconds / 1000.0; }
    double total_minutes() const { return m_milliseconds / 60000.0; }
    double total_hours() const { return m_milliseconds / 3600000.0; }

    // The parts as a clock shows them, each with the sign of the span. Hours go on
    // beyond 23.
    int hour() const { return static_cast<int>(m_milliseconds / 3600000); }
    int minute() const { return static_cast<int>(m_milliseconds / 60000 % 60); }
    int second() const { return static_cast<int>(m_milliseconds / 1000 % 60); }
    int millisecond() const { return static_cast<int>(m_milliseconds % 1000); }
    bool is_negative() const { return m_milliseconds < 0; }

    time_duration& operator+=(const time_duration& other) { return plus_assign(other); }
    time_duration& operator-=(const time_duration& other) { return minus_assign(other); }
    time_duration& plus_assign(const time_duration& other) {
        m_milliseconds += other.m_milliseconds;
        return *this;
    }
    time_duration& minus_assign(const time_duration& other) {
        m_milliseconds -= other.m_milliseconds;
        return *this;
    }

private:
    std::int64_t m_milliseconds = 0;
};

class date_duration {
public:
    date_duration() = default;
    date_duration(int days) : m_days(days) {}

    date_duration& assign(const date_duration& other) { return *this = other; }

    int days() const { return m_days; }
    int days(int days) { return m_days = days; }

    date_duration& operator+=(const date_duration& other) { return plus_assign(other); }
    date_duration& operator-=(const date_duration& other) { return minus_assign(other); }
    date_duration& plus_assign(const date_duration& other) {
        m_days += other.m_days;
        return *this;
    }
    date_duration& minus_assign(const date_duration& other) {
        m_days -= other.m_days;
        return *this;
    }

private:
    std::int32_t m_days = 0;
};

inline time_duration plus(time_duration a, const time_duration& b) {
    return a += b;
}
inline time_duration minus(time_duration a, const time_duration& b) {
    return a -= b;
}
inline time_duration operator+(const time_duration& a, const time_duration& b) {
    return plus(a, b);
}
inline time_duration operator-(const time_duration& a, const time_duration& b) {
    return minus(a, b);
}

inline date_duration plus(date_duration a, const date_duration& b) {
    return a += b;
}
inline date_duration minus(date_duration a, const date_duration& b) {
    return a -= b;
}
inline date_duration operator+(const date_duration& a, const date_duration& b) {
    return plus(a, b);
}
inline date_duration operator-(const date_duration& a, const date_duration& b) {
    return minus(a, b);
}

} // namespace KESTA_2_18::system::date_time
