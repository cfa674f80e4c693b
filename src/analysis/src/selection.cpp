#include "selection.h"

#include "trindle/strings.h"

#include <algorithm>

namespace gorv::analysis {

namespace {

using datastore::Row;

// A provider without option sets runs with the one of this name.
bool has_option_set(const Config& config, const std::string& provider, const std::string& id) {
    const provider_config_params_types& all = config.collect_config.provider_config_params;
    const auto sets = all.find(str::upper(provider));
    if (sets == all.end() || sets->second.empty())
        return id == BaseProviderAttributes().id;
    return std::ranges::any_of(sets->second,
                               [&](const auto& options) { return options.attributes.id == id; });
}

} // namespace

Selection::Selection(const Config& config, const NsCluster::Cluster& list,
                     const datastore::Rows& rows)
    : config_(config), list_(list) {
    for (const Row& row : rows) {
        auto& sets = option_sets_[row.provider];
        if (!sets.contains(row.OptionID))
            sets.emplace(row.OptionID,
                         OptionSet{!has_option_set(config, row.provider, row.OptionID)});
        for (const std::string& subject : subjects_of(row)) {
            Moment& last = sets.at(row.OptionID).last_tests[subject];
            last = std::max(last, moment_of(row));
        }
    }
}

// An option set that is gone gives way to a newer result of any that isn't.
bool Selection::counts(const Row& row) const {
    const std::vector<std::string> subjects = subjects_of(row);
    const auto& sets = option_sets_.at(row.provider);
    const bool is_gone = sets.at(row.OptionID).is_gone;
    const auto has_newer = [&](const auto& entry) {
        const auto& [name, set] = entry;
        return (name == row.OptionID || (is_gone && !set.is_gone)) &&
               std::ranges::any_of(subjects, [&](const std::string& subject) {
                   const auto last = set.last_tests.find(subject);
                   return last != set.last_tests.end() && moment_of(row) < last->second;
               });
    };
    return !subjects.empty() && std::ranges::none_of(sets, has_newer);
}

bool Selection::runs_across_nodes(const Row& row) const {
    const auto provider = config_.common_opts.m_provider_configs.find(row.provider);
    return provider != config_.common_opts.m_provider_configs.end() &&
           provider->second->max_nodes > 1;
}

Selection::Moment Selection::moment_of(const Row& row) const {
    return {row.unique_timestamp, runs_across_nodes(row) ? 0 : row.row_id};
}

std::vector<std::string> Selection::subjects_of(const Row& row) const {
    std::vector<std::string> subjects;
    const auto add = [&](const std::string& host, const std::string Node::*subject) {
        if (const auto node = list_.find(host); is_valid(node))
            subjects.push_back(get_node(node).*subject);
    };
    if (!runs_across_nodes(row))
        add(row.hostname, &Node::name);
    else
        for (const std::string& host : row.node_names)
            add(host, &Node::subcluster);
    std::ranges::sort(subjects);
    subjects.erase(std::ranges::unique(subjects).begin(), subjects.end());
    return subjects;
}

} // namespace gorv::analysis
