#include "kernels/cut.h"
#include "kernels/round.h"
#include "support/doubles.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <utility>
#include <vector>

using namespace vorn;

TEST(Cut, GivesFullStripsThenPowersOfTwoInBothDirections) {
    using Strips = std::vector<std::pair<i64, int>>;
    Strips strips;
    const auto note = [&](i64 first, auto lines) { strips.emplace_back(first, lines()); };
    Strips expected{{0, 28}, {28, 28}, {56, 16}, {72, 8}, {80, 2}, {82, 1}};
    cut<28>(83, note);
    cut<28>(-3, note);
    EXPECT_EQ(std::exchange(strips, {}), expected);
    cut<28, Direction::backward>(83, note);
    std::ranges::reverse(expected);
    EXPECT_EQ(strips, expected);
}

TEST(Round, GoesAwayFromZeroAndSaturates) {
    const std::pair<double, std::int32_t> cases[] = {{2.5, 3},
                                                     {-2.5, -3},
                                                     {-0.4, 0},
                                                     {3e9, INT32_MAX},
                                                     {-3e9, INT32_MIN},
                                                     {2147483646.5, INT32_MAX},
                                                     {test::NOT_A_NUMBER, INT32_MIN}};
    for (const auto& [value, rounded] : cases)
        EXPECT_EQ(round_to_int32(value), rounded) << value;
}

// The kernels' tests rest on this.
TEST(GuardedDeathTest, AnArrayEndsAtAClosedPage) {
    const test::Guarded<double> array(5, 1.0);
    const volatile double* cells = array.data();
    EXPECT_EQ(cells[4], 1.0);
    EXPECT_DEATH((void)cells[5], "");
}
