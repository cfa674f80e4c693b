#include "node_lists.h"

#include "trindle/log.h"

#include <gmock/gmock.h>

#include <set>
#include <string>

using namespace gorv;
using testing::ElementsAre;
using testing::HasSubstr;

provider_config make_provider(nodelist_method_t method) {
    provider_config provider;
    provider.baseinfo.provider_name = "pingpong";
    provider.nodelist_method = method;
    return provider;
}

TEST(NodeLists, AreArrangedByTheProvidersMethod) {
    const struct {
        nodelist_method_t method;
        std::string nodes;
        int requested;
        std::vector<std::string> lists;
    } cases[] = {
        {NONE, "abcde", 1, {"abcde"}},
        {ROTATE_RIGHT, "abcde", 0, {"abcde", "eabcd", "deabc", "cdeab", "bcdea"}},
        {ROTATE_LEFT, "abcde", 3, {"abcde", "bcdea", "cdeab"}},
        {ROUND_ROBIN, "ab", 0, {"ab"}},
        {ROUND_ROBIN, "abcd", 0, {"abcd", "bcad", "cabd"}},
        {ROUND_ROBIN, "abcde", 7, {"abcde", "bdaec", "debca", "ecdab", "caebd"}},
        {ROUND_ROBIN, "abcdef", 0, {"abcdef", "bdaecf", "debcaf", "ecdabf", "caebdf"}},
    };
    for (const auto& test : cases) {
        const std::vector<char> nodes(test.nodes.begin(), test.nodes.end());
        const int count = get_permutations(make_provider(test.method), nodes.size(), test.requested,
                                           nodes.size());
        std::vector<std::string> lists;
        for (const std::vector<char>& list : generate_permutations(nodes, test.method, count))
            lists.emplace_back(list.begin(), list.end());
        EXPECT_EQ(lists, test.lists) << nodelist_method_names[test.method] << " " << test.nodes;
    }
}

TEST(NodeLists, ShuffleTheSameNodes) {
    const auto lists = generate_permutations(std::vector{1, 2, 3, 4}, RANDOM, 50);
    ASSERT_EQ(lists.size(), 50u);
    EXPECT_THAT(lists[0], ElementsAre(1, 2, 3, 4));
    for (const auto& list : lists)
        EXPECT_THAT(list, testing::UnorderedElementsAre(1, 2, 3, 4));
    EXPECT_GT(std::set(lists.begin(), lists.end()).size(), 5u);
}

TEST(NodeLists, SayWhenOtherThanTheRequestedNumberRuns) {
    const struct {
        nodelist_method_t method;
        int requested, count;
        std::string message;
    } cases[] = {
        {ROUND_ROBIN, 9, 3,
         "ROUND_ROBIN for 6 nodes is 3. Since the requested number of iterations "
         "(9) is greater, only 3 iterations will be run."},
        {ROTATE_LEFT, 4, 4, ""},
        {RANDOM, 9, 9, ""},
        {RANDOM, 0, 1, "all is not a valid choice"},
        {NONE, 0, 1, "only 1 iteration will be run"},
    };
    log::LOG_LEVEL = log::INFO;
    for (const auto& test : cases) {
        testing::internal::CaptureStderr();
        EXPECT_EQ(get_permutations(make_provider(test.method), 4, test.requested, 6), test.count);
        const std::string records = testing::internal::GetCapturedStderr();
        EXPECT_THAT(records, HasSubstr(test.message));
        EXPECT_EQ(records.empty(), test.message.empty()) << records;
    }
    log::LOG_LEVEL = log::ERROR;
}

TEST(NodeLists, AreCutIntoGroupsWithinTheLimits) {
    const struct {
        int nodes, maximum, minimum;
        std::vector<int> sizes;
    } cases[] = {
        {10, 4, 2, {4, 4, 2}}, {10, 4, 3, {3, 3, 3}},       {9, 4, 2, {3, 3, 3}},
        {8, 4, 2, {4, 4}},     {12, 5, 2, {5, 5, 2}},       {11, 4, 4, {4, 4}},
        {5, 2, 2, {2, 2}},     {10, 1, 2, {2, 2, 2, 2, 2}}, {5, 10, 2, {5}},
        {10, 0, 2, {10}},
    };
    for (const auto& test : cases)
        EXPECT_EQ(partition(test.nodes, test.maximum, test.minimum), test.sizes)
            << test.nodes << " " << test.maximum << " " << test.minimum;
}
