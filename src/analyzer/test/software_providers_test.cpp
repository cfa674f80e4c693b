// The providers of installed software print what the plug-ins read.
#include "support/login_file.h"
#include "support/provider_test.h"
#include "trindle/strings.h"

#include <algorithm>

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

using SoftwareProvidersTest = ProviderTest;

TEST_F(SoftwareProvidersTest, VersionsOfTheToolkitAreFound) {
    add_tool("mpirun", "mpirun (Some MPI) 4.1.4\n\nReport bugs to x.org");
    add_tool("lumo", "The compiler 2021.3.0 (build 7)");
    add_tool("python2", "Python 2.7.18");
    add_tool("python3", "Python 3.7.7 :: Kavro Corporation");
    add_tool("conda", "[\n  {\n    \"name\": \"python\",\n    \"version\": \"3.7.7\"\n  }\n]");
    write("libzcore.so.5",
          std::string("\0\1Kavro Fortran RTL Core Library V2021.3.0-12 x\n\0", 50));
    write("librask.so.12.3", std::string("\0\1RASK: VERSION\t\t2021.3\0\1", 25));
    std::filesystem::create_symlink("librask.so.12.3", folder_ / "librask.so.12");
    for (const char* provider :
         {"rask_version", "detect_lumo_info", "detect_lib_info", "detect_gcc_info",
          "detect_gxx_info", "mpi_versions", "kavro_python_version", "detect_fort_info"})
        EXPECT_EQ(run_provider(provider, "node1").exit_status, 0) << provider;
    EXPECT_TRUE(run("parvex_versions"));

    EXPECT_THAT(
        values("PARVEX_VERSIONS", "toolnames"),
        ElementsAre("(rask lumo lumo librask.so.12 librask.so.12.3 gcc gxx mpi python3 zelc)"));
    EXPECT_THAT(
        values("PARVEX_VERSIONS", "versions").at(0),
        testing::MatchesRegex("\\(\"2021.3\" \"2021.3.0\" \"none\" \"12.3\" \"12.3\" "
                              "\"[0-9.]+\" \"3.4[0-9.]+\" \"4.1.4\" \"3.7.7\" \"2021.3\"\\)"));
}

TEST_F(SoftwareProvidersTest, LibrariesAreFoundWithTheirFullVersion) {
    const std::string cache = run_provider("marrock", "node1").stdout;
    EXPECT_EQ(run_provider("ldlibpath", "node1").stdout, "");
    EXPECT_TRUE(run("marrock"));
    EXPECT_THAT(values("MARROCK", "libraries").at(0), HasSubstr(" libstdc++.so.6 "));
    EXPECT_THAT(values("MARROCK", "versions").at(0), HasSubstr("\"6.0."));

    const std::size_t file = cache.find("=> ", cache.find("libstdc++.so.6 (libc6,x86-64")) + 3;
    std::filesystem::copy_file(cache.substr(file, cache.find('\n', file) - file),
                               folder_ / "libstdc++.so.6.77");
    EXPECT_EQ(run_provider("ldlibpath", "node1").stdout,
              "libstdc++.so.6 (x86-64) => " + folder_ / "libstdc++.so.6.77\n");
}

TEST_F(SoftwareProvidersTest, TheEnvironmentIsThatOfAShellWithoutSecrets) {
    set("HOME", folder_.path);
    set("FROM_CALLER", "1");
    write(".profile",
          "echo Welcome\n"
          "export PLAIN='a=b\nDB_SECOND=x' DB_PASSWORD='x1\nx2' API_KEY=x3 my_token=x4\n"
          "export http_proxy=http://me:x5@x5@proxy:80/ GORV_X=x6 HOSTNAME=x7\n"
          "export MYSQL_PWD=x1 OPENAI_APIKEY=x1 GITHUB_PAT=x1 REDISCLI_AUTH=x1 AUTHORIZATION=x1\n"
          "export http2_proxy=user:x1@proxy CONFIG='host=a\npassword=x1' apiKey2=x1 PAT=x1\n"
          "export JAVA_OPTS='-Xmx1g -DstorePassword=x1' HEADERS='{\"token\": \"x1\"}'\n"
          "export JOB=$$ TIME=$(date +%s) LIBRARY_PATH=/job/$$:/lib JOB_PATH=/job/$$\n"
          "export PASSENGER_ROOT=/p KEYBOARD_LAYOUT=us MANPATH=/opt/key:/opt/pass:/man\n");
    const std::string output = run_provider("printenv", "node1").stdout;
    EXPECT_THAT(output, Not(HasSubstr("x1")));
    EXPECT_TRUE(run("environment"));
    const auto variables = values("ENVIRONMENT", "variable"),
               found = values("ENVIRONMENT", "value");
    for (const char* harmless : {"PATH", "PASSENGER_ROOT", "KEYBOARD_LAYOUT", "MANPATH"})
        EXPECT_THAT(variables, Contains(harmless));
    for (const char* hidden : {"DB_SECOND", "DB_PASSWORD", "API_KEY", "my_token", "GORV_X",
                               "HOSTNAME", "FROM_CALLER", "PWD"})
        EXPECT_THAT(variables, Not(Contains(hidden)));
    EXPECT_THAT(found, Contains("\"a=b DB_SECOND=x\""));
    EXPECT_THAT(found, Contains("\"http://proxy:80/\""));
    for (const char* line : {"JOB=new at each login\n", "TIME=new at each login\n",
                             "JOB_PATH=new at each login\n", "\nLIBRARY_PATH=/lib\n"})
        EXPECT_THAT(output, HasSubstr(line));
}

TEST_F(SoftwareProvidersTest, FilesOfVariablesAreReadAsALoginDoes) {
    write("environment", login_file::text);
    const std::string output =
        run_provider("printenv", "node1",
                     "%PROVIDER_AUXILIARY_PATH%/login_files.sh " + (folder_ / "environment"))
            .stdout;
    EXPECT_EQ(gorv::str::split(output, '\n'), login_file::variables);
}

TEST_F(SoftwareProvidersTest, MissingToolsAreNoFailure) {
    for (const char* provider :
         {"lsmod", "dmesg", "modinfo", "vorn_version", "kavro_calder_version"})
        EXPECT_THAT(run_provider(provider, "node1").exit_status, testing::AnyOf(0, 1)) << provider;
    EXPECT_TRUE(run("drivers"));
}
