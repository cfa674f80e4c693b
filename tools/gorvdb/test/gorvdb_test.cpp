// The program as its users run it, on a small database.
#include "keeve/schema.h"

#include <gmock/gmock.h>
#include <sqlite3.h>

#include <sys/wait.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>

using testing::HasSubstr;
using testing::StartsWith;

class GorvdbTest : public testing::Test {
protected:
    struct Answer {
        int status;
        std::string output; // standard error behind standard output's
    };

    static void SetUpTestSuite() {
        std::string name = testing::TempDir() + "gorvdbXXXXXX";
        folder = mkdtemp(name.data());
        const auto extensions = folder / "datastore/kavro64/extensions";
        create_directories(extensions);
        create_symlink(SQLITE_EXTENSION, extensions / "sqlite.so");
        setenv("GORV_TEST_INSTALL_ROOT", folder.c_str(), 1);
        setenv("HOME", folder.c_str(), 1);

        // The default database.
        const auto file = folder / ".gorv/2021.4.0/gorv.db";
        create_directories(file.parent_path());
        sqlite3* database = nullptr;
        sqlite3_open(file.c_str(), &database);
        const std::string sql =
            gorv::datastore::default_create_table_query +
            gorv::datastore::default_create_view_query +
            "INSERT INTO provider_datastore VALUES"
            "(1,'uname','node01',1,'node01',0,0,2.5,1,'TGludXgKbm9kZTAxIDYuMS4wIHg4Nl82NAo=','','',"
            "1,'root',0),"
            "(2,'uname','node02',1,'node02',0,5000000000,3,0,'Linux','','',1,'root',100),"
            "(3,'mpi','node01',2,'node01, "
            "node02',1,60,1e7,0,'','failed','big',1,char(27)||'root',100)";
        ASSERT_EQ(sqlite3_exec(database, sql.c_str(), nullptr, nullptr, nullptr), SQLITE_OK);
        sqlite3_close(database);
    }
    static void TearDownTestSuite() { remove_all(folder); }

    static Answer run(const std::string& arguments) {
        FILE* program =
            popen((std::string(GORVDB) + " " + arguments + " 2>" + (folder / "stderr").string() +
                   "; status=$?; cat " + (folder / "stderr").string() + "; exit $status")
                      .c_str(),
                  "r");
        Answer answer;
        for (int c; (c = fgetc(program)) != EOF;)
            answer.output += static_cast<char>(c);
        answer.status = WEXITSTATUS(pclose(program));
        return answer;
    }

    static inline std::filesystem::path folder;
};

TEST_F(GorvdbTest, PrintsRowsInBothFormats) {
    const char* const row_2 = "rowid: 2\n"
                              "Provider: uname\n"
                              "Hostname: node02\n"
                              "num_nodes: 1\n"
                              "node_names: node02 ; \n"
                              "Exit_status: 0\n"
                              "Timestamp: 5000000000 : Fri Jun 11 08:53:20 2128 UTC\n"
                              "Duration: 3\n"
                              "Encoding: 0\n"
                              "OptionID: \n"
                              "version: 1\n"
                              "Username: root\n"
                              "Linux"
                              "Unique_timestamp: 100 : Thu Jan  1 00:01:40 1970 UTC\n"
                              "\n";
    const std::pair<const char*, std::string> cases[] = {
        {"--rowid 2", row_2},
        {"--rowid 1 -I STDOUT", "Linux\nnode01 6.1.0 x86_64\n\n"},
        {"--rowid 1 --brief-stdout --brief_stderr -I STDERR -I STDOUT",
         "Linux\nnode01 6.1.0 x\n\n\n"},
        {"--format csv -I Hostname -I rowid", "rowid,Hostname\n1,node01,\n2,node02,\n3,node01,\n"},
        {"--format csv --rowid 3 -E Timestamp -E Unique_timestamp -E version -E Username",
         "rowid,Provider,Hostname,num_nodes,node_names,Exit_status,Duration,Encoding,OptionID,"
         "STDOUT,STDERR\n"
         R"(3,mpi,node01,2,node01 ; node02 ; ,1,1e+07,0,big,"""""","""failed""",)"
         "\n"},
    };
    for (const auto& [arguments, output] : cases) {
        const Answer answer = run(arguments);
        EXPECT_EQ(answer.output, output) << arguments;
        EXPECT_EQ(answer.status, 0) << arguments;
    }
}

TEST_F(GorvdbTest, SendsNoControlCharactersToATerminal) {
    EXPECT_EQ(run("--rowid 3 -I Username").output, "Username: \033root\n\n");
    const std::string command = "script -qec '" GORVDB " --rowid 3 -I Username' /dev/null";
    EXPECT_EQ(run("-h >/dev/null; " + command).output, "Username: ?root\r\n\r\n");
}

TEST_F(GorvdbTest, SelectsWhatIsAskedFor) {
    const std::pair<const char*, const char*> cases[] = {
        {"", "1 2 3 "},
        {"--host node01 --hostname node02", "1 2 3 "},
        {"$(seq -f '--hostname node%02g' 2 2000)", "2 "},
        {"--hostname node01 --provider uname", "1 "},
        {"--OptionID big", "3 "},
        {"--rowid 3 --rowid 1 --rowid 1", "1 3 "},
        {"--rowid 4294967297", ""},
        {"--rowid-min 2 --rowid_max 2", "2 "},
        {"--num-nodes 2", "3 "},
        {"--num_nodes-min 0 --num-nodes_max 1", "1 2 "},
        {"--time-min 60 --time-max 5000000000", "2 3 "},
        {"--duration-min 2.5 --duration-max 3", "1 2 "},
        {"--exit-status 1", "3 "},
        {"--encoding 1", "1 "},
        {"--node-names node01 --node-names node02", "3 "},
        {"--stdout-match Linux", "2 "},
        {"--stdout-match ''", "3 "},
        {"--stdout-substring Linux", "1 2 "},
        {"--stderr-substring ail --stderr-match failed", "3 "},
    };
    for (const auto& [arguments, ids] : cases) {
        const Answer answer = run(std::string("--format csv -I rowid ") + arguments +
                                  " | tail -n +2 | tr ',\\n' ' ' | tr -s ' '");
        EXPECT_EQ(answer.output, ids) << arguments;
    }
}

TEST_F(GorvdbTest, RefusesWhatMakesNoSense) {
    const struct {
        const char* arguments;
        int status;
        const char* output;
    } cases[] = {
        {"--rowid abc --db /nowhere", 1, "Please enter a positive value for rowid\n"},
        {"--rowid 99999999999999999999", 1, "Please enter a positive value for rowid\n"},
        {"--num-nodes -1", 1, "Please enter a positive value for num_nodes\n"},
        {"--duration-min nan", 1, "Please enter a positive value for duration_min\n"},
        {"--encoding 2", 1, "Please enter 0 or 1 for encoding\n"},
        {"--format CSV", 1, "Please use csv or linear for format\n"},
        {"-I Rowid", 1, "Invalid field name. Please see help for valid field names\n"},
        {"-I rowid -E STDOUT", 1, "Can't specify fields for both inclusion and exclusion \n"},
        {"-E STDOUT -I rowid", 1, "Can't specify fields for both inclusion and exclusion\n"},
        {"a --rowid 1 b", 1, "Invalid option flag arguments: a b \n"},
        {"--rowid 4 --rowid-min 2", 255,
         "Can not request both a rowid range and a specific rowid value\n"},
        {"--num-nodes 1 --num-nodes-max 2", 255,
         "Can not request both a num_nodes range and a specific num_nodes value\n"},
        {"--rowid-min 5 --rowid-max 3", 255, "Invalid rowid range. Please check \n"},
        {"--duration-min 3 --duration-max 2.5", 255, "Invalid duration range. Please check \n"},
        {"--db '/no where|read_only=false' --rowid 4 --rowid-min 2", 255,
         "Error opening database file: /no where|read_only=false\n"
         "Database file /no where|read_only=false does not seem to exist\n"},
    };
    for (const auto& [arguments, status, output] : cases) {
        const Answer answer = run(arguments);
        EXPECT_EQ(answer.output, output) << arguments;
        EXPECT_EQ(answer.status, status) << arguments;
    }
    const Answer unknown = run("--bogus");
    EXPECT_THAT(unknown.output, HasSubstr("--bogus"));
    EXPECT_EQ(unknown.status, 1);
    EXPECT_EQ(run(">/dev/full").status, 255);
}

TEST_F(GorvdbTest, NamesTheValuesThatTheDatabaseHolds) {
    Answer answer = run(R"(--provider uname --hostname "x' OR '1'='1" --hostname none)");
    EXPECT_EQ(answer.output,
              "\n\033[1;31mError: Hostname x' OR '1'='1 does not exist in the database.\033[0m\n\n"
              "Hostnames in the database are:\nnode[01-02]\n\n");
    EXPECT_EQ(answer.status, 255);
    answer = run("--provider mpi --hostname node02"); // both exist, but not together
    EXPECT_EQ(answer.output, "");
    EXPECT_EQ(answer.status, 0);
}

TEST_F(GorvdbTest, ExplainsItself) {
    const Answer answer = run("--rowid 1 -h --bogus");
    EXPECT_EQ(answer.status, 0);
    EXPECT_THAT(answer.output,
                StartsWith("Usage: gorvdb  [OPTIONS] [--db FILE]\n\nInput options:\n"
                           "     -D FILE | --db FILE\tLocation of database file[default = "
                           "$HOME/.gorv/2021.4.0/gorv.db]\n\n"
                           "Pretty printing options:\n"
                           "          --brief-stdout\tPrint only first 20 characters of stdout\n"));
    EXPECT_THAT(
        answer.output,
        testing::EndsWith(
            "                  --help\tPrint this message\n"
            "NOTE: All time stamps are printed in UTC\n"
            "Valid field names are the following: Duration, Encoding, Exit_status, Hostname, "
            "OptionID, Provider, STDERR, STDOUT, Timestamp, Unique_timestamp, Username, "
            "node_names, num_nodes, rowid, version\n"));
}
