// A time of day, to the millisecond.
// No program here uses it.

#pragma once

#include <cstdint>

#include "KESTA_2/system/date_time/duration.h"

namespace KESTA_2_18::system::date_time {

class time {
public:
    // Midnight.
    time() = default;
    // Throws as the setters do.
    time(unsigned int hour, unsigned int minute, unsigned int second, unsigned int millisecond);

    static time local_time();
    static time UTC_time();

    time& assign(const time& other) { return *this = other; }

    unsigned int hour() const { return m_hour; }
    unsigned int minute() const { return m_minute; }
    unsigned int second() const { return m_second; }
    unsigned int millisecond() const { return m_millisecond; }

    // Return what they store. A value that no clock shows throws out_of_range and
    // changes nothing.
    unsigned int hour(unsigned int value);
    unsigned int minute(unsigned int value);
    unsigned int second(unsigned int value);
    unsigned int millisecond(unsigned int value);

    bool is_valid_hour(int value) const { return value >= 0 && value < 24; }
    bool is_valid_minute(int value) const { return value >= 0 && value < 60; }
    bool is_valid_second(int value) const { return value >= 0 && value < 60; }
    bool is_valid_millisecond(int value) const { return value >= 0 && value < 1000; }

    // The clock goes round: 23:30 plus an hour is 00:30.
    time& operator+=(const time_duration& span) { return plus_assign(span); }
    time& operator-=(const time_duration& span) { return minus_assign(span); }
    time& plus_assign(const time_duration& span);
    time& minus_assign(const time_duration& span);

private:
    std::uint32_t m_hour = 0;
    std::uint32_t m_minute = 0;
    std::uint32_t m_second = 0;
    std::uint32_t m_millisecond = 0;
};

// The span from b to a, negative when b is the later one.
time_duration minus(const time& a, const time& b);
inline time_duration operator-(const time& a, const time& b) {
    return minus(a, b);
}

inline time plus(time a, const time_duration& span) {
    return a += span;
}
inline time plus(const time_duration& span, const time& a) {
    return plus(a, span);
}
inline time minus(time a, const time_duration& span) {
    return a -= span;
}
inline time operator+(const time& a, const time_duration& span) {
    return plus(a, span);
}
inline time operator+(const time_duration& span, const time& a) {
    return plus(a, span);
}
inline time operator-(const time& a, const time_duration& span) {
    return minus(a, span);
}

} // namespace KESTA_2_18::system::date_time
