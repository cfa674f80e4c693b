#include "KESTA_2/system/date_time/date_time.h"

#include <sys/time.h>

#include <chrono>
#include <ctime>

namespace KESTA_2_18::system::date_time {

namespace {

date_time_t read_clock(std::tm* (*to_fields)(const std::time_t*, std::tm*)) {
    timeval now{};
    gettimeofday(&now, nullptr);
    std::tm fields{};
    to_fields(&now.tv_sec, &fields);
    return {date(fields.tm_mday, fields.tm_mon + 1, fields.tm_year + 1900),
            time(fields.tm_hour, fields.tm_min, fields.tm_sec, now.tv_usec / 1000)};
}

} // namespace

date_time_t date_time_t::local_date_time() {
    return read_clock(localtime_r);
}
date_time_t date_time_t::UTC_date_time() {
    return read_clock(gmtime_r);
}

date_time_t& date_time_t::assign(const date_time::date& date, const date_time::time& time) {
    m_date = date;
    m_time = time;
    return *this;
}

date_time_t& date_time_t::assign(const date_time::date& date) {
    return assign(date, m_time);
}
date_time_t& date_time_t::assign(const date_time::time& time) {
    return assign(m_date, time);
}

date_time_t& date_time_t::plus_assign(const time_duration& span) {
    const time_duration since_midnight = m_time - date_time::time() + span;
    const int midnights = std::chrono::floor<std::chrono::days>(
                              std::chrono::milliseconds(since_midnight.total_milliseconds()))
                              .count();
    // The date goes first: it may throw.
    if (midnights > 0)
        m_date += date_duration(midnights);
    else if (midnights < 0)
        m_date -= date_duration(-midnights);
    m_time += span;
    return *this;
}

date_time_t& date_time_t::minus_assign(const time_duration& span) {
    return plus_assign(time_duration() - span);
}

date_time_t& date_time_t::plus_assign(const date_duration& span) {
    m_date += span;
    return *this;
}

date_time_t& date_time_t::minus_assign(const date_duration& span) {
    m_date -= span;
    return *this;
}

} // namespace KESTA_2_18::system::date_time
