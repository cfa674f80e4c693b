#include "KESTA_2/i18n/format_value.h"

#include <limits>

#include <gmock/gmock.h>

using namespace KESTA_2_18;
using namespace KESTA_2_18::i18n;
using namespace KESTA_2_18::i18n::_private;
using strings::ustring8;
using types::variant;

namespace {

// "key=value key=value" as a slot holds it.
ustring8 options(std::string text) {
    std::replace(text.begin(), text.end(), '=', '\1');
    std::replace(text.begin(), text.end(), ' ', '\1');
    return text;
}

TEST(format_value, integers) {
    constexpr std::int64_t lowest = std::numeric_limits<std::int64_t>::min();
    const std::tuple<std::int64_t, const char*, const char*> cases[] = {
        {255, "", "255"},
        {1234567, "base=spaced_dec", "1 234 567"},
        {-1234, "b=s", "-1 234"},
        {-123, "base=spaced_dec", "-123"},
        {123456, "fieldsize=5", "-0"},
        {255, "base=hex", "0x00ff"},
        {255, "base=hex f=6", "0x00ff"},
        {255, "base=hex f=3", "-0"},
        {0, "base=hex", "0x0000"},
        {65536, "base=hex", "0x00010000"},
        {-5, "base=hex", "0xfffb"},
        {lowest, "base=hex", "0x8000000000000000"},
        {-5, "base=oct", "o73"},
        {8, "base=oct f=4", "o010"},
        {lowest, "base=oct", "o7000000000000000000000"},
        {-5, "base=bin", "1011b"},
        {-4, "base=bin", "100b"},
        {-1, "base=bin f=6", "11111b"},
        {5, "base=bin f=8", "0000101b"},
        {5, "base=bin base=dec", "5"},
        {5, "base=roman", "-0"},
        {5, "colour=red", "-0"},
        {5, "fieldsize=", "-0"},
    };
    for (const auto& [value, text, expected] : cases)
        EXPECT_EQ(format_int(value, options(text)), expected) << value << " " << text;
}

TEST(format_value, doubles) {
    const std::tuple<double, const char*, const char*> cases[] = {
        {3.14159, "", "3.14"},
        {3.14159, "prec=4", "3.1416"},
        {2.5, "fieldsize=8", "    2.50"},
        {123456.789, "fieldsize=6", "1.23e+"},
        {123456.789, "fieldsize=8", "1.23e+05"},
        {-0.3, "precision=0", "-0"},
    };
    for (const auto& [value, text, expected] : cases)
        EXPECT_EQ(format_double(value, options(text)), expected) << value << " " << text;
    EXPECT_EQ(format_double(1e300, options("precision=70")).size(), 301u + 1 + 70);
}

TEST(format_value, no_text_grows_beyond_reason) {
    for (const char* size : {"precision=99999999", "fieldsize=99999999"})
        for (auto type : {message_item::real, message_item::memory, message_item::metric})
            EXPECT_EQ(format_value(type, 1.5, "n\1" + options(size)), "-0") << size << " " << type;
    EXPECT_EQ(format_duration(1.5, options("precision=99999999")), "-0");
    EXPECT_EQ(format_int(5, options("base=bin fieldsize=2000000000")), "-0");
}

TEST(format_value, durations) {
    const std::tuple<double, const char*, const char*> cases[] = {
        {3725.5, "", "1 hr 2 min 5.50 sec"},
        {3725.5, "short_form=true", "1h 2m 5.50s"},
        {90061, "", "1 dy 1 hr 1 min 1.00 sec"},
        {3600, "", "1 hr 0 min 0.00 sec"},
        {61, "precision=0", "1 min 1 sec"},
        {-90, "", "-1 min -30.00 sec"},
        {0, "", "0.00 sec"},
        {86400.0 * 3'000'000'000, "precision=0", "3000000000 dy 0 hr 0 min 0 sec"},
        {1e300, "", "-0"},
        {std::numeric_limits<double>::quiet_NaN(), "", "-0"},
        {1, "short_form=maybe", "-0"},
    };
    for (const auto& [value, text, expected] : cases)
        EXPECT_EQ(format_duration(value, options(text)), expected) << value << " " << text;
}

using quantity_case = std::tuple<variant, const char*, const char*, const char*>;

TEST(format_value, memory_sizes) {
    const quantity_case cases[] = {
        {1536, "", "1", "KB"},
        {999, "", "999", "B"},
        {1536, "precision=2", "1.54", "KB"},
        {1536, "precision=1 fieldsize=6", "   1.5", "KB"},
        {5, "base_unit=GB", "5", "GB"},
        {3, "base_unit=KB target_unit=B", "3000", "B"},
        {1536, "target_unit=MB precision=3", "0.002", "MB"},
        {1536, "t=any", "1536", "B"},
        {5000000, "base_unit=ZB", "5000", "YB"},
        {1e30, "precision=1", "1000000.0", "YB"},
        {20000, "base_unit=PB target_unit=B", "-0", ""},
        {1, "target_unit=kB", "-0", ""},
    };
    for (const auto& [value, text, expected, expected_unit] : cases) {
        ustring8 unit = "old";
        EXPECT_EQ(format_memory(value, options(text), unit), expected) << text;
        EXPECT_EQ(unit, expected_unit) << text;
    }
    EXPECT_EQ(mem_prefix_index("KBytes"), 1);
    for (const char* text : {"", "K", "KiB", "kB"})
        EXPECT_EQ(mem_prefix_index(text), -1) << text;
}

TEST(format_value, metric_quantities) {
    const quantity_case cases[] = {
        {1536, "", "1.536", "k"},
        {1536, "short_form=false", "1.536", "kilo"},
        {0.5, "", "0.500", ""},
        {1500, "base_unit=m", "1.500", ""},
        {2.5, "base_unit=k target_unit=m", "2500000.000", "m"},
        {1536, "precision=0", "1", "k"},
        {-1536, "precision=0", "-1536", ""},
        {1e13, "", "10.000", "T"},
        {1e16, "", "10000.000", "T"},
        {5000, "base_unit=P", "5000.000", "P"},
        {7, "base_unit=mc short_form=f", "7.000", "micro"},
        {7, "base_unit=E target_unit=base precision=0", "7000000000000000000", ""},
        {70, "base_unit=E target_unit=base precision=0", "-0", ""},
        {7, "base_unit=x", "-0", ""},
    };
    for (const auto& [value, text, expected, expected_unit] : cases) {
        ustring8 unit = "old";
        EXPECT_EQ(format_metric(value, options(text), unit), expected) << text;
        EXPECT_EQ(unit, expected_unit) << text;
    }
}

} // namespace
