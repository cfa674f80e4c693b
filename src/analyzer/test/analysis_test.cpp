// The engine from the database to the findings, with fesker as the plug-in.
#include "wessel/analysis.h"

#include "keeve/datastore.h"
#include "model/analysis_output.h"
#include "pimmet/nodelist.h"
#include "support/datastore.h"
#include "temporary_directory.h"
#include "trindle/hosts.h"
#include "trindle/log.h"
#include "trindle/strings.h"
#include "wessel/extension.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <unistd.h>

#include <array>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <map>

using namespace gorv;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

class AnalysisTest : public testing::Test {
protected:
    AnalysisTest() {
        std::filesystem::create_directories(root / "kb/rules");
        std::filesystem::create_symlink(GORV_SOURCE_DIR "/share/kb/classes", root / "kb/classes");
        config.layer_config.install_path = root.path;

        fwd->name = "limits";
        fwd->full_path = "/limits.xml";
        fwd->kb_path = root / "kb";
        fwd->AnalyzerExtension = {{"fesker", GORV_PLUGIN_DIR}};
        config.common_opts.fwd_attributes->fwds[fwd->full_path] = fwd;
        group->mappedFwd = {node};
        node->fwd = fwd;
        config.common_opts.subcluster_mapping[DEFAULT_CLUSTER] = group;
        config.common_opts.m_provider_configs["fesker"] = std::make_shared<provider_config>();
        config.a_opts.data_age_threshold = 7 * 86400;
    }

    void add_node(const std::string& name, const std::string& subcluster = DEFAULT_CLUSTER,
                  const std::string& role = ROLE_COMPUTE) {
        Node node;
        node.name = name;
        node.subcluster = subcluster;
        node.roles = {role};
        node::complete(node);
        group->insert_node_instance(node);
    }

    void store(time_t run, const std::string& host, const std::string& provider,
               const std::string& output, int exit_status = 0,
               const std::string& option_set = "default") {
        datastore::DataStoreParseUtility::set_unique_timestamp(run);
        datastore::Row row;
        row.provider = provider;
        row.hostname = host;
        row.OptionID = option_set;
        row.exit_status = exit_status;
        row.timestamp = run;
        row.stdout = output;
        database.store(row);
    }

    // What the first node has begun, in the collection that was begun last.
    void store_run(const std::string& provider, const std::vector<std::string>& nodes,
                   const std::string& output, int exit_status = 0, const std::string& errors = "",
                   const std::string& option_set = "None") {
        datastore::Row row;
        row.provider = provider;
        row.hostname = nodes.front();
        row.node_names = nodes;
        row.num_nodes = std::int32_t(nodes.size());
        row.OptionID = option_set;
        row.exit_status = exit_status;
        row.stdout = output;
        row.stderr = errors;
        database.store(row);
    }

    void add_rule(const std::string& name, const std::string& text) {
        const std::string file = root / ("kb/" + name + ".clp");
        std::ofstream(file) << text;
        fwd->kb_mods.push_back(file);
        fwd->rule_list.insert({name, file, ""});
    }

    void add_memlock_rule() {
        add_rule("memlock", R"(
(defrule memlock
  (object (is-a FESKER_CONFIG) (node_id $?node) (memlock ?limit&:(< ?limit 100))
          (row-id $?row) (row-db $?db))
  =>
  (make-instance of SIGN (id "memlock:1") (severity 250) (node_id ?node) (row-id ?row)
                         (row-db ?db) (message-args ?limit "a b" 1.5)))
)");
    }

    static std::vector<std::string> nodes(const std::vector<std::shared_ptr<AnalysisOutput>>& all) {
        std::vector<std::string> texts;
        for (const auto& finding : all)
            texts.push_back(finding->id + " " + finding->nodes.at(0));
        return texts;
    }

    Datastore database;
    TemporaryDirectory root;
    Config config;
    const std::shared_ptr<Fwd> fwd = std::make_shared<Fwd>();
    const std::shared_ptr<FwdNode> node = std::make_shared<FwdNode>();
    const std::shared_ptr<ClusterDefinition> group = std::make_shared<ClusterDefinition>();
    const PostprocessorOptions& found = config.post_opts;
};

static constexpr time_t day = 86400;
static const std::string low = "max locked memory (kbytes, -l) 64\n";
static const std::string high = "max locked memory (kbytes, -l) 65536\n";

TEST_F(AnalysisTest, RulesJudgeTheLatestOutputOfTheNodes) {
    add_node("node1", "gpu");
    add_node("node2.site");
    add_node("node3");
    add_node("silent");
    store(1000, "node3", "fesker", low); // better since
    store(1000, "node1", "uname", "machine: x86_64\n");
    for (const char* host : {"node1", "node2", "stranger"})
        store(2000, host, "fesker", low);
    store(2000, "node3", "fesker", high, 3);
    add_memlock_rule();
    std::ofstream(root / "kb/rules/diagnosis.clp") << R"(
(defrule small-limits
  (object (is-a SIGN) (id "memlock:1") (node_id $? node1 $?))
  =>
  (make-instance of DIAGNOSIS (id "small-limits") (severity 80) (node_id node1)))
)";
    config.post_opts.mapped_diagnoses["small-limits"] = {"memlock"};

    for (int run = 0; run < 2; ++run) { // nothing stays of the run before
        ASSERT_EQ(analysis::run_analysis(config), 0);
        EXPECT_THAT(nodes(found.diagnoses), ElementsAre("small-limits node1"));
        EXPECT_THAT(nodes(found.diagnosed_signs), ElementsAre("memlock:1 node1"));
        EXPECT_THAT(nodes(found.undiagnosed_signs), ElementsAre("memlock:1 node2.site"));
        EXPECT_THAT(nodes(found.analysis_outputs),
                    UnorderedElementsAre("small-limits node1", "memlock:1 node1",
                                         "memlock:1 node2.site", "provider-error-code node3",
                                         "provider-error-code silent"));
    }
    const AnalysisOutput& sign = *found.diagnosed_signs.front();
    EXPECT_EQ(sign.severity, 100);
    EXPECT_EQ(sign.confidence, 100);
    EXPECT_EQ(sign.subcluster, "gpu");
    EXPECT_THAT(sign.row_ids, ElementsAre(3));
    EXPECT_THAT(sign.row_dbs, ElementsAre("db"));
    ASSERT_EQ(sign.message_args.size(), 3u);
    EXPECT_EQ(sign.message_args[0].type(), typeid(std::int64_t));
    EXPECT_EQ(found.analysis_outputs.back()->message_args.at(1).as_ustring(), "no result");
    EXPECT_EQ(found.undiagnosed_signs.front()->subcluster, DEFAULT_CLUSTER);
    EXPECT_FALSE(fwd->skipped);
}

TEST_F(AnalysisTest, ResultsCountForTheirNodeUnderEachOfItsNames) {
    char this_machine[256] = {};
    gethostname(this_machine, sizeof this_machine - 1);
    add_node("localhost");
    add_node("renamed.site");
    store(1000, "renamed", "fesker", low);
    store(2000, "renamed.site", "fesker", high);
    store(2000, this_machine, "fesker", low);
    add_memlock_rule();
    ASSERT_EQ(analysis::run_analysis(config), 0);
    EXPECT_THAT(nodes(found.analysis_outputs), ElementsAre("memlock:1 localhost"));
}

TEST_F(AnalysisTest, AMissingResultIsNoCleanBill) {
    const auto add_provider = [&](const std::string& name, const std::string& role) {
        const auto provider = std::make_shared<provider_config>();
        provider->baseinfo.provider_name = name;
        provider->roles_to_run_on = {role};
        fwd->pgroups.emplace_back().push_back(provider);
        config.common_opts.m_provider_configs[name] = provider;
        return provider;
    };
    add_provider("fesker", ROLE_COMPUTE);
    add_provider("for heads", ROLE_HEAD);
    add_provider("for more nodes", ROLE_COMPUTE)->min_nodes = 4;
    add_provider("for other machines", ROLE_COMPUTE)->target_arch = ARCH_X86_64;
    for (const char* name : {"complete", "lacking", "silent"})
        add_node(name);
    store(1000, "complete", "fesker", high);
    store(1000, "lacking", "uname", "machine: aarch64\n");
    config.common_opts.m_provider_configs["uname"] = std::make_shared<provider_config>();

    const auto missing = [&] {
        EXPECT_EQ(analysis::run_analysis(config), 0);
        std::vector<std::string> missing;
        for (const auto& finding : found.analysis_outputs)
            missing.push_back(finding->message_args.at(0).as_ustring() + ": " +
                              str::vect_to_str(finding->nodes, " "));
        return missing;
    };
    EXPECT_THAT(missing(),
                ElementsAre("all providers: silent", "for more nodes: complete",
                            "for more nodes: lacking", "fesker: lacking", "the rules: complete",
                            "the rules: lacking", "the rules: silent"));
    config.a_opts.suppressions = {{0, "", "silent", -1}}; // which says nothing of the others
    missing();
    for (const auto& finding : found.analysis_outputs)
        EXPECT_EQ(finding->suppressed, finding->nodes.at(0) == "silent");
    config.a_opts.suppressions.clear();
    add_memlock_rule(); // there was none

    fwd->pgroups.clear();
    add_provider("for heads", ROLE_HEAD);
    EXPECT_THAT(missing(), ElementsAre("all providers: complete", "all providers: lacking",
                                       "all providers: silent"));
    EXPECT_TRUE(fwd->skipped);

    // A node that a run across the others was without isn't passed for it.
    fwd->pgroups.clear();
    fwd->name = "pairs";
    add_provider("fesker", ROLE_COMPUTE);
    const auto pairs = add_provider("bandwidth", ROLE_COMPUTE);
    pairs->min_nodes = pairs->max_nodes = 2;
    pairs->number_permutations = 0; // each node gets its turn
    store(2000, "silent", "fesker", high);
    store(2000, "lacking", "fesker", high);
    store_run("bandwidth", {"complete", "silent"}, "100");
    EXPECT_THAT(missing(), ElementsAre("bandwidth: lacking"));

    // Nor is one that is judged alone after the run has failed.
    store_run("bandwidth", {"complete", "silent"}, "100", 1);
    EXPECT_THAT(missing(),
                ElementsAre("bandwidth: complete", "bandwidth: silent", "bandwidth: lacking"));
    group->nodeList.erase(std::next(group->nodeList.begin()), group->nodeList.end());
    EXPECT_THAT(missing(), ElementsAre("bandwidth: complete"));
}

TEST_F(AnalysisTest, ARunAcrossNodesHasPrintedOnEachOfThem) {
    for (const char* node : {"along", "starter", "third"})
        add_node(node);
    config.common_opts.m_provider_configs["barrier"] = std::make_shared<provider_config>();
    store(1000, "along", "fesker", high);
    store_run("barrier", {"starter", "along", "third"}, "1.0");
    add_rule("printed", R"(
(defrule printed
  (object (is-a HOST) (node_id ?node) (providers $? barrier $?))
  =>
  (make-instance of SIGN (id "printed") (node_id ?node)))
)");
    ASSERT_EQ(analysis::run_analysis(config), 0);
    EXPECT_THAT(nodes(found.undiagnosed_signs),
                UnorderedElementsAre("printed along", "printed starter", "printed third"));
}

// The tool that has found nothing on n1 may be missing on n2, or have failed there.
TEST_F(AnalysisTest, ADeclaredSuccessIsAnAnswerAlsoWhenItIsSilent) {
    for (const char* name : {"n1", "n2", "n3"})
        add_node(name);
    const auto provider = std::make_shared<provider_config>();
    provider->success_codes = {0, 1};
    config.common_opts.m_provider_configs = {{"modinfo", provider}};
    add_rule("any", "(defrule any (object (is-a NODE)) =>)\n");
    const struct {
        int status;
        std::string errors;
        std::vector<std::string> unknown;
    } cases[] = {{1, "", {}},
                 {1, "modinfo: ERROR: Module vexrdma not found.\n", {}},
                 {0, "modinfo: GORV_LOCATION_NOT_FOUND\n", {"provider-error-code n2"}},
                 {2, "", {"provider-error-code n2"}}};
    for (const auto& [status, errors, unknown] : cases) {
        store(1000, "n1", "modinfo", "", 1);
        store(1000, "n3", "modinfo", "version: 1.7\n");
        store_run("modinfo", {"n2"}, "", status, errors);
        ASSERT_EQ(analysis::run_analysis(config), 0);
        EXPECT_EQ(nodes(found.analysis_outputs), unknown) << status << errors;
    }
}

TEST_F(AnalysisTest, OneSubclusterSaysNothingOfAnother) {
    for (const std::string name : {"x1", "x2", "y1", "y2"})
        add_node(name, name.substr(0, 1));
    const auto provider = std::make_shared<provider_config>();
    provider->max_nodes = 9;
    config.common_opts.m_provider_configs = {{"thessel", provider}};
    fwd->AnalyzerExtension = {{"thessel", GORV_PLUGIN_DIR}};
    fwd->kb_mods = {GORV_SOURCE_DIR "/share/kb/rules/benchmark-without-result.clp"};
    datastore::DataStoreParseUtility::set_unique_timestamp(1000);
    store_run("thessel", {"x1", "x2"}, "", 1);
    store_run("thessel", {"y1", "y2"}, "HPCG result is VALID with 7.5\n");
    for (const std::size_t size : {4, 3}) { // then y2 has left the node file
        ASSERT_EQ(group->nodeList.size(), size);
        ASSERT_EQ(analysis::run_analysis(config), 0);
        EXPECT_THAT(nodes(found.undiagnosed_signs), ElementsAre("benchmark-without-result x1"));
        group->nodeList.erase(std::prev(group->nodeList.end()));
    }
}

// Of the definition's providers only this one tells of MPI.
TEST_F(AnalysisTest, ARunWithoutItsProgramReachesThePlugIn) {
    for (const char* name : {"n1", "n2"})
        add_node(name);
    const auto provider = std::make_shared<provider_config>();
    provider->max_nodes = 9;
    config.common_opts.m_provider_configs = {{"pennick", provider}};
    fwd->AnalyzerExtension = {{"pennick", GORV_PLUGIN_DIR}};
    fwd->kb_mods = {GORV_SOURCE_DIR "/share/kb/rules/mpi-across-nodes.clp"};
    store_run("pennick", {"n1", "n2"}, "", 0, "mpirun: GORV_LOCATION_NOT_FOUND\n");
    ASSERT_EQ(analysis::run_analysis(config), 0);
    EXPECT_THAT(nodes(found.analysis_outputs),
                ElementsAre("mpi-across-nodes n1", "mpi-across-nodes n2"));
}

TEST_F(AnalysisTest, NodesThatWereComparedWithNobodyAreNamed) {
    const auto told = [&] {
        config.post_opts.nodes.clear();
        for (const auto& member : group->nodeList)
            config.post_opts.nodes.push_back(*member);
        testing::internal::CaptureStderr();
        EXPECT_EQ(analysis::run_analysis(config), 0);
        return testing::internal::GetCapturedStderr();
    };
    add_node("n1");
    add_node("n2");
    add_memlock_rule();
    store(1000, "n1", "fesker", high);
    EXPECT_THAT(told(), HasSubstr("can be seen on n1: no other node of the same roles"));
    store(1000, "n2", "fesker", high);
    EXPECT_EQ(told(), "");
    add_node("n3", DEFAULT_CLUSTER, ROLE_STORAGE);
    add_node("n4", "misspelt");
    store(1000, "n3", "fesker", high);
    store(1000, "n4", "fesker", high);
    EXPECT_THAT(told(), HasSubstr("can be seen on n[3-4]: no other node"));
}

TEST_F(AnalysisTest, OldResultsDontCount) {
    add_node("node1");
    add_node("node2");
    store(100 * day, "node1", "fesker", low);
    store(110 * day, "node2", "fesker", low);
    add_memlock_rule();
    for (const auto& [age, count] : {std::pair(9, 1u), {10, 2u}}) {
        config.a_opts.data_age_threshold = std::uint32_t(age * day);
        EXPECT_EQ(analysis::run_analysis(config), 0);
        EXPECT_EQ(found.undiagnosed_signs.size(), count);
    }
}

TEST_F(AnalysisTest, ResultsOfOtherDefinitionsDontCount) {
    add_node("node1");
    store(1000, "node1", "fesker", low);
    add_memlock_rule();
    config.common_opts.m_provider_configs = {{"uname", std::make_shared<provider_config>()}};
    ASSERT_EQ(analysis::run_analysis(config), 0);
    EXPECT_THAT(found.undiagnosed_signs, IsEmpty());
}

TEST_F(AnalysisTest, AnOptionSetThatIsGoneCountsUntilAnotherTakesItsPlace) {
    for (const std::string node : {"renewed", "not-yet", "newer"})
        add_node(node);
    store(2000, "newer", "fesker", high, 0, "today");
    for (const std::string node : {"renewed", "not-yet", "newer"})
        store(3000, node, "fesker", low, 0, "gone");
    store(4000, "renewed", "fesker", high, 0, "today");
    add_memlock_rule();
    config.collect_config.provider_config_params["FESKER"] = {{{.id = "today"}, {}}};
    ASSERT_EQ(analysis::run_analysis(config), 0);
    EXPECT_THAT(nodes(found.analysis_outputs),
                UnorderedElementsAre("memlock:1 not-yet", "memlock:1 newer"));
}

// Nodes a1, a2, a3, b1, b2 and b3 stand in a ring. A run across both groups has failed.
TEST_F(AnalysisTest, NodeGroupsAreToldOfTheirProvidersAndOfRunsAcrossThem) {
    const std::vector<std::string> names{"a1", "a2", "a3", "b1", "b2", "b3"};
    for (const std::string& name : names)
        add_node(name);
    config.common_opts.base_cluster_definition = group;
    config.common_opts.subcluster_mapping.clear();
    const auto add_provider = [&](Fwd& definition, const std::string& name) {
        const auto provider = std::make_shared<provider_config>();
        provider->baseinfo.provider_name = name;
        provider->nb_fwd_list = {std::make_shared<FwdNode>()}; // some definition has it
        provider->max_nodes = 2;
        provider->roles_to_run_on = {ROLE_COMPUTE};
        definition.pgroups.emplace_back().push_back(provider);
        config.common_opts.m_provider_configs[name] = provider;
    };
    const auto only_b = std::make_shared<FwdNode>();
    only_b->fwd = std::make_shared<Fwd>();
    only_b->fwd->full_path = "/only-b.xml";
    only_b->fwd->kb_path = root / "kb";
    add_provider(*only_b->fwd, "harlen");
    for (const char* provider : {"quillon_bw", "quillon_bibw", "thessel"})
        add_provider(*fwd, provider);
    for (const std::string name : {"a", "b"}) {
        const auto part = std::make_shared<ClusterDefinition>();
        part->subcluster = name;
        part->mappedFwd = {node};
        for (const auto& member : group->nodeList)
            if (member->name.starts_with(name))
                part->insert_node_instance(*member);
        config.common_opts.subcluster_mapping[name] = part;
    }
    config.common_opts.subcluster_mapping["b"]->mappedFwd.insert(only_b);

    datastore::DataStoreParseUtility::set_unique_timestamp(3000);
    for (std::size_t i = 0; i < names.size(); ++i) {
        store_run("harlen", {names[i]}, "", 3);
        const std::size_t first = 2 * i % 6 + i / 3; // of the pair: three run at the same time
        const auto store_figure = [&](const std::string& provider, bool is_slow) {
            store_run(provider, {names[first], names[(first + 1) % 6]},
                      "# Size  Bandwidth (MB/s)\n1 " + std::string(is_slow ? "9" : "100") + "\n");
        };
        store_figure("quillon_bw", first == 2);
        store_figure("quillon_bibw", first == 2 || first == 3); // b1 is slow with both neighbours
    }
    store_run("thessel", names, "", 4);

    fwd->AnalyzerExtension = {{"quillon", GORV_PLUGIN_DIR}};
    const std::string rule = GORV_SOURCE_DIR "/share/kb/rules/slower-than-other-pairs.clp";
    fwd->kb_mods = {rule};
    fwd->rule_list = {{"slower-than-other-pairs", rule, ""}};
    EXPECT_EQ(analysis::run_analysis(config), 0);
    std::vector<std::string> findings;
    for (const auto& finding : found.analysis_outputs)
        findings.push_back(finding->subcluster + ": " +
                           (finding->id == ENGINE_GENERATED_SIGN
                                ? finding->message_args.at(0).as_ustring()
                                : finding->id) +
                           " " + str::vect_to_str(finding->nodes, " "));
    EXPECT_THAT(findings, UnorderedElementsAre("a: quillon_bw a3", "b: quillon_bw b1",
                                               "b: node-slow-in-pairs b1", "a: thessel a1",
                                               "a: thessel a2", "a: thessel a3", "b: thessel b1",
                                               "b: thessel b2", "b: thessel b3", "b: harlen b1",
                                               "b: harlen b2", "b: harlen b3"));
}

// The second round of pairs was slow with both option sets, which each pair runs in turn. None had
// an alike pair beside it. The next subcluster ran when that was over.
TEST_F(AnalysisTest, ABusyTimeIsToldFromSlowPairs) {
    for (const char* name : {"n1", "n2", "n3", "n4"})
        add_node(name);
    for (const char* name : {"o1", "o2", "o3", "o4"})
        add_node(name, "other");
    store(5000, "n1", "uname", "machine: aarch64\n");
    const std::vector<std::vector<std::string>> pairs[] = {
        {{"n1", "n2"}, {"n3", "n4"}}, {{"n4", "n1"}, {"n2", "n3"}}, {{"o1", "o2"}, {"o3", "o4"}}};
    datastore::DataStoreParseUtility::set_unique_timestamp(5000);
    for (const auto& round : pairs)
        for (const char* options : {"a", "b"})
            for (const auto& pair : round)
                store_run("quillon_bw", pair,
                          std::string("# Size  Bandwidth (MB/s)\n1 ") +
                              (&round == pairs + 1 ? "9\n" : "99\n"),
                          0, "", options);
    const std::string rule = GORV_SOURCE_DIR "/share/kb/rules/slower-than-other-pairs.clp";
    fwd->AnalyzerExtension = {{"quillon", GORV_PLUGIN_DIR}};
    fwd->kb_mods = {rule};
    fwd->rule_list = {{"slower-than-other-pairs", rule, ""}};
    const auto provider = std::make_shared<provider_config>();
    provider->max_nodes = 2;
    config.common_opts.m_provider_configs = {{"quillon_bw", provider}};
    ASSERT_EQ(analysis::run_analysis(config), 0);
    for (const auto& finding : found.analysis_outputs)
        EXPECT_EQ(finding->id, ENGINE_GENERATED_SIGN);
    EXPECT_FALSE(found.analysis_outputs.empty());
}

TEST_F(AnalysisTest, WhatNodesSeeOfOthersIsComparedWithinARun) {
    struct Run {
        std::string nodes;
        std::map<std::string, std::string> wrong = {}; // which peer a node sees elsewhere
        std::string subnet = "10.0.0.", other_subnet = "10.9.9."; // empty: sees nothing
        std::string stuck = {};                                   // a node that ran out of time
        bool is_at_once = false;                                  // with the run before
    };
    const std::string here = host_name();
    const Run well{"n1 n2 n3 n4 n5 n6"};
    const Run n3_is_wrong{"n1 n2 n3 n4", {{"n3", "n1"}}};
    const Run n3_is_blind{"n1 n2 n3 n4", {{"n3", "n1"}}, "10.0.0.", ""};
    const Run n3_is_stuck{"n1 n2 n3 n4", {}, "10.0.0.", "", "n3"};
    const Run three_are_wrong{"n1 n2 n3 n4 n5 n6 n7 n8",
                              {{"n6", "n1"}, {"n7", "n1"}, {"n8", "n1"}}};
    const struct {
        std::vector<Run> runs;
        std::vector<std::string> blamed;
    } cases[] = {
        {{{"n1 n2"}, {"n3 n4 n5 n6"}}, {}}, // nobody was asked for nodes of the other run
        {{{"n1 n2"}, {"n3 n4 n5", {}, "10.0.0.", "10.9.9.", {}, true}}, {}},
        {{well, n3_is_wrong}, {"n3"}},
        {{n3_is_wrong, well}, {}},
        {{well, three_are_wrong}, {"n6", "n7", "n8"}},
        // Once one of its nodes is tested again, a run tells nothing of the others.
        {{n3_is_wrong, {"n1 n2"}}, {}},
        {{n3_is_wrong, {"n5 n6"}}, {}},
        // At once, with a node in both.
        {{{"n1 n2 n3"}, {"n3 n4 n5", {}, "10.0.0.", "10.9.9.", {}, true}}, {}},
        {{{"n1 n2 n3"}, {"n3 n4", {}, "10.0.0.", "10.9.9.", {}, true}}, {}},
        {{{"n1 n2", {{"n2", "n1"}}, "10.0.0.", ""}}, {"n2"}}, // which n1 knows itself
        {{n3_is_blind}, {"n3"}},
        {{{"n1 n2 n3 n4", {{"n2", "n1"}, {"n3", "n1"}}, "10.0.0.", ""}}, {"n2", "n3"}},
        {{{"n1 n2 n3", {{"n3", "n1"}}, "10.0.0.", "127.0.1."}}, {"n3"}},
        // Nodes of different roles may see different networks.
        {{{"n1 n2 n3 n4 s1 s2", {{"s1", "n2"}, {"s2", "n2"}}}}, {}},
        {{{"s1 n1 n2 n3 n4", {{"n1", "n2"}}}}, {"n1"}},
        // "localhost" is called by its name there.
        {{{here + " n1 n2 n3", {{"n2", here}}, "10.0.0.", ""}}, {"n2"}},
        // What one node can't tell is unknown of that node alone.
        {{n3_is_stuck}, {"n3"}},
        {{n3_is_stuck, {"n1 n3"}}, {}},
    };
    for (const char* name : {"localhost", "n1", "n2", "n3", "n4", "n5", "n6", "n7", "n8"})
        add_node(name);
    for (const char* name : {"s1", "s2"})
        add_node(name, DEFAULT_CLUSTER, ROLE_STORAGE);
    const std::string rule = GORV_SOURCE_DIR "/share/kb/rules/peer-address-differs.clp";
    fwd->AnalyzerExtension = {{"lindle", GORV_PLUGIN_DIR}};
    fwd->kb_mods = {rule};
    fwd->rule_list = {{"peer-address-differs", rule, ""}};
    const auto provider = std::make_shared<provider_config>();
    provider->max_nodes = 9;
    provider->nodelist_method = ROTATE_RIGHT;
    provider->number_permutations = 0; // each node looks
    config.common_opts.m_provider_configs["lindle"] = provider;

    time_t time = 0;
    for (const auto& test : cases) {
        time += 20 * day; // what the case before has stored is too old then
        for (const Run& run : test.runs) {
            datastore::DataStoreParseUtility::set_unique_timestamp(time += !run.is_at_once);
            const std::vector<std::string> nodes = str::split(run.nodes, ' ');
            for (const std::string& node : nodes) {
                datastore::Row row;
                row.provider = "lindle";
                row.hostname = node;
                row.node_names = nodes;
                row.num_nodes = std::int32_t(nodes.size());
                row.OptionID = "None";
                row.exit_status = node == run.stuck ? 124 : 0;
                const auto wrong = run.wrong.find(node);
                for (const std::string& peer : nodes) {
                    const bool is_wrong = wrong != run.wrong.end() && wrong->second == peer;
                    const std::string& subnet = is_wrong ? run.other_subnet : run.subnet;
                    if (!subnet.empty())
                        row.stdout += peer + ": " + subnet + peer.back() + "\n";
                }
                database.store(row);
            }
        }
        ASSERT_EQ(analysis::run_analysis(config), 0);
        std::vector<std::string> blamed;
        for (const auto& finding : found.analysis_outputs)
            if (!finding->row_ids.empty()) // else a node has no result
                blamed.insert(blamed.end(), finding->nodes.begin(), finding->nodes.end());
        EXPECT_THAT(blamed, testing::UnorderedElementsAreArray(test.blamed))
            << "case " << &test - &cases[0];
    }
}

// Of a pair the node that starts it needs the program.
TEST_F(AnalysisTest, AMissingProgramCountsUntilItsNodeHasANewerRun) {
    for (const char* name : {"n1", "n2", "n3", "n4"})
        add_node(name);
    const std::string rule = GORV_SOURCE_DIR "/share/kb/rules/mpi-benchmark-missing.clp";
    fwd->AnalyzerExtension = {{"quillon", GORV_PLUGIN_DIR}};
    fwd->kb_mods = {rule};
    const auto provider = std::make_shared<provider_config>();
    provider->max_nodes = 2;
    config.common_opts.m_provider_configs = {{"quillon_bw", provider},
                                             {"sapro_pingpong", provider}};
    time_t run = 1000;
    std::string benchmark, error;
    int status = 0; // of the benchmark without its program
    const auto run_pairs = [&](const std::vector<std::array<std::string, 2>>& pairs,
                               const std::string& without_program) {
        datastore::DataStoreParseUtility::set_unique_timestamp(run += 1000);
        for (const auto& [starter, other] : pairs) {
            datastore::Row row;
            row.provider = benchmark;
            row.hostname = starter;
            row.node_names = {starter, other};
            row.num_nodes = 2;
            row.OptionID = "None";
            row.exit_status = starter == without_program ? status : 0;
            (starter == without_program ? row.stderr : row.stdout) =
                starter == without_program ? error : "# Size  Bandwidth (MB/s)\n1 100\n";
            database.store(row);
        }
        std::vector<std::string> named;
        EXPECT_EQ(analysis::run_analysis(config), 0);
        for (const auto& finding : found.analysis_outputs)
            named.push_back(finding->id + " " + str::vect_to_str(finding->nodes, " "));
        return named;
    };
    const struct {
        std::string benchmark;
        int status;
        std::string error;
        std::vector<std::string> also; // told as missing data
    } cases[] = {{"quillon_bw", 0, "sh: osu_bw: command not found\n", {}},
                 {"quillon_bw", 0, "mpirun: GORV_LOCATION_NOT_FOUND\n", {}},
                 {"sapro_pingpong", 127, "sapro: command not found\n", {ENGINE_GENERATED_SIGN}}};
    for (const auto& test : cases) {
        benchmark = test.benchmark;
        status = test.status;
        error = test.error;
        for (const std::string node : {"n1", "n2"}) {
            std::vector<std::string> named{"mpi-benchmark-missing " + node};
            for (const std::string& id : test.also)
                named.push_back(id + " " + node);
            EXPECT_THAT(run_pairs({{"n1", "n2"}, {"n2", "n3"}, {"n3", "n4"}, {"n4", "n1"}}, node),
                        testing::UnorderedElementsAreArray(named));
        }
        EXPECT_THAT(run_pairs({{"n1", "n4"}, {"n4", "n1"}}, ""),
                    ElementsAre(ENGINE_GENERATED_SIGN + " n2", ENGINE_GENERATED_SIGN + " n3"));
    }
}

// Nodes stand in a ring, and each begins a run with the next one.
TEST_F(AnalysisTest, AFailedPairAccusesWhomNoOtherRunClears) {
    const std::string well = "", fails = "1", lacks = "osu_bw: GORV_LOCATION_NOT_FOUND\n";
    const struct {
        std::vector<std::string> runs;
        std::vector<std::string> failed, missing, unknown;
    } cases[] = {
        // MPI is broken on n1 and n3, so n2 ran with broken ones only.
        {{fails, fails, fails, well, well, fails}, {"n1", "n3"}, {}, {"n1", "n2", "n3"}},
        // Where n2 begins, it doesn't run.
        {{fails, lacks, well, well}, {"n2"}, {"n2"}, {"n2"}},
    };
    fwd->AnalyzerExtension = {{"quillon", GORV_PLUGIN_DIR}};
    for (const std::string rule : {"failed", "missing"})
        fwd->kb_mods.push_back(GORV_SOURCE_DIR "/share/kb/rules/mpi-benchmark-" + rule + ".clp");
    const auto provider = std::make_shared<provider_config>();
    provider->max_nodes = 2;
    config.common_opts.m_provider_configs = {{"quillon_bw", provider}};
    for (const auto& test : cases) {
        group->nodeList.clear();
        datastore::DataStoreParseUtility::set_unique_timestamp((&test - cases + 1) * 100 * day);
        for (std::size_t i = 0; i < test.runs.size(); ++i) {
            const std::string node = "n" + std::to_string(i + 1);
            add_node(node);
            const bool is_there = test.runs[i] != lacks;
            store_run("quillon_bw", {node, "n" + std::to_string((i + 1) % test.runs.size() + 1)},
                      is_there ? "# Size  Bandwidth (MB/s)\n1 100\n" : "", test.runs[i] == fails,
                      is_there ? "" : lacks);
        }
        ASSERT_EQ(analysis::run_analysis(config), 0);
        std::map<std::string, std::set<std::string>> found_on;
        for (const auto& finding : found.analysis_outputs)
            found_on[finding->id].insert(finding->nodes.begin(), finding->nodes.end());
        EXPECT_THAT(found_on["mpi-benchmark-failed"], testing::ElementsAreArray(test.failed));
        EXPECT_THAT(found_on["mpi-benchmark-missing"], testing::ElementsAreArray(test.missing));
        EXPECT_THAT(found_on[ENGINE_GENERATED_SIGN], testing::ElementsAreArray(test.unknown));
    }
}

// Each case has an option set of its own.
TEST_F(AnalysisTest, ARunCountsUntilOneOfItsNodesHasANewerOne) {
    using Names = std::vector<std::string>;
    const Names five{"n1", "n2", "n3", "n4", "n5"};
    const struct {
        std::string name;
        struct Run {
            int day;
            std::string starter;
            Names nodes;
            bool is_good;
        };
        std::vector<Run> runs;
        Names failed;
    } cases[] = {
        {"one", {{9, "n1", five, false}}, five},
        {"mended", {{8, "n1", five, false}, {9, "n1", five, true}}, {}},
        {"broken", {{8, "n1", five, true}, {9, "n2", five, false}}, five},
        {"by-another",
         {{8, "gone", {"gone", "n1", "n2"}, false}, {9, "n2", {"n2", "n1"}, true}},
         {}},
        {"with-one-that-left", {{9, "gone", {"gone", "n1", "n2"}, false}}, {}},
        {"without-n5", {{8, "n1", five, false}, {9, "n1", {"n1", "n2", "n3", "n4"}, true}}, {}},
        {"others-since", {{8, "n1", {"n1", "n2"}, false}, {9, "n3", {"n3", "n4"}, true}}, {}},
        {"too-old", {{1, "n1", five, false}, {9, "n1", {"n1", "n2", "n3", "n4"}, true}}, {}},
        {"pair", {{8, "n1", {"n1", "n2"}, false}, {9, "n2", {"n1", "n2"}, true}}, {}},
        {"pair-with-one-that-left",
         {{8, "gone", {"gone", "n1"}, false}, {9, "n1", {"n1", "n2"}, true}},
         {}},
        {"rounds", {{9, "n1", {"n1", "n2"}, false}, {9, "n1", {"n1", "n3"}, true}}, {"n1", "n2"}},
        {"grown", {{8, "n1", {"n1", "n2"}, false}, {9, "n1", five, true}}, {}},
        {"other-name",
         {{8, "n1.site", {"n1.site", "n2.site"}, false}, {9, "n1", {"n1", "n2"}, true}},
         {}},
    };
    for (const std::string& name : five)
        add_node(name);
    for (const int date : {1, 8, 9}) {
        // No run has an earlier mark than those of other tests.
        datastore::DataStoreParseUtility::set_unique_timestamp((1000 + date) * day);
        for (const auto& test : cases)
            for (const auto& run : test.runs)
                if (run.day == date) {
                    datastore::Row row;
                    row.provider = "thessel";
                    row.hostname = run.starter;
                    row.node_names = run.nodes;
                    row.OptionID = test.name;
                    row.exit_status = 0;
                    row.stdout = run.is_good ? "HPCG result is VALID with 7.5\n" : "";
                    database.store(row);
                }
    }
    fwd->AnalyzerExtension = {{"thessel", GORV_PLUGIN_DIR}};
    const auto provider = std::make_shared<provider_config>();
    provider->max_nodes = 2;
    config.common_opts.m_provider_configs = {{"thessel", provider}};
    config.a_opts.data_age_threshold = 7 * day;
    add_rule("failed", R"(
(defrule failed
  (object (is-a THESSEL) (node_id ?node) (nodes $?others) (perf ?perf&:(< ?perf 0))
          (option-id ?option))
  (test (= (length$ ?others) 0))
  =>
  (make-instance of SIGN (id ?option) (node_id ?node)))
)");
    std::map<std::string, Names> failed;
    const auto judge = [&] {
        ASSERT_EQ(analysis::run_analysis(config), 0);
        failed.clear();
        for (const auto& finding : found.undiagnosed_signs)
            failed[finding->id].push_back(finding->nodes.at(0));
    };
    judge();
    for (const auto& test : cases)
        EXPECT_THAT(failed[test.name], testing::UnorderedElementsAreArray(test.failed))
            << test.name;
}

// CLIPS doesn't say which rule it was, and others may not have judged the fact either.
TEST_F(AnalysisTest, ASlotThatDoesntExistIsNoPass) {
    add_node("node1");
    store(1000, "node1", "fesker", high);
    add_memlock_rule();
    add_rule("misspelt", R"(
(defrule misspelt
  ?fact <- (object (is-a FESKER_CONFIG))
  (test (slot-holds any < 100 (send ?fact get-memlokk)))
  =>)
)");
    testing::internal::CaptureStderr();
    EXPECT_EQ(analysis::run_analysis(config), 0);
    EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr("get-memlokk"));
    EXPECT_THAT(nodes(found.analysis_outputs), ElementsAre("provider-error-code node1"));
}

TEST_F(AnalysisTest, AFileOfRulesThatCannotBeLoadedIsNoPass) {
    add_node("node1");
    store(1000, "node1", "fesker", low);
    add_memlock_rule();
    add_rule("misspelt", "(defrule misspelt (object (is-a FESKER_CONFIG) (memlok ?x)) => )\n");
    add_rule("leaving", "(defrule leaving => (exit))\n");
    fwd->kb_mods.push_back(root / "missing.clp");
    testing::internal::CaptureStderr();
    EXPECT_EQ(analysis::run_analysis(config), 0);
    EXPECT_THAT(testing::internal::GetCapturedStderr(),
                testing::AllOf(HasSubstr("misspelt.clp"), HasSubstr("memlok"),
                               HasSubstr("leaving.clp"), HasSubstr("missing.clp")));
    EXPECT_THAT(nodes(found.analysis_outputs),
                ElementsAre("memlock:1 node1", "provider-error-code node1"));
    EXPECT_EQ(found.analysis_outputs[1]->message_args.at(0).as_ustring(), "the rules");
}

TEST_F(AnalysisTest, ARuleThatIsLostIsNoPass) {
    add_node("node1");
    store(1000, "node1", "fesker", low);
    const auto rule = [](const std::string& id) {
        return "(defrule same (object (is-a FESKER_CONFIG)) => (make-instance of SIGN (id \"" + id +
               "\") (node_id node1)))\n";
    };
    const std::string failure = "provider-error-code node1";
    const struct {
        std::string first, second, errors;
        std::vector<std::string> findings;
    } cases[] = {
        {rule("a"), rule("b"), "second.clp takes the place of another one", {"b node1", failure}},
        {rule("a"), rule("a"), "", {"a node1"}}, // a copy
        {rule("a"), "(undefrule same)\n" + rule("b"), "", {"b node1"}},
        {rule("a"), "(undefrule other)\n", "", {"a node1"}}, // which another group has
        {rule("a"), "(deffunction one () 1)\n", "", {"a node1"}},
        {rule("a"),
         "(deffunction largest ($?values) 1)\n",
         "function largest",
         {"a node1", failure}},
        {rule("a"), "; (defrule off =>)\n", "Nothing is defined in", {"a node1", failure}},
        {rule("a"),
         "(defrule single => (compare-lists (id \"c\") FESKER_CONFIG memlock memlock))\n",
         "to be of type multifield",
         {"a node1", failure}},
    };
    for (const auto& [first, second, errors, findings] : cases) {
        fwd->kb_mods.clear();
        add_rule("first", first);
        add_rule("second", second);
        fwd->rule_list.clear();
        testing::internal::CaptureStderr();
        EXPECT_EQ(analysis::run_analysis(config), 0);
        const std::string told = testing::internal::GetCapturedStderr();
        EXPECT_THAT(told, HasSubstr(errors));
        EXPECT_EQ(told.empty(), errors.empty()) << told;
        EXPECT_THAT(nodes(found.analysis_outputs), testing::UnorderedElementsAreArray(findings));
    }
}

TEST_F(AnalysisTest, ADefinitionMayRemoveARuleOfAnIncludedOne) {
    add_node("node1");
    store(1000, "node1", "fesker", low);
    add_memlock_rule();
    const auto included = std::make_shared<FwdNode>();
    included->fwd = std::make_shared<Fwd>(*fwd);
    included->fwd->full_path = "/shipped.xml";
    node->group_list.emplace_back().push_back(included);
    fwd->kb_mods.clear();
    ASSERT_EQ(analysis::run_analysis(config), 0);
    EXPECT_THAT(nodes(found.analysis_outputs), ElementsAre("memlock:1 node1"));
    add_rule("without", "(undefrule memlock)\n");
    fwd->rule_list.clear();
    ASSERT_EQ(analysis::run_analysis(config), 0);
    EXPECT_THAT(nodes(found.analysis_outputs), testing::IsEmpty());
}

// Each definition has a provider or a plug-in too few, but the last ones.
TEST_F(AnalysisTest, ARuleWithoutItsFactsIsNoPass) {
    add_node("node1");
    store(1000, "node1", "fesker", high);
    const std::string missing = "the rule wide"; // asks for TESKET
    const struct {
        std::vector<std::string> providers, plugins;
        std::vector<std::string> failed;
    } cases[] = {{{"fesker", "lspci_version"}, {"fesker"}, {missing}},
                 {{"fesker"}, {"fesker", "tesket"}, {missing}},
                 {{"fesker"}, {}, {missing}},
                 {{"fesker", "lspci_version"}, {"fesker", "tesket"}, {}}};
    // What texts and comments speak of is no fact.
    add_rule("wide", R"x((defrule wide "No \"FESKER_CONFIG\"." ; FESKER_CONFIG
                           (object (is-a TESKET) (version 1)) => ))x");
    add_rule("silent", R"x((defrule silent "Of a DISK or RAID." => ))x");
    for (const auto& test : cases) {
        fwd->pgroups.clear();
        fwd->AnalyzerExtension.clear();
        for (const std::string& name : test.providers) {
            const auto provider = std::make_shared<provider_config>();
            provider->baseinfo.provider_name = name;
            fwd->pgroups.emplace_back().push_back(provider);
        }
        for (const std::string& name : test.plugins)
            fwd->AnalyzerExtension.insert({name, GORV_PLUGIN_DIR});
        EXPECT_EQ(analysis::run_analysis(config), 0);
        std::vector<std::string> failed;
        for (const auto& finding : found.analysis_outputs)
            if (const std::string what = finding->message_args.at(0).as_ustring();
                what.starts_with("the rule "))
                failed.push_back(what);
        EXPECT_EQ(failed, test.failed) << &test - &cases[0];
    }
}

// A site's own one may have the name of a shipped one.
TEST_F(AnalysisTest, PlugInsOfOneNameInTwoFoldersAllRun) {
    add_node("node1");
    store(1000, "node1", "fesker", low);
    store(1000, "node1", "lspci_version", "4\n");
    config.common_opts.m_provider_configs["lspci_version"] = std::make_shared<provider_config>();
    std::filesystem::create_symlink(GORV_PLUGIN_DIR "/tesket.so", root / "fesker.so");
    fwd->AnalyzerExtension.insert({"fesker", root.path});
    add_memlock_rule();
    add_rule("wide", R"(
(defrule wide
  (object (is-a TESKET) (node_id $?node) (version 4))
  =>
  (make-instance of SIGN (id "wide") (node_id ?node)))
)");
    ASSERT_EQ(analysis::run_analysis(config), 0);
    EXPECT_THAT(nodes(found.analysis_outputs),
                UnorderedElementsAre("memlock:1 node1", "wide node1"));
}

// Whichever rules a definition names.
TEST_F(AnalysisTest, ABenchmarkWithoutAResultIsNoPass) {
    for (const char* name : {"fast", "fast2", "slow", "old", "without"})
        add_node(name);
    for (const char* name : {"fast", "fast2"})
        store(1000, name, "harlen", "memory=1 mflops=300.0\n");
    store(1000, "slow", "harlen", "memory=1 mflops=100.0\n");
    store(1000, "old", "harlen", "mflops=300\n");
    store(1000, "without", "harlen", "");
    fwd->AnalyzerExtension = {{"harlen", GORV_PLUGIN_DIR}};
    config.common_opts.m_provider_configs = {{"harlen", std::make_shared<provider_config>()}};
    const std::string rules = GORV_SOURCE_DIR "/share/kb/rules/";
    fwd->kb_mods = {rules + "slower-than-others.clp"};
    ASSERT_EQ(analysis::run_analysis(config), 0);
    EXPECT_THAT(nodes(found.analysis_outputs),
                UnorderedElementsAre("slower-than-others slow", "provider-error-code old",
                                     "provider-error-code without"));

    fwd->kb_mods.push_back(rules + "benchmark-without-result.clp"); // and it isn't told twice
    ASSERT_EQ(analysis::run_analysis(config), 0);
    EXPECT_THAT(nodes(found.analysis_outputs),
                UnorderedElementsAre("slower-than-others slow", "benchmark-without-result old",
                                     "benchmark-without-result without"));
}

TEST_F(AnalysisTest, ANodeOfUnknownArchitectureIsComparedWithTheOthers) {
    for (const std::string name : {"n1", "n2", "n3"}) {
        add_node(name);
        store(1000, name, "fesker", name == "n3" ? low : high);
        if (name != "n3")
            store(1000, name, "uname", "machine: x86_64\n");
    }
    fwd->kb_mods = {GORV_SOURCE_DIR "/share/kb/rules/memlock-differs.clp"};
    ASSERT_EQ(analysis::run_analysis(config), 0);
    EXPECT_THAT(nodes(found.analysis_outputs), ElementsAre("memlock-differs n3"));
}

TEST_F(AnalysisTest, ExpectedValuesAreJudgedOrTold) {
    add_node("node1");
    store(1000, "node1", "fesker", high);
    fwd->AnalyzerExtension = {{"roles", GORV_PLUGIN_DIR}};
    config.post_opts.CLIPS_type_map["node-count-storage"] = DataPt::Type::TYPE_LONG;
    const std::string known = "ROLES-storage", count = "expected-node-count-storage";
    const struct {
        std::string class_name, slot, condition, wanted, value, missing, unused;
    } cases[] = {
        {known, count, "default", "default", "4", "", ""},
        {known, count, "node_id", "node1", "4", "", ""},
        {"ROLES-storag", count, "default", "default", "4", "there is no class ROLES-storag", ""},
        {known, "expected-count", "default", "default", "4",
         "the class ROLES-storage takes no expected count", ""},
        {known, count, "node", "node1", "4", "the class ROLES-storage has no slot node", ""},
        {known, count, "node_id", "node2", "4", "", "node_id is node2"},
        {known, count, "default", "default", "four", "", "node-count-storage"},
        {known, count, "default", "default", "4 nodes",
         "the expected node-count-storage is no number: 4 nodes", ""},
        {"FESKER_CONFIG", "expected-memlock", "default", "default", "1",
         "the class FESKER_CONFIG takes no expected memlock", ""},
    };
    for (const auto& test : cases) {
        Solution solution;
        solution.slots[test.slot][test.condition] = {{test.wanted, test.value}};
        config.post_opts.expected_data = {{test.class_name, solution}};
        testing::internal::CaptureStderr();
        EXPECT_EQ(analysis::run_analysis(config), 0);
        const std::string errors = testing::internal::GetCapturedStderr();
        EXPECT_EQ(errors.empty(), test.unused.empty()) << errors;
        EXPECT_THAT(errors, HasSubstr(test.unused));
        ASSERT_EQ(found.analysis_outputs.size(), test.missing.empty() ? 0u : 1u) << test.missing;
        if (!test.missing.empty()) {
            EXPECT_EQ(found.analysis_outputs[0]->message_args.at(1).as_ustring(), test.missing);
        }
    }
}

TEST_F(AnalysisTest, AFailingRuleOrPlugInCostsOnlyItsOwnFindings) {
    add_node("node1");
    store(1000, "node1", "fesker", low);
    add_rule("failing", R"(
(defrule failing
  (declare (salience 10))
  (object (is-a FESKER_CONFIG) (memlock ?limit))
  =>
  (/ 1 (- ?limit ?limit)))
)");
    add_rule("halting", "(defrule halting (declare (salience 5)) => (halt))");
    add_rule("mistaken", R"(
(defrule mistaken
  (object (is-a FESKER_CONFIG) (error ?text&:(< ?text 1)))
  =>)
)");
    add_memlock_rule();
    std::ofstream(root / "broken.so") << "no library";
    fwd->AnalyzerExtension.insert({"broken", root.path});
    testing::internal::CaptureStderr();
    EXPECT_EQ(analysis::run_analysis(config), 0);
    EXPECT_THAT(testing::internal::GetCapturedStderr(),
                testing::AllOf(HasSubstr("broken.so"), HasSubstr("failing"),
                               HasSubstr("Not every fact could be judged by mistaken\n")));
    EXPECT_THAT(nodes(found.undiagnosed_signs), ElementsAre("memlock:1 node1"));
    ASSERT_EQ(found.analysis_outputs.size(), 3u); // and each is a check that couldn't run
    EXPECT_EQ(found.analysis_outputs[1]->message_args.at(0).as_ustring(), "the plug-in broken");
    EXPECT_EQ(found.analysis_outputs[2]->message_args.at(0).as_ustring(), "the rules");
}

TEST_F(AnalysisTest, ASeverityIsANumberOrItsNameElseItIsNoPass) {
    add_node("node1");
    store(1000, "node1", "fesker", high);
    const struct {
        std::string severity;
        int counts;
        bool known;
    } cases[] = {{"30", 30, true},          {"7.9", 7, true},    {"critical", 75, true},
                 {"\"warning\"", 25, true}, {"high", 25, false}, {"nil", 25, false}};
    for (const auto& [severity, counts, known] : cases) {
        SCOPED_TRACE(severity);
        add_rule("odd",
                 "(defrule odd => (make-instance of SIGN (id odd) (severity " + severity + ")))");
        testing::internal::CaptureStderr();
        ASSERT_EQ(analysis::run_analysis(config), 0);
        EXPECT_EQ(testing::internal::GetCapturedStderr().empty(), known);
        EXPECT_EQ(found.undiagnosed_signs.at(0)->severity, counts);
        EXPECT_EQ(found.analysis_outputs.size(), known ? 1u : 2u);
    }
}

TEST_F(AnalysisTest, SuppressedFindingsAreMarked) {
    add_node("node1");
    store(1000, "node1", "fesker", low);
    add_rule("all", R"(
(defrule all
  =>
  (make-instance of SIGN (id "hint") (severity 10) (confidence 50))
  (make-instance of SIGN (id "warning:2") (severity 30) (confidence 50)))
)");
    const std::string unknown = ENGINE_GENERATED_SIGN; // its description is missing
    const auto provider = std::make_shared<provider_config>();
    provider->baseinfo.provider_name = "harlen";
    provider->roles_to_run_on = {ROLE_COMPUTE};
    fwd->pgroups.emplace_back().push_back(provider);
    config.common_opts.m_provider_configs["fesker"] = provider;
    const struct {
        Suppression suppression; // confidence, id, node, severity
        std::vector<std::string> suppressed;
    } cases[] = {
        {{0, "warning", "", -1}, {"warning:2"}},
        {{0, "warning:2", "", -1}, {"warning:2"}},
        {{0, "warning:3", "", -1}, {}},
        {{0, "warn", "", -1}, {}},
        {{0, "", "node1", -1}, {unknown, "hint", "warning:2"}},
        {{0, "", "node2", -1}, {}},
        {{0, "", "Node1.site.org", -1}, {unknown, "hint", "warning:2"}},
        {{0, unknown, "", -1}, {unknown}},
        {{}, {}},
        {{0, "", "", 0}, {"hint"}},
        {{0, "", "", 70}, {"warning:2"}},
        {{0, "", "node1", 0}, {"hint"}},
        {{0, "warning", "", 80}, {}},
        {{50, "warning", "", -1}, {"warning:2"}},
        {{49, "warning", "", -1}, {}},
    };
    for (const auto& [suppression, expected] : cases) {
        config.a_opts.suppressions = {suppression};
        ASSERT_EQ(analysis::run_analysis(config), 0);
        std::vector<std::string> suppressed;
        for (const auto& finding : found.analysis_outputs)
            if (finding->suppressed)
                suppressed.push_back(finding->id);
        EXPECT_THAT(suppressed, testing::UnorderedElementsAreArray(expected))
            << &suppression - &cases[0].suppression;
    }
}
