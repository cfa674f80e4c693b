#include "KESTA_2/types/variant.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <sstream>
#include <stdexcept>
#include <vector>

#include "KESTA_2/types/variant_value.h"

using namespace KESTA_2_18;
using namespace std::string_literals;
using strings::ustring16;
using strings::ustring32;
using strings::ustring8;
using types::nil;
using types::variant;

namespace {

std::string written(const variant& value) {
    std::ostringstream out;
    out << value;
    return out.str();
}

// The same ASCII text as each of the five text types.
std::vector<variant> texts(const std::string& text) {
    return {ustring8(text), text, ustring16(text.begin(), text.end()),
            ustring32(text.begin(), text.end()), std::wstring(text.begin(), text.end())};
}

} // namespace

TEST(Variant, NilIsZeroAndEmptyText) {
    for (const variant& value : {variant(), variant(nil)}) {
        EXPECT_EQ(value, nil);
        EXPECT_EQ(value.type(), typeid(types::nil_t));
        EXPECT_EQ(value.as_int(), 0);
        EXPECT_EQ(value.as_double(), 0.0);
        EXPECT_FALSE(value.as_bool());
        EXPECT_EQ(value.as_string(), "");
        EXPECT_TRUE(value.as_utf16().empty());
        EXPECT_EQ(written(value), "0");
    }
    EXPECT_EQ(types::variant_value_t(nil).as_string(), "0");
}

TEST(Variant, HoldsTheTypeThatItWasMadeFrom) {
    EXPECT_EQ(variant("text").type(), typeid(ustring8));
    EXPECT_EQ(variant("text"s).type(), typeid(std::string));
    EXPECT_EQ(variant(L"text").type(), typeid(ustring32));
    EXPECT_EQ(variant(true).type(), typeid(bool));
    EXPECT_EQ(variant(std::int64_t(1)).type(), typeid(long));
    EXPECT_EQ(variant(std::uint8_t(1)).type(), typeid(unsigned char));
    EXPECT_EQ(variant(1.5f).type(), typeid(float));
    static_assert(!std::constructible_from<variant, int*>);
    char buffer[] = "text";
    EXPECT_EQ(variant(buffer).as_string(), "text");
}

TEST(Variant, ANullTextThrows) {
    const auto throws =
        testing::ThrowsMessage<std::logic_error>("basic_string::_M_construct null not valid");
    EXPECT_THAT([] { variant(static_cast<const char*>(nullptr)); }, throws);
    EXPECT_THAT([] { variant(static_cast<const unsigned short*>(nullptr)); }, throws);
    EXPECT_THAT([] { variant(static_cast<const wchar_t*>(nullptr)); }, throws);
}

TEST(Variant, CopiesAreIndependent) {
    variant first(5);
    variant second = first;
    second = nil;
    EXPECT_EQ(first.as_int(), 5);
    EXPECT_EQ(second, nil);
    second = first;
    second = *&second;
    first = "new";
    EXPECT_EQ(second.as_int(), 5);
}

TEST(Variant, IntegersKeepTheirLowBits) {
    EXPECT_EQ(variant(300).as_int8(), 44);
    EXPECT_EQ(variant(std::int8_t(-1)).as_uint64(), 18446744073709551615u);
    EXPECT_EQ(variant(std::uint32_t(4294967295)).as_int(), -1);
    EXPECT_EQ(variant(std::uint32_t(4294967295)).as_int64(), 4294967295);
    EXPECT_EQ(variant(std::int64_t(4294967296)).as_int(), 0);
    EXPECT_EQ(variant(std::uint64_t(18446744073709551615u)).as_float(), 18446744073709551615.0f);
    EXPECT_EQ(variant(-1).as_unsigned(), 4294967295u);
    EXPECT_EQ(variant(std::int16_t(-1)).as_ushort(), 65535);
    EXPECT_EQ(variant(-1).as_ulong(), 18446744073709551615u);
}

TEST(Variant, FloatingNumbersBecomeIntegersWithoutFailing) {
    const double nan = std::nan("");
    const struct {
        double value;
        std::int32_t as_int;
        std::int64_t as_int64;
        std::uint8_t as_uint8;
        std::uint32_t as_uint32;
        std::uint64_t as_uint64;
    } cases[] = {
        {300.7, 300, 300, 44, 300, 300},
        {-1.5, -1, -1, 255, 4294967295, 18446744073709551615u},
        {3.0e9, INT32_MIN, 3000000000, 0, 3000000000, 3000000000},
        {0x1p63, INT32_MIN, INT64_MIN, 0, 0, 9223372036854775808u},
        {1.5 * 0x1p63, INT32_MIN, INT64_MIN, 0, 0, 13835058055282163712u},
        {1.0e20, INT32_MIN, INT64_MIN, 0, 0, 0},
        {nan, INT32_MIN, INT64_MIN, 0, 0, 9223372036854775808u},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.value);
        EXPECT_EQ(variant(c.value).as_int(), c.as_int);
        EXPECT_EQ(variant(c.value).as_int64(), c.as_int64);
        EXPECT_EQ(variant(c.value).as_uint8(), c.as_uint8);
        EXPECT_EQ(variant(c.value).as_uint32(), c.as_uint32);
        EXPECT_EQ(variant(c.value).as_uint64(), c.as_uint64);
        EXPECT_TRUE(variant(c.value).as_bool());
    }
}

TEST(Variant, NumbersReadAsText) {
    const std::pair<variant, const char*> cases[] = {
        {std::int8_t(-128), "-128"},
        {std::uint8_t(65), "65"},
        {std::numeric_limits<std::int64_t>::min(), "-9223372036854775808"},
        {std::numeric_limits<std::uint64_t>::max(), "18446744073709551615"},
        {true, "1"},
        {0.1f, "0.1"},
        {1234567.0, "1.23457e+06"},
        {100000.0, "100000"},
        {1e-5L, "1e-05"},
    };
    for (const auto& [value, text] : cases) {
        EXPECT_EQ(value.as_string(), text);
        EXPECT_EQ(value.as_utf16(), strings::utf8_to_utf16(text));
        EXPECT_EQ(value.as_wstring(), strings::utf8_to_utf32(text));
    }
}

TEST(Variant, TextReadsAsNumbers) {
    const struct {
        const char* text;
        int as_int;
        std::int64_t as_int64;
        std::uint8_t as_uint8;
        double as_double;
        bool as_bool;
    } cases[] = {
        {"0x1F", 31, 31, 31, 0, true},
        {"  -12abc", -12, -12, 0, -12, true},
        {"99999999999", 2147483647, 99999999999, 255, 99999999999.0, true},
        {"2.5", 2, 2, 2, 2.5, true},
        {"0.9", 0, 0, 0, 0.9, false},
        {"YES", 0, 0, 0, 0, true},
        {"On", 0, 0, 0, 0, true},
        {" yes", 0, 0, 0, 0, false},
        {"no", 0, 0, 0, 0, false},
        {"", 0, 0, 0, 0, false},
    };
    for (const auto& c : cases)
        for (const variant& value : texts(c.text)) {
            SCOPED_TRACE(value.type().name() + " "s + c.text);
            EXPECT_EQ(value.as_int(), c.as_int);
            EXPECT_EQ(value.as_int64(), c.as_int64);
            EXPECT_EQ(value.as_uint8(), c.as_uint8);
            EXPECT_EQ(value.as_double(), c.as_double);
            EXPECT_EQ(value.as_bool(), c.as_bool);
        }
}

TEST(Variant, OnlyAsciiCountsAsANumber) {
    const variant broken(ustring16{0xDC00, '5'});
    EXPECT_EQ(broken.as_int(), 0);
    EXPECT_EQ(broken.as_double(), -1);
    EXPECT_FALSE(broken.as_bool());
    EXPECT_FALSE(variant(ustring32{0x10031}).as_bool());
    EXPECT_FALSE(variant("\xC3\xA9").as_bool());
}

TEST(Variant, TextChangesItsEncoding) {
    const ustring8 utf8 = "\xE2\x82\xAC\xF0\x9F\x98\x80";
    const ustring16 utf16{0x20AC, 0xD83D, 0xDE00};
    const ustring32 utf32{0x20AC, 0x1F600};
    for (const variant& value : {variant(utf8), variant(utf16), variant(utf32),
                                 variant(std::string(utf8)), variant(std::wstring(utf32))}) {
        EXPECT_EQ(value.as_string(), utf8);
        EXPECT_EQ(value.as_ustring(), utf8);
        EXPECT_EQ(value.as_utf8(), utf8);
        EXPECT_EQ(value.as_utf16(), utf16);
        EXPECT_EQ(value.as_wstring(), utf32);
        EXPECT_EQ(value.as_utf32(), utf32);
    }
}

TEST(Variant, IsWrittenToAStream) {
    EXPECT_EQ(written(std::uint8_t(65)), "A");
    EXPECT_EQ(written(65), "65");
    EXPECT_EQ(written(ustring8("a\0b"s)), "a");
    EXPECT_EQ(written("a\0b"s), "a\0b"s);
    EXPECT_EQ(written(ustring32{0xE9}), "\xC3\xA9");
    EXPECT_TRUE(written(std::wstring(L"text")).starts_with("< "));
    EXPECT_NE(written(std::wstring(L"text")).find(" instance at "), std::string::npos);
}

TEST(VariantValue, ClonesAreNewSharedObjects) {
    const types::variant_value_t value(ustring16{'a', 'b'});
    memory::pointers::rc_pointer<types::variant_type> clone = value.clone();
    EXPECT_NE(clone.get(), &value);
    EXPECT_TRUE(clone->is_created_dynamic());
    EXPECT_EQ(clone->type(), typeid(ustring16));
    EXPECT_EQ(clone->as_string(), "ab");
}
