// The versions of the visualization tools: providers "mesa", "vtk" and "paraview" to class
// PELLOW-TOOL-SET, with what each of them printed besides.
#include "common/plugin.h"

namespace gorv::analyzer {

namespace {

struct Tool {
    const char* provider; // and the tool's name
    std::string_view version_label;
    bool keeps_output; // else "none" stands for each line
};
constexpr Tool tools[] = {
    {"mesa", "Mesa version:", true},
    {"vtk", "VTK version:", true},
    {"paraview", "paraview version", false},
};

struct Result {
    const Tool* tool;
    const datastore::Row* row;
    std::string version = "none", output = "";
};

Result read(const Tool& tool, const datastore::Row& row) {
    Result result{&tool, &row};
    bool has_version = false;
    for (const std::string_view line : lines(trimmed(row.stdout)))
        if (const auto version = after(line, tool.version_label)) {
            result.version = trimmed(*version);
            has_version = true;
        } else {
            result.output += tool.keeps_output ? line : "none";
        }
    if (!tool.keeps_output && !has_version && !row.stderr.empty())
        result.version = "invalid";
    return result;
}

} // namespace

class PellowTools : public Plugin {
public:
    explicit PellowTools(void* context) : Plugin(context, "pellow_tools") {}

    bool parse() override {
        if (!cluster)
            return false;
        bool has_all = true;
        std::map<std::string, std::vector<Result>> results_by_host;
        for (const Tool& tool : tools) {
            has_all = has_all && !rows(tool.provider).empty();
            for (const Row& row : rows(tool.provider))
                if (find_node(row.hostname))
                    results_by_host[row.hostname].push_back(read(tool, row));
        }
        for (const auto& [host, results] : results_by_host)
            send("PELLOW-TOOL-SET",
                 {{"node_id", host},
                  {"timestamp", std::max(results.back().row->unique_timestamp, 0L)},
                  {"toolnames", list(results, [](auto& result) { return result.tool->provider; })},
                  {"versions", list(results, &Result::version)},
                  {"stdouts", list(results, [](auto& result) { return quoted(result.output); })},
                  {"row-id", list(results, [](auto& result) { return result.row->row_id; })},
                  {"row-db", list(results, [](auto& result) { return result.row->row_db; })}});
        return has_all;
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::PellowTools)
