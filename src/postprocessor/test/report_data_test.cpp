#include "postprocessor/category_map.h"
#include "printed.h"

#include <gmock/gmock.h>

using namespace gorv;
using namespace gorv::postprocessor;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Pair;
using testing::UnorderedElementsAre;

namespace {

// The ids of findings in their order.
std::vector<std::string> ids(const Scenario::findings_type& findings) {
    std::vector<std::string> result;
    for (const auto& finding : findings)
        result.push_back(finding->id + " " + finding->nodes[0]);
    return result;
}

} // namespace

TEST(Findings, AreSortedByTheUsersKeysAndById) {
    const struct {
        std::vector<Sorting> keys;
        std::vector<std::string> expected;
    } cases[] = {
        {{}, {"b n1", "b n2", "a n3", "c "}},
        {{{true, Sorting::CONFIDENCE}}, {"a n3", "b n2", "b n1", "c "}},
        {{{true, Sorting::NODE}}, {"c ", "b n1", "b n2", "a n3"}},
        {{{false, Sorting::ID}, {false, Sorting::NODE}}, {"c ", "b n2", "b n1", "a n3"}},
    };
    for (const auto& [keys, expected] : cases) {
        Scenario run;
        auto& findings = run.config->post_opts.analysis_outputs;
        findings.clear();
        run.add(findings, "c", 10, "")->confidence = 9;
        run.add(findings, "b", 90, "n2")->confidence = 1;
        run.add(findings, "a", 50, "n3")->confidence = 1;
        run.add(findings, "b", 90, "n1")->confidence = 2;
        findings[0]->nodes.clear();
        run.config->a_opts.sorting = keys;
        process_issues(run.config);
        for (const auto& finding : findings)
            finding->nodes.resize(1);
        EXPECT_EQ(ids(findings), expected);
    }
}

TEST(Findings, TextFromANodeIsShownAsItIs) {
    for (const std::string text :
         {"\") (system \"touch /tmp/x\") (\"", "caf\xE9", "$HOME %s <b>"}) {
        const Scenario run;
        const auto& finding = run.config->post_opts.analysis_outputs.back();
        finding->message_args = {text, "1"};
        process_issues(run.config);
        EXPECT_EQ(finding->message, "Provider " + text + " ended with status 1.");
    }
}

TEST(Findings, AnUnreadableCatalogueEndsTheReport) {
    Scenario run;
    const std::string file = run.directory / "messages.xmc";
    std::ofstream(file) << "<?xml version=\"1.0\"?><xmc version=\"1.0\"><catalog name=\"x\" "
                           "lang=\"en\"><msg name=\"a\">b</msg></catalog></xmc>";
    EXPECT_THROW(process_issues(run.config), std::runtime_error);
    std::filesystem::remove(file);
    EXPECT_THROW(process_issues(run.config), std::runtime_error);
}

TEST(Findings, ReportMessagesWithTheSameTextShareTheirNodes) {
    Scenario run;
    run.config->post_opts.final_reports["clocks"] = {{"clock-is-late", {}, {"n1"}, ""},
                                                     {"clock-is-late:2", {}, {"n2"}, ""},
                                                     {"unknown:2", {}, {"n3"}, ""}};
    EXPECT_THAT((*report_data(run).reports)["clocks"],
                ElementsAre(Pair("The clock is late.", ElementsAre("n1", "n2")),
                            Pair("unknown:2", ElementsAre("n3"))));
}

TEST(ReportData, IssuesKnowWhereTheyComeFrom) {
    Scenario run;
    auto& post = run.config->post_opts;
    post.mapped_diagnoses["nothing-works"] = {"fabric-is-unusable"};
    run.add(post.diagnoses, "nothing-works:all", 95, "node1");
    const PostprocessorExtensionData data = report_data(run);

    const SeverityBand& critical = severity_bands().front();
    const issue_list& diagnoses = data.issues(critical, Type::DIAGNOSIS);
    ASSERT_EQ(diagnoses.size(), 2u);
    const CollapsedAnalysisOutput &nothing = *diagnoses[0], &fabric = *diagnoses[1];
    EXPECT_THAT(fabric.nodes, ElementsAre("node1", "node2"));
    EXPECT_THAT(fabric.fwd_paths, ElementsAre("/fwd/health.xml"));
    EXPECT_THAT(fabric.related,
                ElementsAre(Pair(Type::DIAGNOSED_SIGN, ElementsAre("memlock-is-low"))));
    EXPECT_THAT(fabric.derived_diagnoses, ElementsAre("nothing-works:all"));
    EXPECT_THAT(nothing.related,
                ElementsAre(Pair(Type::DIAGNOSIS, ElementsAre("fabric-is-unusable"))));
    EXPECT_THAT(data.issues(critical, Type::DIAGNOSED_SIGN)[0]->related,
                ElementsAre(Pair(Type::DIAGNOSIS, ElementsAre("fabric-is-unusable"))));
}

TEST(ReportData, DefinitionsCountTheirIssuesAndThoseOfTheirIncludes) {
    Scenario run;
    auto& attributes = *run.config->common_opts.fwd_attributes;
    const auto all = run.add_definition("all", {"clock-offset"});
    const auto unrelated = run.add_definition("unrelated", {"other-rule"});
    all->fwdNode->group_list.emplace_back().members = {attributes.fwd_roots[0],
                                                       attributes.fwd_roots[1]};
    // A second report must not count twice.
    for (int i = 0; i < 2; ++i)
        report_data(run);
    EXPECT_FALSE(all->pass);
    EXPECT_THAT(all->issue_map,
                ElementsAre(Pair(16 | 4 | 3, 1), Pair(16 | 8 | 0, 1), Pair(16 | 8 | 3, 1)));
    EXPECT_TRUE(unrelated->pass);
    EXPECT_THAT(unrelated->issue_map, IsEmpty());
}

// And a later report with another fail level judges them anew.
TEST(ReportData, ADefinitionFailsByWhatItsSignsMean) {
    Scenario run;
    auto& post = run.config->post_opts;
    const Fwd& health = *run.config->common_opts.fwd_attributes->fwd_roots[0]->fwd;
    for (const auto& sign : post.diagnosed_signs)
        sign->severity = 10;
    for (const auto& [severity, passes] : {std::pair(90, false), {10, true}}) {
        for (const auto& diagnosis : post.diagnoses)
            diagnosis->severity = severity;
        report_data(run);
        EXPECT_EQ(health.pass, passes) << severity;
    }
}

TEST(ReportData, AnUnknownIdIsNamedAndTheRestIsFilled) {
    Scenario run;
    auto& post = run.config->post_opts;
    run.add(post.diagnoses, "a-diagnosis:1", 99, "node1");
    run.add(post.undiagnosed_signs, "a-sign:1", 99, "node1");
    run.add_definition("unrelated", {"other-rule"}); // may be where it comes from
    process_issues(run.config);
    PostprocessorExtensionData data;
    testing::internal::CaptureStderr();
    EXPECT_EQ(UtilityFunctions::fillOutputData(*run.config, data), 1);
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "Error mapping diagnosis a-diagnosis:1 to the signs that triggered it.\n"
              "Error mapping observationa-sign:1 to the rule/Framework Definition that triggered "
              "it.\n");
    for (const auto& [path, fwd] : data.fwd_attributes->fwds)
        EXPECT_FALSE(fwd->pass) << path;
}

TEST(ReportData, FindingsOutsideTheBandsDontCount) {
    Scenario run;
    auto& post = run.config->post_opts;
    post.diagnosed_signs[0]->suppressed = true;
    post.undiagnosed_signs[0]->severity = 101;
    const PostprocessorExtensionData data = report_data(run);
    EXPECT_EQ(data.suppressed_count, 1);
    EXPECT_THAT(data.issue_counts, ElementsAre(Pair(0, 0), Pair(3, 0), Pair(16, 1), Pair(19, 1)));
    EXPECT_THAT(*data.issue_nodes, ElementsAre("node1", "node2"));
}
