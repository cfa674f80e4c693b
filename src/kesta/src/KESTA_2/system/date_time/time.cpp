#include "KESTA_2/system/date_time/time.h"

#include "KESTA_2/generic/exceptions.h"
#include "KESTA_2/system/date_time/date_time.h"

namespace KESTA_2_18::system::date_time {

time::time(unsigned int hour, unsigned int minute, unsigned int second, unsigned int millisecond) {
    this->hour(hour);
    this->minute(minute);
    this->second(second);
    this->millisecond(millisecond);
}

time time::local_time() {
    return date_time_t::local_date_time().time();
}
time time::UTC_time() {
    return date_time_t::UTC_date_time().time();
}

unsigned int time::hour(unsigned int value) {
    if (!is_valid_hour(value))
        throw exceptions::out_of_range("Hour value out of valid range", __LINE__, __FILE__,
                                       __func__);
    return m_hour = value;
}

unsigned int time::minute(unsigned int value) {
    if (!is_valid_minute(value))
        throw exceptions::out_of_range("Minute value out of valid range", __LINE__, __FILE__,
                                       __func__);
    return m_minute = value;
}

unsigned int time::second(unsigned int value) {
    if (!is_valid_second(value))
        throw exceptions::out_of_range("Second value out of valid range", __LINE__, __FILE__,
                                       __func__);
    return m_second = value;
}

unsigned int time::millisecond(unsigned int value) {
    if (!is_valid_millisecond(value))
        throw exceptions::out_of_range("Millisecond value out of valid range", __LINE__, __FILE__,
                                       __func__);
    return m_millisecond = value;
}

time& time::plus_assign(const time_duration& span) {
    constexpr std::int64_t day = milliseconds_of_day;
    // Whole days go first, so that any span can be added.
    const std::int64_t moved =
        (*this - time()).total_milliseconds() + span.total_milliseconds() % day;
    const time_duration since_midnight(0, 0, 0, (moved + day) % day);
    return *this = time(since_midnight.hour(), since_midnight.minute(), since_midnight.second(),
                        since_midnight.millisecond());
}

time& time::minus_assign(const time_duration& span) {
    return plus_assign({0, 0, 0, -(span.total_milliseconds() % milliseconds_of_day)});
}

time_duration minus(const time& a, const time& b) {
    const auto since_midnight = [](const time& t) {
        return time_duration(t.hour(), t.minute(), t.second(), t.millisecond());
    };
    return since_midnight(a) - since_midnight(b);
}

} // namespace KESTA_2_18::system::date_time
