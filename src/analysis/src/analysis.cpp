#include "wessel/analysis.h"

#include "expected_values.h"
#include "failed_checks.h"
#include "findings.h"
#include "group.h"
#include "knowledge_base.h"
#include "plugins.h"
#include "result_facts.h"
#include "trindle/hosts.h"
#include "trindle/log.h"
#include "trindle/strings.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <set>
#include <utility>

namespace gorv::analysis {

namespace {

// A sign is diagnosed when a diagnosis that rests on it names one of its nodes.
void split_signs(const Findings& signs, const Findings& diagnoses, PostprocessorOptions& options) {
    std::set<std::pair<std::string, std::string>> explained; // node and sign
    for (const auto& diagnosis : diagnoses)
        if (const auto causes = options.mapped_diagnoses.find(str::remove_sub_id(diagnosis->id));
            causes != options.mapped_diagnoses.end())
            for (const std::string& node : diagnosis->nodes)
                for (const std::string& sign : causes->second)
                    explained.emplace(node, str::remove_sub_id(sign));
    for (const auto& sign : signs) {
        const bool is_diagnosed = std::ranges::any_of(sign->nodes, [&](const std::string& node) {
            return explained.contains({node, str::remove_sub_id(sign->id)});
        });
        (is_diagnosed ? options.diagnosed_signs : options.undiagnosed_signs).push_back(sign);
    }
}

void append(Findings& all, const Findings& some) {
    all.insert(all.end(), some.begin(), some.end());
}

// Rules may print, and CLIPS complains about conditions that can't be evaluated, such as a
// comparison of a text with a number, or a slot that the class lacks. That rule doesn't see the
// fact then, nor may others, and the result is false.
bool log_output(const std::string& output) {
    static const std::string label = " in rule ";
    std::set<std::string> rules;
    for (std::size_t at = output.find(label); at != output.npos; at = output.find(label, at)) {
        at += label.size();
        rules.insert(output.substr(at, output.find('\n', at) - at));
    }
    const std::string complaint = Environment::find_complaint(output);
    if (!rules.empty())
        log::ErrorLog(log::ERROR) << "Not every fact could be judged by "
                                  << str::join_set_strings(rules);
    else if (!complaint.empty())
        log::ErrorLog(log::ERROR) << "Not every fact could be judged by the rules: " << complaint;
    if (!output.empty())
        log::ErrorLog(log::DEBUG) << "The rules say: " << output;
    return rules.empty() && complaint.empty();
}

void analyze(Group& group, Config& config, ExpectedValues& expected) {
    Environment environment;
    const std::string folder =
        config.layer_config.install_path + util::AnalyzeConstants::DEFAULT_KB_PATH();
    const bool all_loaded = load_knowledge_base(environment, folder, group.fwds);
    environment.reset();
    const PluginRuns plugins = run_plugins(group, environment.get(), config.post_opts);
    FailedChecks failed(group, config.common_opts);
    if (!all_loaded)
        failed.add_rules("one can't be loaded");
    if (!plugins.asked_providers.empty() &&
        std::ranges::all_of(group.fwds, [](const auto& fwd) { return fwd->kb_mods.empty(); }))
        failed.add_rules("there is none");
    for (const auto& [plugin, reason] : plugins.failures)
        failed.add_plugin(plugin, reason);
    if (!plugins.may_make_any)
        for (const auto& [rule, wanted] :
             find_rules_without_facts(environment, group.fwds, plugins.classes))
            failed.add_rule(rule, wanted);
    expected.look_at_facts(environment.get(), failed);
    make_result_facts(group, plugins.asked_providers, environment.get());
    bool all_judged = log_output(environment.take_output());
    all_judged &= environment.run();
    all_judged &= log_output(environment.take_output());
    const Findings diagnoses = read_findings(environment, "DIAGNOSIS", group, all_judged);
    const Findings signs = read_findings(environment, "SIGN", group, all_judged);
    if (!all_judged)
        failed.add_rules("one has failed");
    add_untold_runs(group, environment.get(), signs, failed);

    PostprocessorOptions& options = config.post_opts;
    append(options.diagnoses, diagnoses);
    split_signs(signs, diagnoses, options);
    for (const Findings& findings : {diagnoses, signs, failed.signs()}) {
        suppress(findings, config.a_opts.suppressions, group.cluster);
        append(options.analysis_outputs, findings);
    }
    for (const std::string& node : failed.known_nodes())
        options.nodes_without_results.erase(node);
}

// A group's nodes that were compared with another one: those that have told something and aren't
// the only ones of their kind.
std::set<std::string> find_compared(const Group& group, const std::set<std::string>& silent) {
    std::map<decltype(kind_of(Node())), std::set<std::string>> kinds;
    for (const auto& node : group.nodes)
        if (!silent.contains(node->name))
            kinds[kind_of(*node)].insert(node->name);
    std::set<std::string> compared;
    for (auto& [kind, nodes] : kinds)
        if (nodes.size() > 1)
            compared.merge(nodes);
    return compared;
}

void warn_of_lone_nodes(const PostprocessorOptions& options,
                        const std::set<std::string>& compared) {
    std::vector<std::string> alone;
    for (const Node& node : options.nodes)
        if (!options.nodes_without_results.contains(node.name) && !compared.contains(node.name))
            alone.push_back(node.name);
    if (!alone.empty())
        log::tell("Nothing that differs can be seen on " + TokenizedHost::get_merged_hosts(alone) +
                  ": no other node of the same roles, architecture, subcluster and node group has "
                  "told anything.");
}

// Copies, which learn their architecture.
Nodes all_nodes(const CommonOptions& options) {
    NodeList_type all;
    if (options.base_cluster_definition)
        all = options.base_cluster_definition->nodeList;
    for (const auto& [name, group] : options.subcluster_mapping)
        all.insert(group->nodeList.begin(), group->nodeList.end());
    Nodes nodes;
    for (const auto& node : all)
        nodes.push_back(std::make_shared<Node>(*node));
    return nodes;
}

bool includes_some(const Fwd& fwd) {
    return fwd.fwdNode && !fwd.fwdNode->group_list.empty();
}

// False where a definition has nothing but providers for roles that no node has.
bool can_judge(const Fwd& fwd, const Group& group) {
    const auto has_node = [&](const auto& provider) { return group.has_node_for(*provider); };
    return (fwd.pgroups.empty() && !includes_some(fwd)) ||
           std::ranges::any_of(fwd.pgroups, [&](const auto& providers) {
               return std::ranges::any_of(providers, has_node);
           });
}

// One that includes others has judged what they have, if only in another node group.
bool has_judged(const Fwd& fwd) {
    return !fwd.skipped ||
           (includes_some(fwd) &&
            std::ranges::any_of(fwd.fwdNode->group_list, [](const auto& definitions) {
                return std::ranges::any_of(
                    definitions, [](const auto& included) { return has_judged(*included->fwd); });
            }));
}

} // namespace

int run_analysis(Config& config) {
    PostprocessorOptions& options = config.post_opts;
    for (auto* findings : {&options.diagnoses, &options.diagnosed_signs, &options.undiagnosed_signs,
                           &options.analysis_outputs})
        findings->clear();
    options.nodes_without_results = {options.nodes.begin(), options.nodes.end()};
    for (const auto& [path, fwd] : config.common_opts.fwd_attributes->fwds)
        fwd->skipped = true;

    const Nodes nodes = all_nodes(config.common_opts);
    std::vector<Result> results;
    try {
        results = read_results(config, nodes);
    } catch (const log::AlreadyLogged&) {
        return 1;
    }
    ExpectedValues expected(options.expected_data);
    std::set<std::string> compared;
    const auto& definitions = config.common_opts.subcluster_mapping;
    for (auto definition = definitions.begin(); definition != definitions.end(); ++definition) {
        const bool is_last = std::next(definition) == definitions.end();
        Group group(*definition->second, nodes,
                    is_last ? std::move(results) : results, // they may fill half the memory
                    config);
        analyze(group, config, expected);
        compared.merge(find_compared(group, options.nodes_without_results));
        for (const auto& fwd : group.fwds)
            fwd->skipped &= !can_judge(*fwd, group);
    }
    for (const auto& [path, fwd] : config.common_opts.fwd_attributes->fwds)
        fwd->skipped = !has_judged(*fwd);
    expected.log_unused();
    warn_of_lone_nodes(options, compared);
    return 0;
}

} // namespace gorv::analysis
