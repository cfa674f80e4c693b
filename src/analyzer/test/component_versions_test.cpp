#include "support/plugin_test.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct Case {
    const char* provider;
    const char* stdout_text;
    const char* stderr_text;
    const char* expected; // tools, types and versions
};

const Case cases[] = {
    {"vorn_version", "x\nMajor: 1\nMinor: 2\nUpdate: 3\n", "", R"((vorn) (EXECUTABLE) ("1.3.2"))"},
    {"vorn_version", "Major: 2\n Minor: 1 \n", "", R"((vorn) (EXECUTABLE) ("2.1"))"},
    {"vorn_version", "Major: 0\nMinor: 1\n", "", ""},
    {"vorn_version", "", "", ""},

    {"rask_version", "", "RASK: VERSION\t1\nRASK: VERSION 2.3 \nx\n",
     R"((rask) (EXECUTABLE) ("2.3"))"},
    {"rask_version", "", "RASK: VERSION  \n", ""},
    {"rask_version", "", "RASK: VERSION 1\nx: command not found", ""},

    {"detect_gcc_info", "  runtime_compatibilties : 1|2|3.4 \n", "",
     R"((gcc) (EXECUTABLE) ("3.4"))"},
    {"detect_gxx_info", "runtime_compatibilties : 3.4|\n", "", R"((gxx) (EXECUTABLE) ("3.4"))"},
    {"detect_gcc_info", "x runtime_compatibilties : 1\n", "", ""},
    {"detect_gcc_info", "runtime_compatibilties : 1||\n", "", ""},
    {"detect_gcc_info", "runtime_compatibilties : 1\n", "gcc: command not found", ""},

    {"mpi_versions", "Version 2.3 x\n", "x: command not found", R"((mpi) (EXECUTABLE) ("2.3"))"},
    {"mpi_versions", "Version 1 Update 9 x\nUpdate 10\n", "", R"((mpi) (EXECUTABLE) ("1.9"))"},
    {"mpi_versions", "Version 1\nx: command not found", "", ""},

    {"detect_fort_info", "Kavro Fortran RTL Core Library V2.3.4-5 x\n", "",
     R"((zelc) (EXECUTABLE) ("2.3"))"},
    {"detect_fort_info", "Kavro Fortran RTL Core Library V2.3.4-5\n", "", ""},

    {"detect_lumo_info", "/b/lumo: 1.3\n/l/a.so.1: 1.3\n\nbroken:\n/l/b.so: 1.4\n", "",
     R"((lumo lumo) (EXECUTABLE SHARED_OBJECT) ("1.3" "1.4"))"},
    {"detect_lumo_info", "", "", R"((lumo) (SHARED_OBJECT) ("none"))"},

    {"detect_lib_info",
     "/l/libfoo.so.1: 1.2\n/m/libfoo.so.1: 1.10\n/l/libfoo.so.1: 1.10.1\n/l/libbar.so: Parvex: 3\n"
     "/l/librask.so.1: Parvex: 1.3\n/l/librask.so.2: Other: 2.1\nbroken\n/l/libx.so: \n",
     "",
     R"((Rask libbar.so libfoo.so.1 librask.so.2) )"
     R"((SHARED_OBJECT SHARED_OBJECT SHARED_OBJECT SHARED_OBJECT) ("1.3" "3" "1.10" "2.1"))"},

    {"kavro_python_version",
     "\"version\": \"3.1\"\n\"version\": \"2.1\"\n\"version\": \"3.2\",\n\"version\": \"x\"",
     "Python 3.1 :: Kavro Corporation\nPython 2.1 :: Kavro(R) Corporation\n",
     R"((python2 python3) (EXECUTABLE EXECUTABLE) ("2.1" "3.2"))"},
    {"kavro_python_version", "", "python2: command not found\nPython 3.1 :: Kavro Corporation\n",
     R"((python3) (EXECUTABLE) ("none"))"},
    {"kavro_python_version", "\"version\": \"3.2\"\n", "Python 3.2\n", ""},
    {"kavro_python_version", "", "Python 3.1 :: Kavro Corporation\nconda: command not found\n", ""},
    {"kavro_python_version", "",
     "Python 3.1 :: Kavro Corporation\nconda: GORV_LOCATION_NOT_FOUND\n", ""},
};

} // namespace

TEST_F(PluginTest, VersionsAreReadFromEachProvider) {
    for (std::size_t i = 0; i < std::size(cases); ++i) {
        const std::string host = "node" + std::to_string(100 + i);
        add_node(host);
        add_row(cases[i].provider, host, cases[i].stdout_text, cases[i].stderr_text);
    }
    EXPECT_TRUE(run("parvex_versions"));

    std::map<std::string, std::string> found;
    for (Fact& fact : facts("PARVEX_VERSIONS"))
        found[fact["node_id"]] = fact["toolnames"] + " " + fact["types"] + " " + fact["versions"];
    for (std::size_t i = 0; i < std::size(cases); ++i)
        EXPECT_EQ(found["(node" + std::to_string(100 + i) + ")"], cases[i].expected)
            << cases[i].provider << ": " << cases[i].stdout_text << cases[i].stderr_text;
}

TEST_F(PluginTest, VersionsOfAHostStandInOneFact) {
    add_node("node2");
    add_node("node10");
    const std::string runtime = "runtime_compatibilties : 12\n";
    add_row("detect_gxx_info", "node2", runtime);
    add_row("detect_gcc_info", "node2", runtime);
    add_row("vorn_version", "node2", "");
    add_row("vorn_version", "node10", "Major: 1\n");
    add_row("detect_lumo_info", "node10", "");
    add_row("vorn_version", "stranger", "Major: 1\n");
    EXPECT_TRUE(run("parvex_versions"));
    EXPECT_TRUE(run("dorlan_versions"));

    EXPECT_THAT(values("PARVEX_VERSIONS", "node_id"), ElementsAre("(node10)", "(node2)"));
    EXPECT_THAT(values("PARVEX_VERSIONS", "toolnames"), ElementsAre("(vorn lumo)", "(gcc gxx)"));
    EXPECT_THAT(values("PARVEX_VERSIONS", "timestamp"), ElementsAre("2005", "2001"));
    EXPECT_THAT(values("PARVEX_VERSIONS", "row-id"), ElementsAre("(4 5)", "(2 1)"));
    EXPECT_THAT(values("PARVEX_VERSIONS", "row-db"), ElementsAre("(db db)", "(db db)"));
    EXPECT_THAT(values("DORLAN_VERSIONS", "toolnames"), ElementsAre("(vorn)", "(gcc gxx)"));
    EXPECT_THAT(values("DORLAN_VERSIONS", "versions"), ElementsAre(R"(("1"))", R"(("12" "12"))"));
}

TEST_F(PluginTest, VersionsNeedNodes) {
    EXPECT_TRUE(run("parvex_versions"));
    EXPECT_THAT(facts("PARVEX_VERSIONS"), IsEmpty());
    has_cluster = false;
    EXPECT_FALSE(run("parvex_versions"));
}
