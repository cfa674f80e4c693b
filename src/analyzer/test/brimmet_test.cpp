#include "support/plugin_test.h"

using testing::ElementsAre;
using testing::HasSubstr;

TEST_F(PluginTest, BrimmetJudgesTheRegistersOfAllProcessors) {
    add_node("node1");
    add_node("node2");
    add_row("brimmet", "node1",
            "x:OX1B0:x:0>6\nx:OX1B0:x:1>22\nx:OX1B0:x:2>0\nx:OX1B0:x:3>7\n"
            "x:OX1AA:x:0>64\nx:OX1AA:x:1>4160\n"
            "x:OX1A0:x:0>0\nx:OX1A0:x:1>274877906944\nx:OX1A0:x:2>0\n"
            // None of these counts.
            "x:ox1B0:x:4>15\nx: OX1B0:x:4>15\nx:OX1B0:x:4>15:x\nx:OX1B0:x:4>1>5\nx:OX1B0:x:4>\n"
            "x:OX1B0:x:x>15\nx:OX1B0:x:4>99999999999999999999\nnoise\n");
    add_row("brimmet", "node2", "x:OX1B0:x:0>0x6\nx:OX1B0:x:1>-10\nx:OX1B0:x:2>- 1\n");
    add_row("brimmet", "stranger", "x:OX1B0:x:0>6\n");
    EXPECT_TRUE(run("brimmet"));

    ASSERT_THAT(values("BRIMMET", "node_id"), ElementsAre("(node1)", "(node2)"));
    const Fact expected[] = {{{"hwp_epp", "1"},
                              {"hwp_epp-string", "Yes"},
                              {"hwp_native-compliant", "1"},
                              {"hwp_native-compliant-string", "Yes"},
                              {"hwp_native-compliant-cpus", "(0 1)"},
                              {"hwp_native-non-compliant-cpus", "()"},
                              {"hwp_native-settings", "(1 1)"},
                              {"hwp_native-first", "1"},
                              {"turbo-compliant", "0"},
                              {"turbo-compliant-string", "No"},
                              {"epb-compliant", "0"},
                              {"epb-compliant-string", "No"},
                              {"epb-compliant-cpus", "(0 1 3)"},
                              {"epb-non-compliant-cpus", "(2)"},
                              {"epb-settings", "(6 6 0 7)"},
                              {"epb-first", "6"}},
                             {{"hwp_epp", "-1"},
                              {"hwp_epp-string", "unknown"},
                              {"hwp_native-compliant", "-1"},
                              {"hwp_native-first", "-1"},
                              {"turbo-compliant-string", "unknown"},
                              {"epb-settings", "(0 6)"}}};
    for (int node = 0; node < 2; ++node)
        for (const auto& [slot, value] : expected[node])
            EXPECT_EQ(facts("BRIMMET")[node][slot], value) << slot;
    EXPECT_THAT(log, HasSubstr("could not find stranger in hostname_map"));
}
