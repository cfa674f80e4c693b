#include "preprocessor/options.h"

#include "preprocessor/print_handler.h"
#include "trindle/log.h"
#include "trindle/output_log.h"
#include "trindle/strings.h"

#include <gmock/gmock.h>

#include <cstdio>

using namespace gorv;
using preproc::Options;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

enum Tool { COLLECT = 1, ANALYZE = 6, COMBINED = 7 };

class CommandLine : public testing::Test {
protected:
    CommandLine() {
        // Without a terminal the help is 80 columns wide.
        if (!std::freopen("/dev/null", "r", stdin))
            ADD_FAILURE();
        log::OutputLog::set_out_streams("", std::ios::out);
    }
    ~CommandLine() { log::LOG_LEVEL = log::ERROR; }

    bool parse(Tool tool, std::vector<std::string> arguments) {
        config = Config();
        config.operation_list = int(tool);
        arguments.insert(arguments.begin(), "gorv");
        std::vector<char*> argv;
        for (std::string& argument : arguments)
            argv.push_back(argument.data());
        testing::internal::CaptureStdout();
        testing::internal::CaptureStderr();
        const bool result = Options().parse_args(int(argv.size()), argv.data(), config);
        errors = testing::internal::GetCapturedStderr();
        output = testing::internal::GetCapturedStdout();
        return result;
    }

    Config config;
    std::string errors, output;
};

} // namespace

TEST_F(CommandLine, EveryOptionSetsWhatItIsFor) {
    const std::string line = "-C -S -e -r 3 -c a.xml --config=b.xml -D 1.db --db 2.db "
                             "--machinefile nodes --nodegroup groups -o log -n node1 -t 30 "
                             "-z critical --sort-asc severity --sort-desc node --sor id";
    ASSERT_TRUE(parse(COMBINED, str::split(line, ' '))) << errors;
    EXPECT_TRUE(config.c_opts.is_recollect && config.c_opts.ignore_subclusters &&
                !config.c_opts.env_propagation && config.c_opts.override_cluster_permutations);
    EXPECT_EQ(config.c_opts.cluster_permutations, 3);
    EXPECT_EQ(config.common_opts.configfile, "b.xml");
    EXPECT_THAT(config.common_opts.db_files, ElementsAre("1.db", "2.db"));
    EXPECT_EQ(config.common_opts.nodefile, "nodes");
    EXPECT_EQ(config.common_opts.node_group_path, "groups");
    EXPECT_EQ(config.post_opts.outputFile, "log");
    EXPECT_THAT(config.a_opts.filter.nodes, ElementsAre("node1"));
    ASSERT_EQ(config.layer_config.config_params.size(), 1u);
    EXPECT_EQ(config.layer_config.config_params[0].key, "data-age-threshold");
    EXPECT_THAT(config.layer_config.config_params[0].values, ElementsAre("30"));
    EXPECT_EQ(config.post_opts.severity, 75);
    ASSERT_EQ(config.a_opts.sorting.size(), 3u);
    EXPECT_TRUE(config.a_opts.sorting[0].ascending);
    EXPECT_EQ(config.a_opts.sorting[0].field, Sorting::SEVERITY);
    EXPECT_FALSE(config.a_opts.sorting[1].ascending);
    EXPECT_EQ(config.a_opts.sorting[1].field, Sorting::NODE);
    EXPECT_TRUE(config.a_opts.sorting[2].ascending);
}

TEST_F(CommandLine, SaysWhyItRefusesAndShowsTheUsage) {
    const struct {
        Tool tool;
        std::vector<std::string> arguments;
        const char* reason;
    } cases[] = {
        {COLLECT,
         {"--fail-level", "warning"},
         "gorv-collect: invalid option -- cannot run gorv-collect on analyze only options.\n"},
        {ANALYZE,
         {"--all"},
         "gorv-analyze: invalid option -- cannot run gorv-analyze on collect only options.\n"},
        {COMBINED, {"--no-such-option"}, "no-such-option"},
        {COMBINED, {"--node", "x"}, "ambiguous"},
        {COMBINED, {"stray", "-C", "word"}, "Invalid option flag arguments: stray word \n"},
        {COMBINED, {"-D", ""}, "Option --db has an empty value."},
        {ANALYZE, {"--nodefile="}, "Option --nodefile has an empty value."},
        {COMBINED, {"-l", "DEBUG"}, "Invalid value specified for log-level: DEBUG.\n"},
        {COMBINED, {"-z", "75"}, "Invalid value specified for severity: 75.\n"},
        {COMBINED, {"-x", "abc"}, "Invalid value specified for severity: abc.\n"},
        {COMBINED, {"-n", "a;b"}, "Invalid value specified for hostname: a;b.\n"},
        {COMBINED, {"--sort-asc", "colour"}, "unsupported sort field: 'colour', exiting.\n"},
        {COMBINED, {"-r", "-1"}, "Invalid value specified for number of nodelist permutations"},
        {COMBINED, {"-r", "03"}, "Invalid value specified for number of nodelist permutations"},
        {COMBINED, {"-r", "99999999999"}, "Invalid value specified for number of nodelist"},
    };
    for (const auto& c : cases) {
        EXPECT_FALSE(parse(c.tool, c.arguments)) << c.reason;
        EXPECT_THAT(errors, HasSubstr(c.reason));
        EXPECT_THAT(output, HasSubstr("Usage: gorv"));
    }
}

TEST_F(CommandLine, RepeatedSingleOptionsKeepTheFirst) {
    ASSERT_TRUE(parse(COMBINED, {"-f", "a", "-f", "b"}));
    EXPECT_EQ(config.common_opts.nodefile, "a");
    EXPECT_EQ(errors, "WARNING: -f/--nodefile only supports one nodefile at a time.\n"
                      "WARNING: Only the first specified nodefile will be used.\n\n");
}

TEST_F(CommandLine, TheListedDefinitionIsTheLastOne) {
    ASSERT_TRUE(parse(COMBINED, {"-F", "first", "-X", "list", "--fwd", "late", "-a"}));
    EXPECT_THAT(config.common_opts.fwd_attributes->fwd_file_list, ElementsAre("first", "list"));
    EXPECT_TRUE(config.common_opts.option_flags[CommonOptions::LIST_FWD]);
}

TEST_F(CommandLine, AllPermutationsInAnySpelling) {
    for (const char* all : {"all", "ALL", "All", "0"}) {
        ASSERT_TRUE(parse(COLLECT, {"--permutations", all}));
        EXPECT_EQ(config.c_opts.cluster_permutations, 0) << all;
    }
}

TEST_F(CommandLine, ADataAgeThatIsNoNumberChangesNothing) {
    for (const char* days : {"-5", "soon", "99999999999", "4294967295"}) {
        EXPECT_TRUE(parse(ANALYZE, {"-t", days}));
        EXPECT_THAT(errors, HasSubstr("Invalid value specified for threshold-too-old: "));
        EXPECT_THAT(config.layer_config.config_params, IsEmpty());
    }
    EXPECT_TRUE(parse(ANALYZE, {"-t", "0"}));
    EXPECT_EQ(errors, "");
    EXPECT_THAT(config.layer_config.config_params, IsEmpty());
}

TEST_F(CommandLine, HelpShowsTheToolsOwnOptions) {
    auto letters = [&](Tool tool) {
        EXPECT_TRUE(parse(tool, {"--help"}));
        testing::internal::CaptureStdout();
        preproc::PrintHandler::print_opts(config);
        output = testing::internal::GetCapturedStdout();
        const auto begin = output.find("\n[options]\n"), end = output.find("[keywords]");
        std::string result;
        for (auto at = output.find("\n  -", begin); at < end; at = output.find("\n  -", at + 1))
            result += output[at + 4];
        return result;
    };
    EXPECT_EQ(letters(COLLECT), "CDFSXcefhlrv");
    EXPECT_EQ(letters(ANALYZE), "DFXcfghlnotvz--");
    EXPECT_EQ(letters(COMBINED), "CDFSXcefghlnortvz--");
    EXPECT_THAT(output, HasSubstr("Usage: gorv [options]\n"
                                  "  -c,  --config <filename>"));
    EXPECT_THAT(output, HasSubstr("\n  --sort-asc <field>                   "
                                  "ascending sort of <field> [id | node |\n"));
    EXPECT_THAT(output, HasSubstr("\n[keywords]\n   #:        integer value\n"));
}
