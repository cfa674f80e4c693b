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

std::vector<std::string> nodes_of(const Row& row) {
    return is_across_nodes(row) ? row.node_names : std::vector{row.hostname};
}

} // namespace

bool is_across_nodes(const Row& row) {
    return row.node_names.size() > 1;
}

void Company::join(const std::vector<std::string>& nodes) {
    for (const std::string& node : nodes)
        next_[first_of(node)] = first_of(nodes.front());
}

const std::string& Company::first_of(const std::string& node) {
    std::string& next = next_.try_emplace(node, node).first->second;
    return next == node ? next : next = first_of(next);
}

Selection::Selection(const Config& config, const NsCluster::Cluster& list,
                     const datastore::Rows& rows, const datastore::Rows& runs)
    : config_(config), list_(list) {
    for (const datastore::Rows* all : {&rows, &runs})
        for (const Row& row : *all)
            add(row);
    for (const Row& run : runs)
        if (is_across_nodes(run) && is_outdated(run, run.node_names))
            outdated_.insert(run_of(run));
}

bool Selection::counts(const Row& row) {
    const std::vector<std::string> nodes = nodes_of(row);
    const auto is_listed = [&](const auto& node) { return is_valid(list_.find(node)); };
    return std::ranges::all_of(nodes, is_listed) &&
           !(is_across_nodes(row) ? outdated_.contains(run_of(row)) : is_outdated(row, nodes));
}

Selection::Run Selection::run_of(const Row& row) {
    return {row.provider, row.OptionID, row.unique_timestamp,
            company_of(row).first_of(row.hostname)};
}

Selection::Moment Selection::moment_of(const Row& row) {
    return {row.unique_timestamp, is_across_nodes(row) ? 0 : row.row_id};
}

void Selection::add(const Row& row) {
    auto& sets = option_sets_[row.provider];
    auto set = sets.find(row.OptionID);
    if (set == sets.end())
        set = sets.emplace(row.OptionID,
                           OptionSet{!has_option_set(config_, row.provider, row.OptionID)})
                  .first;
    for (const std::string& node : nodes_of(row)) {
        Moment& last = set->second.last_tests[node];
        last = std::max(last, moment_of(row));
    }
    if (is_across_nodes(row))
        company_of(row).join(row.node_names);
}

// An option set that is gone gives way to any that isn't.
bool Selection::is_outdated(const Row& row, const std::vector<std::string>& nodes) const {
    const auto& sets = option_sets_.at(row.provider);
    const bool is_gone = sets.at(row.OptionID).is_gone;
    return std::ranges::any_of(sets, [&](const auto& entry) {
        const auto& [name, set] = entry;
        return (name == row.OptionID || (is_gone && !set.is_gone)) &&
               std::ranges::any_of(nodes, [&](const std::string& node) {
                   const auto last = set.last_tests.find(node);
                   return last != set.last_tests.end() && moment_of(row) < last->second;
               });
    });
}

Company& Selection::company_of(const Row& row) {
    return companies_[{row.provider, row.OptionID, row.unique_timestamp}];
}

} // namespace gorv::analysis
