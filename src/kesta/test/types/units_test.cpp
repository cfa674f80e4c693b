#include <gtest/gtest.h>

#include "KESTA_2/generic/convert/units.h"
#include "KESTA_2/types/color.h"

using namespace KESTA_2_18::generic::convert;
using namespace KESTA_2_18::types;

namespace {

using length = absolute_unit;

constexpr auto dots = device_unit::unit_device;

} // namespace

TEST(Color, IsFourBytesWithRedLowest) {
    color_t color(1, 2, 3);
    EXPECT_EQ(static_cast<std::uint32_t>(color.as_int32()), 0xFF030201);
    EXPECT_EQ(color.as_rgb(), 0x030201);
    EXPECT_EQ(color_t(color.as_int32()), color);
    EXPECT_EQ(color_t().as_int32(), 0);
    EXPECT_EQ(color_t::rgb(0x030201).alpha(), 0);
    EXPECT_EQ(color.green(9), 9);
    EXPECT_EQ(color, color_t::rgba(1, 9, 3, 255));
}

TEST(Units, AnInchReadsInEveryUnit) {
    const double expected[] = {100000, 300, 25.4, 2.54, 1, 72, 6, 96};
    for (int unit = length::unit_md; unit <= length::unit_pixel96; ++unit) {
        const auto inch = to_md(expected[unit - 1], length::unit_types(unit));
        EXPECT_NEAR(inch.value(), 100000, 1e-6) << unit;
    }
    const basic_absolute_impl<length::unit_mm> millimetres(100000);
    EXPECT_DOUBLE_EQ(millimetres.value(), 25.4);
    EXPECT_EQ(millimetres.as_int32(), 25);
    EXPECT_EQ(basic_absolute_impl<length::unit_point>(to_md(millimetres)).as_double(), 72);
    EXPECT_EQ(basic_absolute_impl<9>(100000).value(), 0);
    EXPECT_EQ(to_md(7.0, length::unit_types(9)).value(), 7);
}

TEST(Units, HalvesRoundUpAndMdLoseTheirFraction) {
    basic_absolute_impl<length::unit_md> md;
    md.value(2.5);
    EXPECT_EQ(md.as_int32(), 3);
    EXPECT_EQ(md.as_md(), 2);
    md.value(-2.5);
    EXPECT_EQ(md.as_int32(), -2);
    EXPECT_EQ(basic_absolute_impl<length::unit_md>(2.7).value(), 2);
}

TEST(Units, ConvertForAResolution) {
    EXPECT_EQ(to_device_unit(1, length::unit_inch, 96), 96);
    EXPECT_EQ(to_device_unit(1, length::unit_mm, 300), 11);
    EXPECT_EQ(to_device_unit(200, length::unit_inch, 300), 60000);
    EXPECT_EQ(to_md(device_unit(50), 96).value(), 0);
    EXPECT_EQ(to_md(device_unit(192), 96).value(), 200000);
    EXPECT_EQ(to_md(-97, dots, 96).value(), -100000);
    EXPECT_NEAR(to_md(50.0, dots, 96).value(), 52083.33, 0.01);
    EXPECT_EQ(to_md(device_unit(192), 0).value(), 0);
    EXPECT_EQ(to_md(50.0, dots, 0).value(), 0);
}
