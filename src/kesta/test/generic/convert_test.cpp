#include <limits>
#include <locale>

#include <gtest/gtest.h>

#include "KESTA_2/generic/convert/bin_str.h"
#include "KESTA_2/generic/convert/str_to_x.h"
#include "KESTA_2/generic/convert/x_to_str.h"
#include "KESTA_2/generic/exceptions.h"
#include "KESTA_2/strings/utf.h"

using namespace KESTA_2_18;
using namespace KESTA_2_18::generic::convert;
using strings::ustring16;
using strings::ustring32;
using strings::ustring8;

TEST(IntegerParsers, ReadTheNumberAtTheStart) {
    const struct {
        ustring8 text;
        int radix;
        int value;
    } cases[] = {
        {"  42abc", 10, 42}, {"abc", 10, 0},    {"-", 10, 0},    {"- 7", 10, 0},  {"+7", 10, 7},
        {"", 10, 0},         {"\t\n ", 37, 0},  {"0x1F", 0, 31}, {"0X1f", 0, 31}, {"\\x41", 0, 65},
        {"0b101", 0, 5},     {"017", 0, 15},    {"08", 0, 0},    {"0", 0, 0},     {"0x", 0, 0},
        {"9", 0, 9},         {"-0x10", 0, -16}, {"0x1F", 16, 0}, {"FF", 16, 255}, {"zZ", 36, 1295},
        {"17", 8, 15},       {"1A", 8, 1},
    };
    for (const auto& c : cases) {
        const ustring16 text16 = strings::utf8_to_utf16(c.text);
        const ustring32 text32 = strings::utf8_to_utf32(c.text);
        EXPECT_EQ(str_to_int(c.text.data(), 0, c.radix, true), c.value) << c.text.c_str();
        EXPECT_EQ(str_to_long(text16.data(), text16.size(), c.radix, true), c.value);
        EXPECT_EQ(str_to_int16(text32.data(), text32.size(), c.radix, true), c.value);
    }
    EXPECT_EQ(str_to_uint64("12345", 3, types::radix_t::decimal, true), 123u);
    EXPECT_EQ(str_to_int(ustring16{0x3000, '7'}.data(), 2, 10, true), 0);
}

namespace {

// The function and the message that a parser threw, or "".
template <class Parse>
std::string thrown_by(Parse parse, const char* text, int radix = 10) {
    try {
        parse(text, 0, radix, true);
        return "";
    } catch (const exceptions::exception& error) {
        EXPECT_STREQ(error.m_state.m_file, "src/kesta/src/KESTA_2/generic/convert/str_to_x.cpp");
        return std::string(error.m_state.m_function) + ": " + error.get_message();
    }
}

const std::string too_large = "Number value is to large";
const std::string too_small = "Number value is to small";

} // namespace

TEST(IntegerParsers, ClampOrThrowOutOfRange) {
    const struct {
        const char* text;
        signed char value;
        std::string error;
    } signed_cases[] = {
        {"127", 127, ""},
        {"128", 127, "strtointx: " + too_large},
        {"-128", -128, ""},
        {"-129", -128, "strtointx: " + too_small},
        {"-1280", -128, "strtointx: " + too_small},
    };
    for (const auto& c : signed_cases) {
        EXPECT_EQ(str_to_int8(c.text, 0, 10, false), c.value) << c.text;
        EXPECT_EQ(thrown_by(str_to_int8<char>, c.text), c.error);
    }
    const struct {
        const char* text;
        unsigned char value;
        std::string error;
    } unsigned_cases[] = {
        {"255", 255, ""},
        {"256", 255, "strtouintx: " + too_large},
        {"-0", 0, ""},
        {"-5", 0, "strtouintx: " + too_small},
        {"-300", 0, "strtouintx: " + too_small},
    };
    for (const auto& c : unsigned_cases) {
        EXPECT_EQ(str_to_uint8(c.text, 0, 10, false), c.value) << c.text;
        EXPECT_EQ(thrown_by(str_to_uint8<char>, c.text), c.error);
    }
}

TEST(IntegerParsers, HoldTheWidestNumbersExactly) {
    using limits = std::numeric_limits<long>;
    EXPECT_EQ(str_to_long("9223372036854775807", 0, 10, true), limits::max());
    EXPECT_EQ(str_to_long("9223372036854775808", 0, 10, false), limits::max());
    EXPECT_EQ(str_to_long("-9223372036854775808", 0, 10, true), limits::min());
    EXPECT_EQ(str_to_long("-92233720368547758080", 0, 10, false), limits::min());
    EXPECT_EQ(str_to_uint64("18446744073709551615", 0, 10, true), ~0ul);
    EXPECT_EQ(str_to_uint64("18446744073709551616", 0, 10, false), ~0ul);
    EXPECT_EQ(thrown_by(str_to_long<char>, "-92233720368547758080"), "strtointx: " + too_small);
}

TEST(IntegerParsers, RefuseOtherRadixes) {
    const std::string message =
        ": invalid radix value, values of 0, 2-36 are the only valid values";
    for (int radix : {-1, 1, 37}) {
        EXPECT_EQ(thrown_by(str_to_short<char>, "1", radix), "strtointx" + message);
        EXPECT_EQ(thrown_by(str_to_uint16<char>, "1", radix), "strtouintx" + message);
    }
}

TEST(FloatParsers, ReadAsStreamsDo) {
    EXPECT_EQ(str_to_double("  1.5e3xyz"), 1500);
    for (const char* text : {"abc", "", "inf", "1e999"})
        EXPECT_EQ(str_to_double(text), 0) << text;
    EXPECT_EQ(str_to_float("1e39"), 0);
    EXPECT_EQ(str_to_long_double("1e39"), 1e39L);

    struct comma : std::numpunct<char> {
        char do_decimal_point() const override { return ','; }
    };
    EXPECT_EQ(str_to_double("1,5"), 1);
    EXPECT_EQ(str_to_double("1,5", std::locale(std::locale::classic(), new comma)), 1.5);
}

TEST(StrToBool, KnowsWordsAndNumbers) {
    for (const char* text : {"Yes", "ON", "True", "12", "-1", "1.5"})
        EXPECT_TRUE(str_to_bool(strings::utf8_to_utf16(text))) << text;
    for (const char* text : {"no", "off", "false", "", "0x0", "0.5", " yes"})
        EXPECT_FALSE(str_to_bool(strings::utf8_to_utf16(text))) << text;
}

TEST(Writers, WriteAnyRadixInAnyWidth) {
    char text[66];
    ltoa(0, text, 10);
    EXPECT_STREQ(text, "0");
    ltoa(std::numeric_limits<int>::min(), text, 10);
    EXPECT_STREQ(text, "-2147483648");
    ltoa(-255, text, 16);
    EXPECT_STREQ(text, "-ff");
    ultoa(~0u, text, 2);
    EXPECT_EQ(text, std::string(32, '1'));
    lltoa(std::numeric_limits<long>::min(), text, 2);
    EXPECT_EQ(text, "-1" + std::string(63, '0'));

    unsigned short text16[21];
    ulltoa(~0ul, text16, 10);
    EXPECT_EQ(ustring16(text16), strings::utf8_to_utf16("18446744073709551615"));

    EXPECT_EQ(to_str(~0u), "4294967295");
    EXPECT_EQ(to_str<char>('\0'), ustring8(1, '\0'));
}

TEST(BinaryStrings, KeepTheByteOrderOfTheirNamespace) {
    EXPECT_EQ(int32_to_bin_str(0x01020304), "\x04\x03\x02\x01");
    EXPECT_EQ(big_endian::int32_to_bin_str(0x01020304), "\x01\x02\x03\x04");
    EXPECT_EQ(big_endian::float_to_bin_str(-0.0f), std::string("\x80\0\0\0", 4));
    EXPECT_EQ(big_endian::double_to_bin_str(1), std::string("\x3F\xF0\0\0\0\0\0\0", 8));
    EXPECT_EQ(big_endian::bin_str_to_int16("\xFF\xFE"), -2);
    EXPECT_EQ(big_endian::bin_str_to_uint16("\xFF\xFE"), 65534);
    EXPECT_EQ(bin_str_to_int16(std::string("\xFE\xFF")), -2);
    EXPECT_EQ(little_endian::bin_str_to_int64(little_endian::int64_to_bin_str(-7)), -7);
}

TEST(BinaryStrings, NeedTheWholeValue) {
    EXPECT_EQ(bin_str_to_int32(std::string(3, '\1')), 0);
    EXPECT_EQ(bin_str_to_int32(std::string(5, '\1')), 0x01010101);
    EXPECT_EQ(bin_str_to_float(std::string("\0\0\x80\x3F", 4)), 1.0f);
    EXPECT_EQ(bin_str_to_double(std::string(7, '\1')), 0.0);
}
