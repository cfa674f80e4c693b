#include "collect/result_names.h"

#include <gtest/gtest.h>

using namespace gorv::collect;

TEST(ResultNames, TellWhatIsMissing) {
    const ResultNames all = {{"node1", "cpuinfo"}, {"node1", "uname"}, {"node2", "cpuinfo"},
                             {"node2", "uname"},   {"node3", "uname"}, {"node4", "uname"}};
    EXPECT_EQ(missing_results(all, all), "");
    EXPECT_EQ(missing_results(all, {{"node3", "uname"}, {"other", "uname"}}),
              "cpuinfo, uname from node[1-2]; uname from node4");

    const ResultNames::value_type pair = {"node1", "pair"}; // runs in several arrangements
    EXPECT_EQ(missing_results({pair, pair, pair}, {pair}), "pair from node1");
}
