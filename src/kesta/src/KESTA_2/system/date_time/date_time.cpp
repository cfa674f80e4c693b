#include "KESTA_2/system/date_time/date_time.h"

#include <sys/time.h>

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

// `milliseconds` is less than a day, forwards or back.
date_time_t& date_time_t::move_by(std::int64_t days, std::int64_t milliseconds) {
    const std::int64_t since_midnight =
        (m_time - date_time::time()).total_milliseconds() + milliseconds;
    days += (since_midnight >= milliseconds_of_day) - (since_midnight < 0);
    // The date goes first: it may throw.
    if (days != 0)
        m_date.move_by(days, days > 0 ? "plus_assign" : "minus_assign");
    m_time += time_duration(0, 0, 0, milliseconds);
    return *this;
}

date_time_t& date_time_t::plus_assign(const time_duration& span) {
    const std::int64_t count = span.total_milliseconds();
    return move_by(count / milliseconds_of_day, count % milliseconds_of_day);
}

date_time_t& date_time_t::minus_assign(const time_duration& span) {
    const std::int64_t count = span.total_milliseconds();
    return move_by(-(count / milliseconds_of_day), -(count % milliseconds_of_day));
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
