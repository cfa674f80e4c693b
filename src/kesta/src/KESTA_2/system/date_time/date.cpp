#include "KESTA_2/system/date_time/date.h"

#include <algorithm>
#include <limits>

#include "KESTA_2/generic/exceptions.h"
#include "KESTA_2/system/date_time/date_time.h"

namespace KESTA_2_18::system::date_time {

namespace {

// The calendar repeats itself after 400 years.
constexpr unsigned int era_years = 400;
constexpr unsigned int era_days = 146097;

// Years are counted from March here, so that the leap day is the last one. Gives the
// days before a month of such a year; March is 0.
constexpr unsigned int days_before(unsigned int month) {
    return (153 * month + 2) / 5;
}

} // namespace

date::date(unsigned int day, unsigned int month, unsigned int year) {
    this->day(day);
    this->month(month);
    this->year(year);
}

date date::local_date() {
    return date_time_t::local_date_time().date();
}
date date::UTC_date() {
    return date_time_t::UTC_date_time().date();
}

unsigned int date::month(unsigned int value) {
    if (!is_valid_month(value))
        throw exceptions::out_of_range("month value out of valid range", __LINE__, __FILE__,
                                       __func__);
    return m_month = value;
}

unsigned int date::day(unsigned int value) {
    if (!is_valid_day(value))
        throw exceptions::out_of_range("day value out of valid range", __LINE__, __FILE__,
                                       __func__);
    return m_day = value;
}

bool date::is_leap_year() const {
    return m_year % 4 == 0 && (m_year % 100 != 0 || m_year % 400 == 0);
}

unsigned int date::get_days() const {
    constexpr unsigned int lengths[] = {0, 31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
    if (!is_valid_month(m_month))
        return 0;
    return std::min(m_day, m_month == 2 && is_leap_year() ? 29 : lengths[m_month]);
}

// Signed and wide, because January and February of year 0 lie before day 1.
std::int64_t date::day_number() const {
    const bool before_march = m_month < 3;
    const std::int64_t year = std::int64_t(m_year) + era_years - before_march;
    const unsigned int month = before_march ? m_month + 9 : m_month - 3;
    return 365 * year + year / 4 - year / 100 + year / 400 - era_days + days_before(month) + m_day;
}

std::uint32_t date::pJulian_day_number() const {
    return static_cast<std::uint32_t>(day_number());
}

void date::pJulian_day_number(std::uint32_t number) {
    const std::uint32_t era = (number - 1) / era_days;
    const std::uint32_t day = (number - 1) % era_days;
    // Without the leap days up to here every year has 365 days.
    const std::uint32_t year = (day - day / 1460 + day / 36524 - day / (era_days - 1)) / 365;
    const std::uint32_t day_of_year = day - (365 * year + year / 4 - year / 100);
    const std::uint32_t month = (5 * day_of_year + 2) / 153;

    m_day = day_of_year - days_before(month) + 1;
    m_month = month < 10 ? month + 3 : month - 9;
    m_year = era * era_years + year + (m_month < 3);
}

date& date::plus_assign(const date_duration& span) {
    return move_by(span.days(), __func__);
}
date& date::minus_assign(const date_duration& span) {
    return move_by(-std::int64_t(span.days()), __func__);
}

date& date::move_by(std::int64_t days, const char* function) {
    const std::int64_t number = day_number() + days;
    if (number < 1 || number > std::numeric_limits<std::uint32_t>::max())
        throw exceptions::out_of_range("date value out of valid range", __LINE__, __FILE__,
                                       function);
    pJulian_day_number(static_cast<std::uint32_t>(number));
    return *this;
}

} // namespace KESTA_2_18::system::date_time
