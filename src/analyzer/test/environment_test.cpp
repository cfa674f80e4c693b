#include "support/plugin_test.h"

using testing::ElementsAre;
using testing::IsEmpty;

class EnvironmentTest : public PluginTest {
protected:
    void add(const std::string& name, const std::vector<std::string>& roles,
             const std::string& architecture = "x86_64") {
        gorv::Node& node = add_node(name);
        node.roles = roles;
        node.architecture = architecture;
    }

    // "node1 HOME "/h" TRUE", with the full value behind it where it is another one
    std::vector<std::string> variables() const {
        std::vector<std::string> texts;
        for (Fact& fact : facts("ENVIRONMENT")) {
            const std::string node = fact["node_id"].substr(1, fact["node_id"].size() - 2);
            const bool is_full = fact["value"] == fact["true-value"];
            texts.push_back(node + " " + fact["variable"] + " " + fact["value"] + " " +
                            fact["require-uniformity"] + (is_full ? "" : " " + fact["true-value"]));
        }
        return texts;
    }
};

TEST_F(EnvironmentTest, NodesThatOnlyComputeAreTheModel) {
    add("a", {});
    add("b", {"compute", "login"});
    add("c", {"enhanced"});
    add("d", {"login"});
    add("e", {"compute", "login"}, "q7cx");
    add("f", {"compute"}, "");
    add_row("printenv", "a", "HOME=/h\nPATH=/usr/bin:/bin:/bin:\n");
    add_row("printenv", "b", "HOME=/\"h\"\nLANG=C\nPATH=/opt/x:/usr/bin\n");
    add_row("printenv", "d", "PATH=/x\n");
    add_row("printenv", "e", "HOME=/h\n");
    add_row("printenv", "f", "PATH=/f\n");
    EXPECT_TRUE(run("environment"));

    EXPECT_THAT(
        variables(),
        ElementsAre(
            R"(a HOME "/h" TRUE)", R"(a PATH ":/usr/bin:/bin:/bin" TRUE "/usr/bin:/bin:/bin:")",
            R"(b HOME "/\"h\"" TRUE)", R"(b PATH ":/usr/bin" TRUE "/opt/x:/usr/bin")",
            R"(b LANG "C" FALSE)", R"(c HOME "" TRUE)", R"(c PATH "" TRUE)", R"(d PATH "/x" FALSE)",
            R"(e HOME "/h" FALSE)", R"(f HOME "" TRUE)", R"(f PATH ":/f" TRUE "/f")"));
    const auto all = facts("ENVIRONMENT");
    EXPECT_EQ(all[2].at("row-id"), "(2)");
    EXPECT_EQ(all[2].at("timestamp"), "1002");
    EXPECT_EQ(all[5].at("row-id"), "()");
    EXPECT_EQ(all[5].at("timestamp"), "0");
}

TEST_F(EnvironmentTest, WithoutAModelOnlyFoldersOfAllNodesAreCompared) {
    add("a", {"compute", "login"});
    add("b", {"compute", "login"});
    add("c", {"login"});
    add_row("printenv", "a", "A=b=c\n1A=x\nA-B=x\n B=x\nno variable\n_X1=\r\nPATH=/a:/b::/a\n");
    add_row("printenv", "b", "A=3\n"); // an older result
    add_row("printenv", "b", "A=1\nA=2\nPATH=/b:/a:/c:\n");
    add_row("printenv", "c", "A=3\n");
    EXPECT_TRUE(run("environment"));
    EXPECT_THAT(variables(),
                ElementsAre(R"(a A "b=c" TRUE)", R"(a PATH ":/a:/b" TRUE "/a:/b::/a")",
                            R"(a _X1 "" TRUE)", R"(b A "2" TRUE)",
                            R"(b PATH ":/b:/a" TRUE "/b:/a:/c:")", R"(c A "3" FALSE)"));
}

TEST_F(EnvironmentTest, WithoutAModelANodeWithoutResultLeavesNoCommonFolder) {
    add("a", {"compute", "login"});
    add("b", {"enhanced"});
    add_row("printenv", "a", "PATH=/a\n");
    EXPECT_TRUE(run("environment"));
    EXPECT_THAT(variables(), ElementsAre(R"(a PATH "" TRUE "/a")"));
}

TEST_F(EnvironmentTest, ValuesAreKnownWhereEachNodeThatAnswersLacksTheSame) {
    for (const char* node : {"a", "b", "c"})
        add(node, {});
    const std::string unreadable = "unreadable /etc/environment\n";
    add_row("printenv", "a", "A=1\n" + unreadable);
    add_row("printenv", "b", "A=2\n" + unreadable);
    add_row("printenv", "c", "A=1\n").exit_status = 124;
    EXPECT_TRUE(run("environment"));
    EXPECT_THAT(variables(), ElementsAre(R"(a A "1" TRUE)", R"(b A "2" TRUE)", R"(c A "1" TRUE)"));

    add_row("printenv", "c", "A=1\n"); // it tells all
    EXPECT_TRUE(run("environment"));
    EXPECT_THAT(values("ENVIRONMENT", "value"), testing::Contains("any"));
}

TEST_F(EnvironmentTest, NothingIsExpectedWithoutResults) {
    add("a", {});
    EXPECT_TRUE(run("environment"));
    EXPECT_THAT(variables(), IsEmpty());
    has_cluster = false;
    EXPECT_FALSE(run("environment"));
}
