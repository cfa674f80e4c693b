#include "findings.h"

#include "keeve/datastore.h"
#include "model/severity.h"
#include "trindle/log.h"
#include "trindle/paths.h"
#include "trindle/strings.h"
#include "wessel/clips.h"

#include <algorithm>
#include <map>
#include <optional>
#include <set>

namespace gorv::analysis {

namespace {

using KESTA_2_18::types::variant;

// Within 0 and 100.
int to_percentage(const DataPt& value) {
    return int(std::min(100.0, std::max(0.0, to_number(value))));
}

// A number, or a name as in the configuration. Of anything else it isn't known how bad the finding
// is.
std::optional<int> to_severity(const DataPt& value) {
    if (value.tag == DataPt::Type::TYPE_LONG || value.tag == DataPt::Type::TYPE_DOUBLE)
        return to_percentage(value);
    const auto level = util::SEVERITY_LEVELS.find(to_text(value));
    if (level == util::SEVERITY_LEVELS.end())
        return std::nullopt;
    return std::get<0>(level->second);
}

std::vector<variant> to_arguments(const DataPt& list) {
    std::vector<variant> arguments;
    for (const auto& member : list.members)
        if (member->tag == DataPt::Type::TYPE_LONG)
            arguments.emplace_back(member->integer);
        else if (member->tag == DataPt::Type::TYPE_DOUBLE)
            arguments.emplace_back(member->floating);
        else
            arguments.emplace_back(to_text(*member));
    return arguments;
}

bool concerns(const Suppression& suppression, const AnalysisOutput& finding,
              const std::string& node, const NsCluster::Cluster& cluster) {
    using postprocessor::find_band;
    const auto& [confidence, id, host, severity] = suppression;
    const bool names_degree = confidence != 0 || severity >= 0;
    if (finding.id == ENGINE_GENERATED_SIGN && id.empty() && names_degree)
        return false; // nobody knows how bad is what a check that couldn't run would have found
    const bool names_something = names_degree || !id.empty() || !host.empty();
    return names_something &&
           (id.empty() || id == finding.id || id == str::remove_sub_id(finding.id)) &&
           (host.empty() || cluster.name_of(host) == node) &&
           (severity < 0 || find_band(severity) == find_band(finding.severity)) &&
           (confidence == 0 || finding.confidence <= confidence);
}

} // namespace

void add_finding(Findings& findings, const AnalysisOutput& finding,
                 const std::set<std::string>& nodes, const Group& group) {
    std::map<std::string, std::vector<std::string>> subclusters;
    for (const std::string& name : nodes) {
        const auto node = group.cluster.find(name);
        subclusters[group.name == DEFAULT_CLUSTER ? get_node(node).subcluster : group.name]
            .push_back(name);
    }
    for (const auto& [subcluster, names] : subclusters) {
        auto& part = findings.emplace_back(std::make_shared<AnalysisOutput>(finding));
        part->subcluster = subcluster;
        part->nodes = names;
    }
}

std::map<std::string, std::string> database_files() {
    std::map<std::string, std::string> files;
    for (const auto& [config, extension] : datastore::DataStoreParseUtility::get_datastore_vector())
        if (config.type == datastore::DatabaseType::SQLITE) {
            std::string file; // as the user has written it: "$HOME/a.db"
            bool read_only = false;
            parse_sqlite_params(config.source_parameters, file, read_only);
            files[config.instance_name] = str::expand_path(file);
        }
    return files;
}

Findings read_findings(const Environment& environment, const std::string& class_name,
                       const Group& group, bool& all_read) {
    Findings findings;
    const auto files = database_files();
    for (auto& result : read_instances(environment.get(), class_name)) {
        AnalysisOutput finding;
        finding.id = to_text(result["id"]);
        if (const auto severity = to_severity(result["severity"])) {
            finding.severity = *severity;
        } else {
            log::ErrorLog(log::ERROR)
                << finding.id << " has an unknown severity: " << to_text(result["severity"]);
            finding.severity = postprocessor::default_fail_level;
            all_read = false;
        }
        finding.confidence = to_percentage(result["confidence"]);
        for (const auto& row_id : result["row-id"].members)
            finding.row_ids.push_back(int(row_id->integer));
        finding.row_dbs = to_texts(result["row-db"]);
        finding.message_args = to_arguments(result["message-args"]);
        finding.short_message_id = to_text(result["short-message-id"]);
        finding.short_message_args = to_arguments(result["short-message-args"]);
        finding.remedy_id = to_text(result["remedy-id"]);
        finding.remedy_args = to_arguments(result["remedy-args"]);
        if (!finding.row_ids.empty() && !finding.row_dbs.empty()) {
            const std::string& database = finding.row_dbs.front();
            const auto file = files.find(database);
            finding.remedy_args.emplace_back(file == files.end() ? database : file->second);
            finding.remedy_args.emplace_back(finding.row_ids.front());
        }

        const auto hosts = to_texts(result["node_id"]);
        const auto nodes = hosts.empty() ? group.node_names() : group.find_nodes(hosts);
        if (nodes.empty())
            log::ErrorLog(log::DEBUG) << finding.id << " is dropped: no node of the group has it";
        add_finding(findings, finding, nodes, group);
    }
    return findings;
}

void suppress(const Findings& findings, const std::vector<Suppression>& suppressions,
              const NsCluster::Cluster& cluster) {
    for (const auto& finding : findings)
        finding->suppressed = std::ranges::all_of(finding->nodes, [&](const std::string& node) {
            return std::ranges::any_of(suppressions, [&](const Suppression& suppression) {
                return concerns(suppression, *finding, node, cluster);
            });
        });
}

} // namespace gorv::analysis
