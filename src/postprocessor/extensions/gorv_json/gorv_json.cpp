// The report for programs: one JSON document. doc/results.md describes its format.
#include "model/version.h"
#include "postprocessor/category_map.h"
#include "postprocessor/string_interface.h"
#include "postprocessor/subcluster_printing.h"
#include "postprocessor/utility_functions.h"
#include "trindle/output_log.h"
#include "trindle/strings.h"

#include <nlohmann/json.hpp>

using namespace gorv::postprocessor;

namespace gorv::postprocessor::extension::json {

class GorvJson : public PostprocessorExtension {
public:
    using PostprocessorExtension::PostprocessorExtension;

    int run() override {
        const CategoryMap category_map(data, true);
        nlohmann::json document;
        document["header"] = create_header(category_map);
        for (const auto& issue : category_map.GetAllIssues())
            document["payload"].push_back(create_payload(*issue));
        // Messages can quote what a node printed, in whatever encoding. Not through write():
        // programs get the control characters too.
        log::OutputLog() << document.dump(2, ' ', false, nlohmann::json::error_handler_t::replace)
                         << "\n";
        return 0;
    }

private:
    nlohmann::json create_header(const CategoryMap& category_map) const {
        return {{"product-name", version::product_name},
                {"copyright", version::copyright},
                {"version", version::number},
                {"build", version::build},
                {"command-line", data.cmdline},
                {"framework-definition-names", data.tests_run()},
                {"databases", str::vect_to_str(data.databases, ", ")},
                {"overall-results", category_map.GetOverallResult()},
                {"nodegroups",
                 {{"user-configured", GetNodeGroups(false)},
                  {"auto-configured", GetNodeGroups(true)}}}};
    }

    nlohmann::json GetNodeGroups(bool generated) const {
        nlohmann::json groups = nlohmann::json::array();
        for (const auto& [name, group] : *data.subclusters)
            if (group->generated == generated)
                groups.push_back(GetNodeGroup(*group));
        return groups;
    }

    static nlohmann::json GetNodeGroup(const ClusterDefinition& group) {
        nlohmann::json object = {
            {"group-name", group.subcluster},
            {"group-description", node_group_description(group, "")},
            {"nodes", StringInterface::GetNodeStringSet(group.get_node_names())}};
        if (const std::string tests = node_group_tests(group, ""); !tests.empty())
            object["framework-definition-names"] = tests;
        return object;
    }

    static nlohmann::json create_payload(const CollapsedAnalysisOutput& issue) {
        const AnalysisOutput& finding = issue.first();
        nlohmann::json object = {
            {"id", finding.id},
            {"category", finding.category},
            {"message", finding.message},
            {"short-msg", finding.short_message},
            {"nodes", StringInterface::GetNodeStringSet(issue.nodes)},
            {"remedy", finding.remedy},
            {"severity", StringInterface::get_severity_string(issue.get_severity())},
            {"rowid", str::int_vect_to_str(issue.get_row_id(), ", ")},
            {"rowdb", str::vect_to_str(finding.row_dbs, ", ")}};
        if (!issue.is_table) {
            object["subcluster"] = finding.subcluster;
            return object;
        }
        object["id"] = UtilityFunctions::get_usable_id(finding.id);
        const std::vector<std::string>& headers = issue.table.GetHeaders();
        for (const Row& row : issue.table.GetRows()) {
            const std::vector<std::string> cells = row.GetData();
            nlohmann::json& object_of_row = object["args"].emplace_back(nlohmann::json::object());
            for (std::size_t i = 0; i < headers.size(); ++i)
                object_of_row.emplace(headers[i], cells[i]); // the first of equal headers counts
        }
        return object;
    }
};

} // namespace gorv::postprocessor::extension::json

PostprocessorExtension* create(PostprocessorExtensionData& data) {
    return new extension::json::GorvJson(data);
}

extern "C" void destroy(PostprocessorExtension* extension) {
    delete extension;
}
