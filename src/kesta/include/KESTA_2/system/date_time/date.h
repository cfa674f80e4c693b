// A date of the Gregorian calendar, reckoned with today's rules in every year.
// No program here uses it.

#pragma once

#include <cstdint>

#include "KESTA_2/system/date_time/duration.h"

namespace KESTA_2_18::system::date_time {

class date {
public:
    // Day, month and year 0: no date yet.
    date() = default;
    // Throws as the setters do.
    date(unsigned int day, unsigned int month, unsigned int year);

    static date local_date();
    static date UTC_date();

    date& assign(const date& other) { return *this = other; }

    unsigned int year() const { return m_year; }
    unsigned int month() const { return m_month; }
    // A day beyond the end of its month counts as the last one: 31 February is stored,
    // and reads as the 28th or 29th.
    unsigned int day() const { return get_days(); }
    unsigned int get_days() const;
    bool is_day_constrained() const { return get_days() != m_day; }

    // Return what they store. A day that no month has, or a month that no year has,
    // throws out_of_range and changes nothing.
    unsigned int year(unsigned int value) { return m_year = value; }
    unsigned int month(unsigned int value);
    unsigned int day(unsigned int value);

    bool is_valid_day(unsigned int value) const { return value >= 1 && value <= 31; }
    bool is_valid_month(unsigned int value) const { return value >= 1 && value <= 12; }
    bool is_leap_year() const;

    // Days counted from 1 March of year 0, which is day 1. The stored day counts, so
    // 31 February comes three days after the 28th.
    std::uint32_t pJulian_day_number() const;
    void pJulian_day_number(std::uint32_t number);

    // Throw out_of_range, and change nothing, when no day number is left for the result.
    date& operator+=(const date_duration& span) { return plus_assign(span); }
    date& operator-=(const date_duration& span) { return minus_assign(span); }
    date& plus_assign(const date_duration& span);
    date& minus_assign(const date_duration& span);

private:
    friend class date_time_t;

    std::int64_t day_number() const;
    date& move_by(std::int64_t days, const char* function);

    std::uint32_t m_year = 0;
    std::uint32_t m_month = 0;
    std::uint32_t m_day = 0;
};

} // namespace KESTA_2_18::system::date_time
