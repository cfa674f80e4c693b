#include "trindle/hosts.h"

#include "trindle/log.h"
#include "trindle/strings.h"

#include <gtest/gtest.h>

#include <utility>

using gorv::TokenizedHost;

TEST(Hosts, ThisMachineIsKnownByItsNameInAnyForm) {
    const std::string name = gorv::host_name();
    for (const std::string& own :
         {name, gorv::str::upper(name), name.substr(0, name.find('.')), std::string("localhost")})
        EXPECT_TRUE(gorv::is_this_host(own)) << own;
    for (const std::string& other : {std::string(), name + "2", "x" + name})
        EXPECT_FALSE(gorv::is_this_host(other)) << other;
}

TEST(Hosts, NamesThatDifferInOneNumberAreMerged) {
    const std::pair<std::vector<std::string>, const char*> cases[] = {
        {{"node3", "node1", "node2", "node7", "node9", "node8"}, "node[1-3,7-9]"},
        {{"node08", "node09", "node10"}, "node10, node[08-09]"},
        {{"node1", "node01"}, "node01, node1"},
        {{"node1", "node1", "node2"}, "node[1-2]"},
        {{"login", "login"}, "login"},
        {{}, ""},
        {{"rack1-node1", "rack1-node2", "rack2-node1", "rack2-node2"},
         "rack[1-2]-node1, rack[1-2]-node2"},
        {{"r1-s1", "r1-s2", "r2-s1"}, "r1-s2, r[1-2]-s1"},
        {{"10.0.0.1", "10.0.0.2", "10.0.0.3"}, "10.0.0.[1-3]"},
        {{"node1a", "node2a", "node3b"}, "node3b, node[1-2]a"},
        {{"h0", "h00", "h000"}, "h0, h00, h000"},
        {{"", "node1"}, ", node1"},
        // More than an int holds: the name stands as it is.
        {{"n99999999998-1", "n99999999999-1", "n99999999999-2"},
         "n99999999998-1, n99999999999-[1-2]"},
    };
    for (const auto& [names, expected] : cases)
        EXPECT_EQ(TokenizedHost::get_merged_hosts(names), expected);
}

TEST(Hosts, EachStepOfTheMergeCanBeCalled) {
    using Host = TokenizedHost;
    using Token = Host::Token;
    const Host a("r2-n07"), b("gpu1"), c("r1-n07"), d("r2-n7");
    EXPECT_EQ(b.tokens, (std::vector{Token("gpu"), Token(1)}));
    EXPECT_TRUE(Host::host_merge_match_str(a, d));
    EXPECT_FALSE(Host::host_merge_match_str(b, Host("cpu1")));
    EXPECT_TRUE(Host::host_merge_match_int(a, c, 1));
    EXPECT_FALSE(Host::host_merge_match_int(a, c, 3));
    EXPECT_FALSE(Host::host_merge_match_int(a, d, 3)); // their zeroes differ

    const auto shapes = Host::get_host_sets_str({a, b, c, d});
    ASSERT_EQ(shapes.size(), 2);
    EXPECT_EQ(Host::get_token_idx(shapes[0]), 1);
    EXPECT_EQ(Host::get_token_idx(shapes[1]), 1); // never that of a text
    const auto groups = Host::get_host_sets_int(shapes[0], 1);
    ASSERT_EQ(groups.size(), 2);
    EXPECT_EQ(Host::get_merged_hosts_str(groups[0], 1), "r[1-2]-n07");
    EXPECT_EQ(Host::get_merged_hosts_str(groups[0], std::string::npos), "r2-n07");

    bool merged = false;
    EXPECT_EQ(Host::get_merged_hosts_ints({2, 1}, merged, Host::count_leading_zeroes("000")),
              "001-002");
    EXPECT_EQ(Host::get_zeroes_str(-1), "");

    const int level = std::exchange(gorv::log::LOG_LEVEL, gorv::log::WARNING);
    testing::internal::CaptureStderr();
    EXPECT_EQ(Host::get_merged_hosts_str({}, 0), "");
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "attempted to merge empty host list\n");
    gorv::log::LOG_LEVEL = level;
}
