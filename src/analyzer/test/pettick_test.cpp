#include "support/plugin_test.h"

using testing::ElementsAre;

TEST_F(PluginTest, PettickComparesParametersAcrossNodes) {
    for (const char* node : {"node1", "node2", "node3"})
        add_node(node);
    const std::string same = "kernel.core = |/x \"a\"=b\nkernel.hostname = x\nno parameter\n"
                             "net.ipv4.conf.eth0.rp_filter = 1\nnet.ipv4.ip_forward = 1\n"
                             "vm.same = 1\nvm.same = 1\n";
    add_row("sysctl", "node1", same + "vm.map = 5\nvm.swappiness = 60\n");
    add_row("sysctl", "node2", same + "vm.map = 5\nvm.swappiness = 60\n");
    add_row("sysctl", "node3", same + "vm.swappiness = 10\n");
    add_row("sysctl", "stranger", same);
    EXPECT_TRUE(run("pettick"));

    EXPECT_THAT(log, testing::HasSubstr("could not find hostname in hostname_mapstranger"));
    EXPECT_THAT(values("PETTICK", "node_id"), ElementsAre("(node1)", "(node2)", "(node3)"));
    const std::string names = "(kernel.core net.ipv4.ip_forward vm.map vm.same vm.swappiness)";
    EXPECT_THAT(values("PETTICK", "params"), ElementsAre(names, names, names));
    const std::string usual = R"(("|/x \"a\"=b" "1" "5" "1" "60"))";
    EXPECT_THAT(values("PETTICK", "values"),
                ElementsAre(usual, usual, R"(("|/x \"a\"=b" "1" "" "1" "10"))"));
    const std::string extra = "(uniform uniform extra uniform non-uniform)";
    EXPECT_THAT(values("PETTICK", "lacking"), ElementsAre("()", "()", "(vm.map)"));
    EXPECT_THAT(values("PETTICK", "status-list"),
                ElementsAre(extra, extra, "(uniform uniform non-uniform uniform non-uniform)"));
}

TEST_F(PluginTest, PettickLeavesOutWhatDiffersBetweenHealthyNodes) {
    add_node("node1");
    add_row("sysctl", "node1",
            "fs.aio-max-nr = 65536\nfs.aio-nr = 12\nfs.inotify.max_user_watches = 206322\n"
            "kernel.host = 1\nkernel.hung_task_detect_count = 2\nkernel.threads-max = "
            "192679\nnet.bridge.bridge-nf-call = 1\n"
            "net.ipv4.tcp_fastopen_key = 1a2b\nuser.max_pid_namespaces = 96339\n"
            "net.ipv4.tcp_available_congestion_control = reno cubic\n"
            "net.ipv4.tcp_congestion_control = cubic\nnet.netfilter.nf_log.2 = NONE\n");
    EXPECT_TRUE(run("pettick"));
    EXPECT_THAT(values("PETTICK", "params"),
                ElementsAre("(fs.aio-max-nr kernel.host net.ipv4.tcp_congestion_control)"));
}

TEST_F(PluginTest, PettickNeedsNodesAndRows) {
    add_node("node1");
    EXPECT_FALSE(run("pettick"));
    add_row("sysctl", "node1", "vm.swappiness = 60\n");
    has_cluster = false;
    EXPECT_FALSE(run("pettick"));
}
