#include "trindle/hosts.h"

#include <gtest/gtest.h>

using gorv::TokenizedHost;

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
