#include "trindle/numbers.h"

#include <gmock/gmock.h>

#include <climits>

using namespace gorv::str;
using testing::ElementsAre;
using testing::IsEmpty;

TEST(Numbers, ConsecutiveValuesBecomeRanges) {
    struct {
        std::vector<int> values;
        int zeroes;
        const char* text;
        bool merged;
    } const cases[] = {
        {{3, 1, 2, 5, 7, 8, 9}, 0, "1-3,5,7-9", true},
        {{3, 1, 2, 5, 7, 8, 9}, 2, "001-003,005,007-009", true},
        {{2, 2}, 0, "2", false},
        {{1, 1, 2}, 0, "1-2", true},
        {{INT_MAX, INT_MIN}, 0, "-2147483648,2147483647", true},
        {{}, 3, "", false},
    };
    for (const auto& [values, zeroes, text, expected] : cases) {
        bool merged = !expected;
        EXPECT_EQ(get_merged_ints(values, merged, zeroes), text);
        EXPECT_EQ(merged, expected) << text;
    }
}

TEST(Numbers, RangesAreReadWholeOrNotAtAll) {
    EXPECT_THAT(expand_ranges(" 5,1-2,,2, 7 "), ElementsAre(1, 2, 5, 7));
    for (const char* text : {"", "1 ,3", "3-1", ",1", "1-", "1-2x", "x", "-1", "4294967297",
                             "99999999999999999999", "0-2000000000"})
        EXPECT_THAT(expand_ranges(text), IsEmpty()) << text;
}

TEST(Numbers, PermutationsAreACountOrAll) {
    const std::pair<const char*, unsigned int> good[] = {{"4", 4}, {"4x", 4}, {"0", 0}, {"ALL", 0}};
    for (const auto& [text, count] : good)
        EXPECT_EQ(get_num_permutations_from_string(text, 9, "x.xml"), count) << text;
    for (const char* text : {"All", "-1", "", "99999999999"})
        EXPECT_EQ(get_num_permutations_from_string(text, 9, "x.xml"), 9u) << text;
}

TEST(Numbers, VersionsCompareByTheirCommonPieces) {
    const std::tuple<const char*, const char*, bool> cases[] = {
        {"1.10", "1.9", true},   {"2.0", "10.0", false}, {"1.2", "1.2", false},
        {"1.2.1", "1.2", false}, {"1.x", "1.0", false},  {"3rc1", "2", true},
    };
    for (const auto& [first, second, expected] : cases) {
        bool greater = !expected;
        EXPECT_EQ(compare_versions(first, second, greater), 1);
        EXPECT_EQ(greater, expected) << first << " " << second;
    }
}
