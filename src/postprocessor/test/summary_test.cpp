#include "printed.h"

#include <gmock/gmock.h>

using namespace gorv::postprocessor;
using testing::EndsWith;
using testing::HasSubstr;

namespace {

const std::string rule_of_80 = std::string(80, '-') + "\n";

std::string summary(const PostprocessorExtensionData& data) {
    return printed([&] { EXPECT_EQ(UtilityFunctions::Summarize(data), 0); });
}

} // namespace

TEST(Summary, CountsTheIssuesThatFailTheRunAndTheOthers) {
    Scenario run;
    EXPECT_EQ(summary(report_data(run)), R"(Overall Result: FAIL
**WARNING**: 1 test failed to run. Information may be incomplete. See
gorv_execution_warnings.log for more information.

Nodes tested:            node[1-5]
Nodes with issues found: node[1-3]

Total number of issues contributing to FAIL: 3 (1 diagnosis, 2 observations)
2 CRITICAL     (1 diagnosis,     1 observation)
1 WARNING      (0 diagnoses,     1 observation)

Total number of other issues: 0

)" + rule_of_80);

    run.config->post_opts.severity = 75;
    run.config->post_opts.analysis_outputs.pop_back(); // the failed provider
    EXPECT_EQ(summary(report_data(run)), R"(Overall Result: FAIL

Nodes tested:            node[1-5]
Nodes with issues found: node[1-3]

Total number of issues contributing to FAIL: 2 (1 diagnosis, 1 observation)
FAIL Level:                                  CRITICAL
2 CRITICAL     (1 diagnosis,     1 observation)

Total number of other issues: 1 (0 diagnoses, 1 observation)
1 WARNING     (0 diagnoses,     1 observation)
0 INFORMATIONAL
)" + rule_of_80);
}

TEST(Summary, EveryIssueIsInOneOfTheTablesAtAnyLevel) {
    for (int level : {0, 10, 25, 50, 75, 100}) {
        Scenario run;
        run.config->post_opts.severity = level;
        const std::string text = summary(report_data(run));
        EXPECT_THAT(text, HasSubstr("1 WARNING")) << level;
        EXPECT_THAT(text, HasSubstr("2 CRITICAL")) << level;
    }
}

TEST(Summary, WhatWasLeftOutIsSaid) {
    Scenario run;
    run.config->post_opts.passed = true;
    run.config->post_opts.analysis_outputs.back()->suppressed = true;
    run.config->post_opts.undiagnosed_signs[0]->suppressed = true;
    run.config->common_opts.fwd_attributes->fwds.begin()->second->skipped = true;
    run.config->common_opts.configfile = run.directory / "messages.xmc";
    const std::string text = summary(report_data(run));
    EXPECT_THAT(text, HasSubstr("Result: PASS\n\nNodes tested: node[1-5]\n\n"
                                "Total number of framework definition(s) skipped : 1\n\n"));
    EXPECT_THAT(text, HasSubstr("\n\nTotal number of issues not shown (suppressed): 1\n"
                                "Issues can be suppressed in "));
    EXPECT_THAT(text, EndsWith(run.directory / "messages.xmc\n" + rule_of_80));
}

TEST(Summary, ADefinitionThatNeverRanHasNotPassed) {
    const Scenario run;
    run.config->post_opts.undiagnosed_signs.clear();
    const PostprocessorExtensionData data = report_data(run);
    const auto validation = [&] {
        return printed([&] { UtilityFunctions::print_validation(data); });
    };
    EXPECT_EQ(validation(), "Solution Validation Results\nSolution clock: PASS\n\n"
                            "Solution health: FAIL\n\n" +
                                rule_of_80);
    data.fwd_attributes->fwds.begin()->second->skipped = true;
    EXPECT_THAT(validation(), HasSubstr("clock: FAIL\n"));
}

TEST(Summary, TheEndNamesProductTimeAndSources) {
    const Scenario run;
    PostprocessorExtensionData data = report_data(run);
    data.run_time = 1612688703;
    data.nodefile = "/tmp/nodes";
    data.databases = {"\"a.db\"", "b.db"};
    EXPECT_EQ(printed([&] { UtilityFunctions::PrintEnd(data); }),
              rule_of_80 + "Kavro(R) Tessaly 2021 Update 3\n09:05:03 Febuary 7 2021 UTC\n"
                           "Nodefile used: /tmp/nodes\nDatabases used: a.db, b.db\n");
}
