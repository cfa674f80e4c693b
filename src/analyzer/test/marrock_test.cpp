#include "support/plugin_test.h"

using testing::ElementsAre;

TEST_F(PluginTest, MarrockMergesTheLibrariesOfPathAndCache) {
    for (const char* node : {"node1", "node2", "node3"})
        add_node(node);
    add_row("ldlibpath", "node1", "replaced (x86-64) => /x/replaced.so.1\n");
    add_row(
        "ldlibpath", "node1",
        "libmine.so.1 ( x86-64 ) => /opt/libmine.so.1.5\nlibold.so.1 (i386) => /opt/libold.so.1\n"
        "libbare.so (x86-64) => /opt/libbare.so\nlibnote.so => /opt/libnote.so\n");
    add_row("ldlibpath", "node2", "");
    add_row("marrock", "node1",
            "3 libs found in cache `/etc/ld.so.cache'\n"
            "\tlibz.so.1 (libc6,x86-64) => /lib64/libz.so.1.2.13\n"
            "\tlibc.so.6 (libc6,x86-64, OS ABI: Linux 3.2.0) => /lib64/libc.so.6\n"
            "\tlibmine.so.1 (libc6,x86-64) => /lib64/libmine.so.1.4\n"
            "\tlibold.so.1 (libc6,x86-64) => /lib64/libold.so.1.9\n"
            "\tlib32.so.1 (libc6) => /lib/lib32.so.1\n"
            "\tlibabi.so.1 (libc6, OS ABI: Linux 3.2.0) => /lib/libabi.so.1\n"
            "\tlibend.so.1 (libc6,) => /lib/libend.so.1\n"
            "\tlibcut.so.1 (libc6,x86-64\n=>\n");
    add_row("marrock", "node3", "\tlibz.so.1 (libc6,x86-64) => /lib64/libz.so.1\n");
    EXPECT_TRUE(run("marrock"));

    EXPECT_THAT(values("MARROCK", "node_id"), ElementsAre("(node1)", "(node2)"));
    EXPECT_THAT(values("MARROCK", "libraries"),
                ElementsAre("(libbare.so libc.so.6 libmine.so.1 libold.so.1 libz.so.1)", "()"));
    EXPECT_THAT(values("MARROCK", "architectures"),
                ElementsAre("(x86-64 x86-64 x86-64 x86-64 x86-64)", "()"));
    EXPECT_THAT(values("MARROCK", "versions"),
                ElementsAre(R"(("none" "6" "1.5" "1.9" "1.2.13"))", "()"));
    EXPECT_THAT(values("MARROCK", "row-id"), ElementsAre("(2 4)", "(3)"));
    EXPECT_THAT(values("MARROCK", "timestamp"), ElementsAre("2002", "2003"));
}

TEST_F(PluginTest, MarrockNeedsRows) {
    add_node("node1");
    EXPECT_FALSE(run("marrock"));
}
