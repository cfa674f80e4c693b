// A date with a time of day.
// No program here uses it.

#pragma once

#include "KESTA_2/system/date_time/date.h"
#include "KESTA_2/system/date_time/duration.h"
#include "KESTA_2/system/date_time/time.h"

namespace KESTA_2_18::system::date_time {

class date_time_t {
public:
    date_time_t() = default;
    date_time_t(const date_time::date& date, const date_time::time& time)
        : m_time(time), m_date(date) {}

    static date_time_t local_date_time();
    static date_time_t UTC_date_time();

    // A date or a time alone replaces its part only.
    date_time_t& assign(const date_time_t& other) { return *this = other; }
    date_time_t& assign(const date_time::date& date, const date_time::time& time);
    date_time_t& assign(const date_time::date& date);
    date_time_t& assign(const date_time::time& time);
    date_time_t& operator=(const date_time::date& date) { return assign(date); }
    date_time_t& operator=(const date_time::time& time) { return assign(time); }

    const date_time::date& date() const { return m_date; }
    const date_time::time& time() const { return m_time; }

    unsigned int year() const { return m_date.year(); }
    unsigned int month() const { return m_date.month(); }
    unsigned int day() const { return m_date.day(); }
    bool is_leap_year() const { return m_date.is_leap_year(); }
    bool is_day_constrained() const { return m_date.is_day_constrained(); }
    unsigned int hour() const { return m_time.hour(); }
    unsigned int minute() const { return m_time.minute(); }
    unsigned int second() const { return m_time.second(); }
    unsigned int millisecond() const { return m_time.millisecond(); }

    unsigned int year(unsigned int value) { return m_date.year(value); }
    unsigned int month(unsigned int value) { return m_date.month(value); }
    unsigned int day(unsigned int value) { return m_date.day(value); }
    unsigned int hour(unsigned int value) { return m_time.hour(value); }
    unsigned int minute(unsigned int value) { return m_time.minute(value); }
    unsigned int second(unsigned int value) { return m_time.second(value); }
    unsigned int millisecond(unsigned int value) { return m_time.millisecond(value); }

    // Midnight carries into the date. Throw as a date does, and then change nothing.
    date_time_t& operator+=(const time_duration& span) { return plus_assign(span); }
    date_time_t& operator-=(const time_duration& span) { return minus_assign(span); }
    date_time_t& plus_assign(const time_duration& span);
    date_time_t& minus_assign(const time_duration& span);

    date_time_t& operator+=(const date_duration& span) { return plus_assign(span); }
    date_time_t& operator-=(const date_duration& span) { return minus_assign(span); }
    date_time_t& plus_assign(const date_duration& span);
    date_time_t& minus_assign(const date_duration& span);

private:
    date_time_t& move_by(std::int64_t days, std::int64_t milliseconds);

    date_time::time m_time;
    date_time::date m_date;
};

} // namespace KESTA_2_18::system::date_time
