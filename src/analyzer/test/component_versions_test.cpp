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
    {"vorn_version", "=====\nMajor: 2021\nMinor: 0\nUpdate: 3\n=====\n", "",
     R"((vorn) (EXECUTABLE) ("2021.3.0"))"},
    {"vorn_version", "Major: 2020\n Minor: 1 \n", "", R"((vorn) (EXECUTABLE) ("2020.1"))"},
    {"vorn_version", "Major: 0\nMinor: 1\n", "", ""},
    {"vorn_version", "", "", ""},

    {"rask_version", "", "RASK: VERSION\t1\nRASK: VERSION 2021.3 \nx\n",
     R"((rask) (EXECUTABLE) ("2021.3"))"},
    {"rask_version", "", "RASK: VERSION  \n", ""},
    {"rask_version", "", "RASK: VERSION 1\nx: command not found", ""},

    {"detect_gcc_info", "  runtime_compatibilties : 4.8|9.1|12.0.0 \n", "",
     R"((gcc) (EXECUTABLE) ("12.0.0"))"},
    {"detect_gxx_info", "runtime_compatibilties : 3.4|\n", "", R"((gxx) (EXECUTABLE) ("3.4"))"},
    {"detect_gcc_info", "x runtime_compatibilties : 4.8\n", "", ""},
    {"detect_gcc_info", "runtime_compatibilties : 4.8||\n", "", ""},
    {"detect_gcc_info", "runtime_compatibilties : 4.8\n", "gcc: command not found", ""},

    {"mpi_versions", "MPI Library, Version 2021.3 Build 1\n", "x: command not found",
     R"((mpi) (EXECUTABLE) ("2021.3"))"},
    {"mpi_versions", "MPI Library, Version 2019 Update 9 Build 1\nUpdate 10\n", "",
     R"((mpi) (EXECUTABLE) ("2019.9"))"},
    {"mpi_versions", "Version 1\nmpirun: command not found", "", ""},

    {"detect_fort_info", "Kavro Fortran RTL Core Library V2021.3.0-1234 x\n", "",
     R"((zelc) (EXECUTABLE) ("2021.3"))"},
    {"detect_fort_info", "Kavro Fortran RTL Core Library V2021.3.0-1234\n", "", ""},

    {"detect_lumo_info",
     "/opt/bin/lumo: 2021.3.0\n/opt/liblumo.so.5: 2021.3.0\n\nbroken:\n/opt/lib.so: 2021.4.0\n", "",
     R"((lumo lumo) (EXECUTABLE SHARED_OBJECT) ("2021.3.0" "2021.4.0"))"},
    {"detect_lumo_info", "", "", R"((lumo) (SHARED_OBJECT) ("none"))"},

    {"detect_lib_info",
     "/l/libfoo.so.1: 1.2\n/m/libfoo.so.1: 1.10\n/l/libfoo.so.1: 1.10.1\n/l/libbar.so: Parvex: 3\n"
     "/l/librask.so.12: Parvex: 12.3\n/l/librask.so.2: Other: 2.1\nbroken\n/l/libx.so: \n",
     "",
     R"((Rask libbar.so libfoo.so.1 librask.so.2) )"
     R"((SHARED_OBJECT SHARED_OBJECT SHARED_OBJECT SHARED_OBJECT) ("12.3" "3" "1.10" "2.1"))"},

    {"kavro_python_version",
     "\"version\": \"3.7.7\"\n\"version\": \"2.7.18\"\n\"version\": \"3.9.2\",\n\"version\": \"x\"",
     "Python 3.7.7 :: Kavro Corporation\nPython 2.7.18 :: Kavro(R) Corporation\n",
     R"((python2 python3) (EXECUTABLE EXECUTABLE) ("2.7.18" "3.9.2"))"},
    {"kavro_python_version", "", "python2: command not found\nPython 3.7.7 :: Kavro Corporation\n",
     R"((python3) (EXECUTABLE) ("none"))"},
    {"kavro_python_version", "\"version\": \"3.9.2\"\n", "Python 3.9.2\n", ""},
    {"kavro_python_version", "", "Python 3.7.7 :: Kavro Corporation\nconda: command not found\n",
     ""},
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
    add_row("vorn_version", "node10", "Major: 2021\n");
    add_row("detect_lumo_info", "node10", "");
    add_row("vorn_version", "stranger", "Major: 2021\n");
    EXPECT_TRUE(run("parvex_versions"));
    EXPECT_TRUE(run("dorlan_versions"));

    EXPECT_THAT(values("PARVEX_VERSIONS", "node_id"), ElementsAre("(node10)", "(node2)"));
    EXPECT_THAT(values("PARVEX_VERSIONS", "toolnames"), ElementsAre("(vorn lumo)", "(gcc gxx)"));
    EXPECT_THAT(values("PARVEX_VERSIONS", "timestamp"), ElementsAre("2005", "2001"));
    EXPECT_THAT(values("PARVEX_VERSIONS", "row-id"), ElementsAre("(4 5)", "(2 1)"));
    EXPECT_THAT(values("PARVEX_VERSIONS", "row-db"), ElementsAre("(db db)", "(db db)"));
    EXPECT_THAT(values("DORLAN_VERSIONS", "toolnames"), ElementsAre("(vorn)", "(gcc gxx)"));
    EXPECT_THAT(values("DORLAN_VERSIONS", "versions"),
                ElementsAre(R"(("2021"))", R"(("12" "12"))"));
}

TEST_F(PluginTest, VersionsNeedNodes) {
    EXPECT_TRUE(run("parvex_versions"));
    EXPECT_THAT(facts("PARVEX_VERSIONS"), IsEmpty());
    has_cluster = false;
    EXPECT_FALSE(run("parvex_versions"));
}
