#include "result_facts.h"

#include "instance.h"
#include "pimmet/nodelist.h"
#include "wessel/clips.h"

#include <algorithm>
#include <iterator>

#include "clips_api.h"

namespace gorv::analysis {

namespace {

template <class Texts>
DpMulti list(const Texts& texts) {
    DpMulti values;
    for (const std::string& text : texts)
        values.append(text);
    return values;
}

// The results that a fact rests on.
std::vector<Result*> results_of(void* fact, Group& group, void* clips_env) {
    const DataPt ids = read_slot(clips_env, fact, "row-id");
    const auto databases = to_texts(read_slot(clips_env, fact, "row-db"));
    std::vector<Result*> results;
    for (std::size_t i = 0; i < std::min(ids.members.size(), databases.size()); ++i)
        if (Result* result = group.find_result(databases[i], ids.members[i]->integer))
            results.push_back(result);
    return results;
}

// Where an environment keeps a pointer to its group.
constexpr unsigned GROUP_DATA = USER_ENVIRONMENT_DATA + 2;

Group*& group_of(void* clips_env) {
    return *static_cast<Group**>(GetEnvironmentData(clips_env, GROUP_DATA));
}

// Of the first result that the argument rests on. The value of none is 0.
const Result& find_result(void* clips_env) {
    static const Result none;
    DATA_OBJECT fact{};
    EnvRtnUnknown(clips_env, 1, &fact);
    void* instance = fact.type == INSTANCE_ADDRESS ? fact.value
                     : fact.type == INSTANCE_NAME
                         ? EnvFindInstance(clips_env, nullptr, ValueToString(fact.value), TRUE)
                         : nullptr;
    Group* group = group_of(clips_env);
    const auto results =
        group && instance ? results_of(instance, *group, clips_env) : std::vector<Result*>();
    return results.empty() ? none : *results.front();
}

long long run_of(void* clips_env) {
    return find_result(clips_env).run;
}

long long collection_of(void* clips_env) {
    return find_result(clips_env).row.unique_timestamp;
}

} // namespace

void add_result_functions(void* clips_env) {
    AllocateEnvironmentData(clips_env, GROUP_DATA, sizeof(Group*), nullptr);
    EnvDefineFunction2(clips_env, "run-of", 'g', PTIEF run_of, "run_of", "11u");
    EnvDefineFunction2(clips_env, "collection-of", 'g', PTIEF collection_of, "collection_of",
                       "11u");
}

void make_result_facts(Group& group, const std::set<std::string>& asked_providers,
                       void* clips_env) {
    group_of(clips_env) = &group;
    std::map<std::string, std::set<std::string>> told, printed; // providers, by node
    for (const Result& result : group.results)
        if (result.failure.empty())
            for (const std::string& node : result.nodes) {
                told[node].insert(result.row.provider);
                if (result.has_output)
                    printed[node].insert(result.row.provider);
            }
    const auto unknown_on = [&](const std::string& node) {
        std::vector<std::string> unknown;
        std::ranges::set_difference(asked_providers, told[node], std::back_inserter(unknown));
        return unknown;
    };
    const auto add = [&](const std::string& class_name, const Nodes& nodes) {
        for (const auto& node : nodes)
            // The name becomes a part of CLIPS code, and may be that of a stored result.
            if (node::Nodelist::hostname_valid(node->name))
                make_fact(clips_env, class_name,
                          {{"node_id", node->name},
                           {"alias", list(node->aliases)},
                           {"subcluster", node->subcluster},
                           {"architecture", node->architecture},
                           {"role", list(node->roles)},
                           {"providers", list(printed[node->name])},
                           {"unknown", list(unknown_on(node->name))}},
                          node->name);
    };
    add("NODE", group.nodes);
    add("HOST", group.others);
    for (const Result& result : group.results)
        if (!result.is_explained && (!result.failure.empty() || result.missing_program))
            make_fact(clips_env, "FAILED_RUN",
                      {{"node_id", list(result.nodes)},
                       {"provider", result.row.provider},
                       {"option-id", result.row.OptionID},
                       {"exit-code", result.row.exit_status},
                       {"reason", result.failure},
                       {"lacks-program", bool_to_str(result.missing_program.has_value())},
                       {"row-id", result.row.row_id},
                       {"row-db", result.row.row_db}});
}

void forget_unreadable_results(Group& group, void* clips_env) {
    const auto tells_nothing = [](const Result* result) { return !result->failure.empty(); };
    for (void* fact : get_instances(clips_env, "ROW"))
        if (std::ranges::any_of(results_of(fact, group, clips_env), tells_nothing))
            EnvUnmakeInstance(clips_env, fact);
}

void add_untold_runs(Group& group, void* clips_env, const Findings& signs, FailedChecks& failed) {
    std::map<const Result*, std::set<std::string>> told; // nodes
    for (const auto& sign : signs)
        for (std::size_t i = 0; i < std::min(sign->row_ids.size(), sign->row_dbs.size()); ++i)
            told[group.find_result(sign->row_dbs[i], sign->row_ids[i])].insert(sign->nodes.begin(),
                                                                               sign->nodes.end());
    for (void* run : get_instances(clips_env, "UNTOLD_RUN"))
        if (const std::string reason = to_text(read_slot(clips_env, run, "reason"));
            !reason.empty())
            for (const Result* result : results_of(run, group, clips_env)) {
                Result rest = *result;
                std::erase_if(rest.nodes,
                              [&](const auto& node) { return told[result].contains(node); });
                if (result->failure.empty() && !rest.nodes.empty())
                    failed.add_result(rest, reason);
                told[result].insert(rest.nodes.begin(), rest.nodes.end());
            }
}

} // namespace gorv::analysis
