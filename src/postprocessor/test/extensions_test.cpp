// What the installed extensions write.
#include "folder_run.h"

#include <gmock/gmock.h>

using testing::AllOf;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::StartsWith;

namespace {

const std::string rule_of_80 = std::string(80, '-') + "\n";
const std::string header = "Kavro(R) Tessaly 2021 Update 3\n";

struct ExtensionRun : FolderRun {
    explicit ExtensionRun(const std::string& name) : FolderRun({name}, EXTENSIONS) {}

    // Without the closing block, which holds the time.
    std::string written(const std::string& name) {
        EXPECT_EQ(report(), 0);
        EXPECT_THAT(errors, IsEmpty());
        const std::string text = file(name);
        EXPECT_THAT(text, EndsWith(" UTC\nDatabases used: /db/gorv.db\n"));
        return text.substr(0, text.rfind(rule_of_80 + header));
    }
};

} // namespace

TEST(Extensions, TheScreenShowsASentenceForEachIssue) {
    ExtensionRun run("fennimar");
    run.config->a_opts.message_category_map["clock-is-late"] = "INFORMATIONAL";
    EXPECT_EQ(run.report(), 0);
    EXPECT_THAT(run.screen,
                AllOf(StartsWith("\nSUMMARY\n"), HasSubstr("VALIDATION FAILED\n"),
                      HasSubstr("5 nodes tested: "),
                      HasSubstr("  1. The fabric cannot be used.\n       2 nodes: node[1-2]\n"),
                      Not(HasSubstr("The clock is late."))));
}

TEST(Extensions, TheSummaryHasOnlyTheCounts) {
    ExtensionRun run("summary");
    EXPECT_EQ(run.report(), 0);
    EXPECT_THAT(run.screen,
                AllOf(StartsWith(rule_of_80 + "Solution Validation Results\n"),
                      HasSubstr("contributing to FAIL: 3 ("), Not(HasSubstr("fabric"))));
}

TEST(Extensions, TheResultsLogEndsWithAdditionalInformation) {
    ExtensionRun run("tamsel");
    run.config->a_opts.message_category_map["clock-is-late"] = "INFORMATIONAL";
    const std::string text = run.written("gorv_results.log");
    EXPECT_THAT(text, StartsWith(header + "SUMMARY\n"));
    EXPECT_THAT(text, HasSubstr("  1. fabric-is-unusable\n       Message: The fabric cannot"));
    EXPECT_THAT(text,
                EndsWith("PERFORMANCE\nNo issues detected.\n\n" + rule_of_80 + R"(INFORMATIONAL
The following additional information was detected:
  1. clock-is-late
       Message: The clock is late.
       1 node:  node3
       Test:    clock

)"));
}

TEST(Extensions, TheWarningsLogSaysWhyAProviderFailed) {
    ExtensionRun run("gorv_execution_warnings");
    run.config->a_opts.filter.nodes = {"node3", "node4"};
    EXPECT_EQ(run.written("gorv_execution_warnings.log"),
              header +
                  R"(NOTE:  All output is being filtered to show only the results of the following
      nodes:  node3 node4
Command-line: gorv -f health
RUNTIME ERRORS
Kavro(R) Tessaly encountered the following errors during execution:
  1. provider-error-code
       Message: Provider uname ended with status 1.
       1 node:  node4

)");
}

TEST(Extensions, TheFullLogOrdersIssuesBySeverityAndByDefinition) {
    ExtensionRun run("gorv_output_log");
    run.config->common_opts.log_level = "info";
    run.config->post_opts.severity = 75;
    run.config->post_opts.undiagnosed_signs[0]->row_ids = {3, 17};
    // health includes clock, which includes a skipped one, and an empty one.
    auto& attributes = *run.config->common_opts.fwd_attributes;
    const auto health = attributes.fwd_roots[0];
    const auto clock = attributes.fwd_roots[1];
    const auto skipped = run.add_definition("skipped", {})->fwdNode;
    const auto last = run.add_definition("last", {})->fwdNode;
    skipped->fwd->skipped = true;
    attributes.fwd_roots.resize(1);
    health->group_list.emplace_back().members = {clock, last};
    clock->group_list.emplace_back().members = {skipped};

    const std::string text = run.written("gorv_results.log");
    EXPECT_EQ(text.substr(text.find("Issues contributing")), R"(Issues contributing to FAIL

CRITICAL:
Diagnoses
1. fabric-is-unusable (appears on 2 nodes)
   Message:               The fabric cannot be used.
   Remedy:                Raise the limit in /etc/security/limits.conf.
   Nodes:                 node[1-2]
   Category:              FUNCTIONALITY
   Based on Observations: memlock-is-low
   Framework Definition:  health

Observations
1. memlock-is-low (appears on 2 nodes)
   Message:              The limit of locked memory is 64 kB.
   Nodes:                node[1-2]
   Category:             FUNCTIONALITY
   Diagnoses:            fabric-is-unusable
   Framework Definition: health

)" + rule_of_80 + R"(Other issues (not contributing to FAIL)

WARNING:
Observations
1. clock-is-late (appears on 1 node)
   Message:              The clock is late.
   Nodes:                node3
   Category:             PERFORMANCE
   Framework Definition: clock
   Database Row IDs:     3,17

)" + rule_of_80 + R"(Issues (repeated from above) ordered in the framework definition hierarchy

health: FAIL
|  2 CRITICAL     (1 diagnosis     1 observation)
|  1 WARNING      (0 diagnosis     1 observation)
|  
|  CRITICAL:
|  Diagnoses
|  1. fabric-is-unusable (appears on 2 nodes)
|     Message:               The fabric cannot be used.
|     Remedy:                Raise the limit in /etc/security/limits.conf.
|     Nodes:                 node[1-2]
|     Based on Observations: memlock-is-low
|  Observations
|  1. memlock-is-low (appears on 2 nodes)
|     Message:   The limit of locked memory is 64 kB.
|     Nodes:     node[1-2]
|     Diagnoses: fabric-is-unusable
|  
|-- clock: PASS
|   |  1 WARNING     (0 diagnosis     1 observation)
|   |  
|   |  WARNING:
|   |  Observations
|   |  1. clock-is-late (appears on 1 node)
|   |     Message:   The clock is late.
|   |     Nodes:     node3
|   |  
|   `-- skipped: SKIPPED
`-- last: PASS
)");
}

TEST(Extensions, AnEmptyMessageTakesNoLine) {
    ExtensionRun run("gorv_output_log");
    run.config->post_opts.mapped_signs["silent"] = {"clock-offset"};
    auto& finding = *run.config->post_opts.undiagnosed_signs[0];
    finding.id = "silent";
    finding.message_args = {""};
    EXPECT_THAT(run.written("gorv_results.log"), HasSubstr(R"(
   1. silent (appears on 1 node)
      Nodes:     node3
)"));
}

TEST(Extensions, TheJsonFileHoldsTheSameForPrograms) {
    ExtensionRun run("gorv_json");
    auto& common = run.config->common_opts;
    auto& post = run.config->post_opts;
    common.subcluster_mapping.clear();
    const auto compute = run.add_group("compute", {"node1", "node2"});
    for (const auto& root : common.fwd_attributes->fwd_roots)
        compute->mappedFwd.insert(root);
    compute->excluded_fwds = {{"clock", {"zone"}}};
    const auto rest = run.add_group("rest", {"node3", "node4"});
    rest->generated = true;
    rest->excluded_groups = {"compute"};

    post.tables = {{"memlock-is-low", {{"Limit", "memlock-value"}}}};
    const auto failure = post.analysis_outputs.back();
    failure->message_args = {"caf\xE9 \"1\"", "1"}; // Latin-1, not UTF-8
    failure->row_ids = {12, -3};
    failure->row_dbs = {"a.db", "b.db"};
    failure->subcluster = "rest";
    post.analysis_outputs = {failure};
    for (const auto& sign : post.diagnosed_signs) {
        sign->subcluster = "compute";
        sign->id += ":" + sign->nodes[0];
        post.analysis_outputs.push_back(sign);
    }

    EXPECT_EQ(run.report(), 0);
    EXPECT_EQ(run.file("gorv_results.json"), R"json({
  "header": {
    "build": "20210615",
    "command-line": "gorv -f health",
    "copyright": "Copyright (C) 2021 The Kavro(R) Tessaly authors",
    "databases": "\"/db/gorv.db\"",
    "framework-definition-names": "health, clock",
    "nodegroups": {
      "auto-configured": [
        {
          "group-description": "All nodes excluding \"compute\"",
          "group-name": "rest",
          "nodes": "node[3-4]"
        }
      ],
      "user-configured": [
        {
          "framework-definition-names": "clock, (excluding zone)health",
          "group-description": "",
          "group-name": "compute",
          "nodes": "node[1-2]"
        }
      ]
    },
    "overall-results": "1 issue found - FUNCTIONALITY (1)",
    "product-name": "Kavro(R) Tessaly",
    "version": "2021.3.1"
  },
  "payload": [
    {
      "category": "ERROR",
      "id": "provider-error-code",
      "message": "Provider caf� \"1\" ended with status 1.",
      "nodes": "node4",
      "remedy": "",
      "rowdb": "a.db, b.db",
      "rowid": "12, -3",
      "severity": "WARNING",
      "short-msg": "",
      "subcluster": "rest"
    },
    {
      "args": [
        {
          "#Nodes": "2",
          "Limit": "64 kB",
          "Nodes": "node[1-2]"
        }
      ],
      "category": "FUNCTIONALITY",
      "id": "memlock-is-low",
      "message": "The limit of locked memory is 64 kB.",
      "nodes": "node[1-2]",
      "remedy": "",
      "rowdb": "",
      "rowid": "",
      "severity": "CRITICAL",
      "short-msg": ""
    }
  ]
}
)json");
}

TEST(Extensions, TheJsonFileKeepsControlCharacters) {
    ExtensionRun run("gorv_json");
    run.config->post_opts.analysis_outputs.back()->message_args = {"a\n\x1b\x7f", "1"};
    EXPECT_EQ(run.report(), 0);
    EXPECT_THAT(run.file("gorv_results.json"), HasSubstr("Provider a\\n\\u001b\x7f ended"));
}
