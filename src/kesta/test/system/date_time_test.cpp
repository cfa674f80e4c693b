#include "KESTA_2/system/date_time/date_time.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cstdio>
#include <ctime>
#include <limits>

#include "KESTA_2/generic/exceptions.h"
#include "KESTA_2/system/date_time/timer.h"

using namespace KESTA_2_18;
using namespace KESTA_2_18::system::date_time;
using date = KESTA_2_18::system::date_time::date;
using time_of_day = KESTA_2_18::system::date_time::time;

namespace {

std::string text(const date& d) {
    char out[40];
    std::snprintf(out, sizeof out, "%04u-%02u-%02u", d.year(), d.month(), d.day());
    return out;
}

std::string text(const time_of_day& t) {
    char out[60];
    std::snprintf(out, sizeof out, "%02u:%02u:%02u.%03u", t.hour(), t.minute(), t.second(),
                  t.millisecond());
    return out;
}

std::string text(const date_time_t& t) {
    return text(t.date()) + " " + text(t.time());
}

// The message, function and file of what a call throws.
template <class Call>
std::string thrown(Call call) {
    try {
        call();
    } catch (const exceptions::out_of_range& e) {
        return std::string(e.get_message()) + "|" + e.m_state.m_function + "|" + e.m_state.m_file;
    }
    return "nothing";
}

time_duration hours(int count) {
    return {count, 0, 0, 0};
}

} // namespace

TEST(DateTime, RefusesWhatNoClockOrCalendarShows) {
    const std::string time_file = "|src/kesta/src/KESTA_2/system/date_time/time.cpp";
    const std::string date_file = "|src/kesta/src/KESTA_2/system/date_time/date.cpp";
    EXPECT_EQ(thrown([] { time_of_day(24, 0, 0, 0); }),
              "Hour value out of valid range|hour" + time_file);
    EXPECT_EQ(thrown([] { time_of_day(0, 60, 0, 0); }),
              "Minute value out of valid range|minute" + time_file);
    EXPECT_EQ(thrown([] { time_of_day(0, 0, 60, 0); }),
              "Second value out of valid range|second" + time_file);
    EXPECT_EQ(thrown([] { time_of_day(0, 0, 0, 1000); }),
              "Millisecond value out of valid range|millisecond" + time_file);
    EXPECT_EQ(thrown([] { date(0, 1, 2020); }), "day value out of valid range|day" + date_file);
    EXPECT_EQ(thrown([] { date(32, 1, 2020); }), "day value out of valid range|day" + date_file);
    EXPECT_EQ(thrown([] { date(1, 13, 2020); }),
              "month value out of valid range|month" + date_file);
    EXPECT_EQ(thrown([] { date(1, 3, 0) -= 1; }),
              "date value out of valid range|minus_assign" + date_file);
    EXPECT_FALSE(time_of_day().is_valid_hour(-1));
    EXPECT_EQ(text(time_of_day(23, 59, 59, 999)), "23:59:59.999");
}

TEST(Date, CountsDays) {
    const std::pair<std::uint32_t, date> cases[] = {
        {1, date(1, 3, 0)},
        {307, date(1, 1, 1)},
        {719469, date(1, 1, 1970)},
        {730485, date(29, 2, 2000)},
    };
    for (const auto& [number, day] : cases) {
        EXPECT_EQ(day.pJulian_day_number(), number);
        date read;
        read.pJulian_day_number(number);
        EXPECT_EQ(text(read), text(day));
    }
}

TEST(Date, MovesThroughTheCalendar) {
    const struct {
        date start;
        int days;
        const char* result;
    } cases[] = {
        {date(28, 2, 2024), 1, "2024-02-29"},  {date(28, 2, 2024), 2, "2024-03-01"},
        {date(28, 2, 2023), 1, "2023-03-01"},  {date(31, 12, 2023), 1, "2024-01-01"},
        {date(1, 3, 2000), -1, "2000-02-29"},  {date(1, 3, 1900), -1, "1900-02-28"},
        {date(31, 2, 2023), 0, "2023-03-03"},  {date(1, 3, 0), 0, "0000-03-01"},
        {date(1, 1, 2000), 366, "2001-01-01"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(text(date(c.start) += c.days), c.result);
        EXPECT_EQ(text(date(c.start) -= -c.days), c.result);
    }
}

TEST(Date, ReadsADayBeyondItsMonthAsTheLast) {
    date d(31, 2, 2023);
    EXPECT_EQ(d.day(), 28u);
    EXPECT_TRUE(d.is_day_constrained());
    d.year(2024);
    EXPECT_EQ(d.day(), 29u);
    d.month(4);
    EXPECT_EQ(d.day(), 30u);
    d.month(5);
    EXPECT_FALSE(d.is_day_constrained());
}

TEST(Time, GoesRoundTheClock) {
    EXPECT_EQ(text(time_of_day(23, 30, 0, 0) + hours(1)), "00:30:00.000");
    EXPECT_EQ(text(time_of_day() - time_duration(0, 0, 0, 1)), "23:59:59.999");
    EXPECT_EQ(text(time_of_day(12, 0, 0, 0) - hours(37)), "23:00:00.000");
    EXPECT_EQ((time_of_day(10, 0, 0, 0) - time_of_day(11, 30, 0, 0)).total_milliseconds(),
              -5400000);
}

TEST(DateTime, CarriesMidnightIntoTheDate) {
    const date_time_t noon(date(28, 2, 2024), time_of_day(12, 0, 0, 0));
    const struct {
        int hours;
        const char* result;
    } cases[] = {
        {11, "2024-02-28 23:00:00.000"},  {12, "2024-02-29 00:00:00.000"},
        {24, "2024-02-29 12:00:00.000"},  {49, "2024-03-01 13:00:00.000"},
        {-12, "2024-02-28 00:00:00.000"}, {-13, "2024-02-27 23:00:00.000"},
        {-48, "2024-02-26 12:00:00.000"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(text(date_time_t(noon) += hours(c.hours)), c.result);
        EXPECT_EQ(text(date_time_t(noon) -= hours(-c.hours)), c.result);
    }
    EXPECT_EQ(text(date_time_t(noon) += date_duration(2)), "2024-03-01 12:00:00.000");
    EXPECT_EQ(text(date_time_t(noon) -= date_duration(28)), "2024-01-31 12:00:00.000");

    date_time_t first(date(1, 3, 0), time_of_day());
    EXPECT_THROW(first -= hours(1), exceptions::out_of_range);
    EXPECT_EQ(text(first), "0000-03-01 00:00:00.000");
}

TEST(DateTime, TakesSpansOfAnyLength) {
    for (long milliseconds : {std::numeric_limits<long>::max(), std::numeric_limits<long>::min()}) {
        const time_duration span(0, 0, 0, milliseconds);
        const date_time_t noon(date(28, 2, 2024), time_of_day(12, 0, 0, 0));
        EXPECT_EQ(text(noon.time() + span - span), "12:00:00.000");
        EXPECT_THROW(date_time_t(noon) += span, exceptions::out_of_range);
        EXPECT_THROW(date_time_t(noon) -= span, exceptions::out_of_range);
    }
}

TEST(Duration, SplitsWithItsSign) {
    const time_duration back(-25, -1, -1, -1);
    EXPECT_EQ(back.hour(), -25);
    EXPECT_EQ(back.minute(), -1);
    EXPECT_EQ(back.second(), -1);
    EXPECT_EQ(back.millisecond(), -1);
    EXPECT_TRUE(back.is_negative());
    EXPECT_EQ(time_duration(1, 30, 0, 0).total_hours(), 1.5);
    EXPECT_EQ(time_duration(0, 0, 0, 2147483648).millisecond(), 648);
    EXPECT_EQ((date_duration(5) - date_duration(8)).days(), -3);
}

TEST(DateTime, ReadsTheClock) {
    // Not std::time(), which lags behind by some milliseconds.
    using clock = std::chrono::system_clock;
    const std::time_t before = clock::to_time_t(clock::now());
    const date_time_t now = date_time_t::UTC_date_time();
    const std::int64_t seconds = (std::int64_t(now.date().pJulian_day_number()) - 719469) * 86400 +
                                 std::int64_t((now.time() - time_of_day()).total_seconds());
    EXPECT_GE(seconds, before);
    EXPECT_LE(seconds, clock::to_time_t(clock::now()));
}

TEST(Timer, AddsUpWhatItMeasures) {
    timer watch(timer::microseconds, 2);
    watch.stop();
    EXPECT_EQ(watch.result(), 0u);
    for (int i = 0; i < 2; ++i) {
        watch.start();
        const timespec pause{0, 10'000'000};
        nanosleep(&pause, nullptr);
        watch.stop();
    }
    const std::uint64_t measured = watch.result();
    EXPECT_GE(measured, 9'000u);
    watch.stop(); // it doesn't run
    EXPECT_EQ(watch.result(), measured);
    watch.reset();
    EXPECT_EQ(watch.result(), 0u);
}
