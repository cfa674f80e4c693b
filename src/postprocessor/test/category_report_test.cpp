#include "postprocessor/category_printing.h"
#include "postprocessor/subcluster_printing.h"
#include "printed.h"

#include <gmock/gmock.h>

using namespace gorv;
using namespace gorv::postprocessor;
using testing::HasSubstr;
using testing::Not;

namespace {

const std::string rule_of_80 = std::string(80, '-') + "\n";

std::string summary(const PostprocessorExtensionData& data) {
    return printed([&] { CategoryPrinting(data, false).PrintSummary(); });
}

std::string nodes(const PostprocessorExtensionData& data) {
    return printed([&] { CategoryPrinting(data, false).PrintNodes(); });
}

std::string categories(const PostprocessorExtensionData& data, bool detailed) {
    return printed([&] { CategoryPrinting(data, detailed).PrintCategories(); });
}

} // namespace

TEST(CategoryReport, SummaryValidationAndNodes) {
    const Scenario run;
    const PostprocessorExtensionData data = report_data(run);
    const CategoryPrinting printing(data, false);
    EXPECT_EQ(printed([&] {
                  printing.PrintSummary();
                  printing.PrintValidation();
                  printing.PrintNodes();
              }),
              R"(SUMMARY
  Command-line:   gorv -f health
  Tests Run:      health, clock
  **WARNING**:    1 test failed to run. Information may be incomplete. See
                  gorv_execution_warnings.log for more information.
  Overall Result: 3 issues found - FUNCTIONALITY (2), PERFORMANCE (1)
)" + rule_of_80 + R"(VALIDATION FAILED
  Solution health
  Solution clock
)" + rule_of_80 + R"(5 nodes tested:           node[1-5]
1 node with no issues:    node5
3 nodes with issues:      node[1-3]
1 node with missing data: node4
)" + rule_of_80);
}

TEST(CategoryReport, ASentenceForEachIssue) {
    const Scenario run;
    EXPECT_EQ(categories(report_data(run), false), R"(FUNCTIONALITY
The following functionality issues were detected:
  1. The fabric cannot be used.
       2 nodes: node[1-2]
  2. The limit of locked memory is 64 kB.
       2 nodes: node[1-2]

PERFORMANCE
The following performance issues were detected:
  1. The clock is late.
       1 node: node3

)");
}

TEST(CategoryReport, TheDetailsOfEachIssue) {
    Scenario run;
    run.config->post_opts.tables = {{"memlock-is-low", {{"Limit", "memlock-value"}}}};
    const CategoryPrinting printing(report_data(run), true);
    EXPECT_EQ(printed([&] {
                  printing.PrintCategory("FUNCTIONALITY");
                  printing.PrintCategory("ERROR");
                  printing.PrintCategory("INFORMATIONAL"); // has none
              }),
              R"(FUNCTIONALITY
The following functionality issues were detected:
  1. fabric-is-unusable
       Message: The fabric cannot be used.
       Remedy:  Raise the limit in /etc/security/limits.conf.
       2 nodes: node[1-2]
       Test:    health
  2. memlock-is-low
       Message: The limit of locked memory is 64 kB.
       2 nodes: node[1-2]
       Test:    health
       Details: 
         #Nodes Limit Nodes 
         2      64 kB node[1-2]

RUNTIME ERRORS
Kavro(R) Tessaly encountered the following errors during execution:
  1. provider-error-code
       Message: Provider uname ended with status 1.
       1 node:  node4

)");
}

// People copy it as they read it.
TEST(CategoryReport, ACommandStandsOnOneLineAndQuotesNodesSafely) {
    const struct {
        const char* remedy;
        std::vector<KESTA_2_18::types::variant> arguments;
        const char* shown;
    } cases[] = {{"restart",
                  {"a;reboot $(b) \"c with a name that goes on and on ", "\"2 or 3"},
                  R"(
       Remedy:  Run "2 or 3 times
                "systemctl restart a\;reboot\ \$\(b\)\ \"c\ with\ a\ name\ that\ goes\ on\ and\ on\ "
                on the node.
)"},
                 {"resize",
                  {3e6, "sd a"},
                  R"(
       Remedy:  The 3.5" disk sd a has 3000000 kB, so run "resize sd\ a 3000000"
                or take another 3.5" disk that is as large as those of the other
                nodes.
)"}};
    for (const auto& [remedy, arguments, shown] : cases) {
        Scenario run;
        auto& finding = *run.config->post_opts.undiagnosed_signs[0];
        finding.remedy_id = remedy;
        finding.remedy_args = arguments;
        EXPECT_THAT(categories(report_data(run), true), HasSubstr(shown));
    }
}

TEST(CategoryReport, AFailedProviderIsNoHealthyCluster) {
    Scenario run;
    auto& post = run.config->post_opts;
    post.diagnoses = post.diagnosed_signs = post.undiagnosed_signs = {};
    post.analysis_outputs = {post.analysis_outputs.back()};
    EXPECT_THAT(summary(report_data(run)), HasSubstr("Overall Result: Could not run all tests.\n"));

    post.analysis_outputs.clear();
    EXPECT_THAT(summary(report_data(run)), HasSubstr("Overall Result: No issues found\n"));
}

TEST(CategoryReport, AFilterHidesTheOtherNodes) {
    Scenario run;
    run.config->a_opts.filter.nodes = {"node3", "node5"};
    const PostprocessorExtensionData data = report_data(run);
    EXPECT_THAT(summary(data), HasSubstr("following nodes:  node3 node5\n"));
    EXPECT_EQ(nodes(data), "5 nodes tested: node[1-5]\n" + rule_of_80);
    EXPECT_THAT(categories(data, false), Not(HasSubstr("node1")));
}

TEST(CategoryReport, SuppressedIssuesAreNotShown) {
    Scenario run;
    run.config->post_opts.undiagnosed_signs[0]->suppressed = true;
    const PostprocessorExtensionData data = report_data(run);
    EXPECT_THAT(categories(data, false), HasSubstr("PERFORMANCE\nNo issues detected.\n"));
    EXPECT_THAT(nodes(data), HasSubstr("2 nodes with issues:      node[1-2]\n"));
}

TEST(CategoryReport, ANodeIsKnownWithAndWithoutItsDomain) {
    const struct {
        const char* tested;
        const char* named; // by a finding
        const char* with_issues;
    } cases[] = {
        {"alpha", "alpha.site", "1 node with issues:     alpha.site\n"},
        {"alpha.site", "alpha", "1 node with issues:     alpha\n"},
        {"alpha.site", "alpha,alpha.site, alpha.site", "1 node with issues:     alpha.site\n"},
    };
    for (const auto& [tested, named, with_issues] : cases) {
        Scenario run;
        auto& post = run.config->post_opts;
        post.nodes.resize(1);
        post.nodes[0].name = tested;
        post.analysis_outputs.resize(1);
        post.analysis_outputs[0]->nodes = {named};
        const std::string text = nodes(report_data(run));
        EXPECT_THAT(text, HasSubstr("0 nodes with no issues: \n")) << named;
        EXPECT_THAT(text, HasSubstr(with_issues));
    }
}

TEST(CategoryReport, NodeGroups) {
    Scenario run;
    auto& common = run.config->common_opts;
    EXPECT_EQ(printed([&] { SubclusterPrinting::PrintNodeGroups(report_data(run)); }), "");

    common.subcluster_mapping.clear();
    common.node_group_path = "/etc/groups.xml";
    const auto compute = run.add_group("compute", {"node1", "node2"});
    for (const auto& root : common.fwd_attributes->fwd_roots)
        compute->mappedFwd.insert(root);
    compute->excluded_fwds = {{"clock", {"drift", "zone"}}};
    run.add_group("login", {"node3"});
    const auto rest = run.add_group("AllOthers", {"node4", "node5"});
    rest->generated = true;
    rest->excluded_groups = {"login", "compute"};
    for (const auto& finding : run.config->post_opts.analysis_outputs)
        finding->subcluster = finding->nodes[0] == "node3" ? "login" : "compute";

    const PostprocessorExtensionData data = report_data(run);
    EXPECT_EQ(printed([&] { SubclusterPrinting::PrintNodeGroups(data); }),
              R"(Kavro(R) Tessaly completed analysis with the following groups:
User-Configured Groups (Defined in /etc/groups.xml)
1. Group "compute"
   Nodes: node[1-2]
   Tests: clock, (excluding drift and zone) health
2. Group "login"
   Nodes: node3

Automatically Configured Groups, with remaining nodes not listed in
User-Configured Groups
1. Group "AllOthers"
   Description: All nodes excluding group "compute" and group "login"
   Nodes:       node[4-5]

)" + rule_of_80);

    EXPECT_THAT(categories(data, false), HasSubstr(R"(PERFORMANCE
The following performance issues were detected:
  Group "compute":
    No issues detected.

  Group "login":
    1. The clock is late.
         1 node: node3

  Group "AllOthers":
    No issues detected.

)"));
}

TEST(CategoryReport, SubclustersOfANodeFile) {
    Scenario run;
    run.config->post_opts.nodes[2].subcluster = "gpu";
    run.config->post_opts.undiagnosed_signs[0]->subcluster = "gpu";
    EXPECT_THAT(categories(report_data(run), false), HasSubstr(R"(PERFORMANCE
The following performance issues were detected:
  Subcluster "gpu": node3
    1. The clock is late.
         1 node: node3

  Remaining Nodes: node[1-2,4-5]
    No issues detected.

)"));
}

TEST(CategoryMap, IssuesOfNoNodeGroupAreFoundButAreNotInTheOverallResult) {
    Scenario run;
    auto& findings = run.config->post_opts.analysis_outputs;
    for (bool suppressed : {false, true}) {
        const auto finding = run.add(findings, "clock-is-late", 30, "node5");
        finding->subcluster = "";
        finding->suppressed = suppressed;
    }
    const PostprocessorExtensionData data = report_data(run);
    const CategoryMap map(data, true);
    EXPECT_EQ(map.GetNumIssuesFound(), 4); // neither the failed provider nor the suppressed one
    EXPECT_THAT(map.GetOverallResultString(), testing::HasSubstr(" 3 issues found"));
    ASSERT_EQ(map.GetSuppressedIssues().size(), 1);
    EXPECT_EQ(CategoryMap::GetSubCategory(map.GetSuppressedIssues().front()), "");
    EXPECT_EQ(printed([&] {
                  CategoryPrinting(data, true).PrintHeader("Rest", gorv::DEFAULT_CLUSTER, " ");
              }),
              " Rest: node[1-5]\n");
}
