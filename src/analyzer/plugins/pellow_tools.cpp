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
    std::string tool;
    std::string version = "none", output = "";
};

Result read(const Tool& tool, const datastore::Row& row) {
    Result result{tool.provider};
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
    explicit PellowTools(void* context) : Plugin(context, "pellow_tools", {"PELLOW-TOOL-SET"}) {}

    bool parse() override {
        if (!cluster)
            return false;
        bool has_all = true;
        std::map<std::string, Found> found_by_host;
        for (const Tool& tool : tools) {
            has_all = has_all && !rows(tool.provider).empty();
            for (const Row& row : rows(tool.provider))
                if (find_node(row.hostname)) {
                    Found& found = found_by_host[row.hostname];
                    found.results.push_back(read(tool, row));
                    found.sources.push_back(&row);
                }
        }
        for (const auto& [host, found] : found_by_host)
            send("PELLOW-TOOL-SET", found.sources,
                 {{"timestamp", found.sources.back()->unique_timestamp},
                  {"toolnames", list(found.results, &Result::tool)},
                  {"versions", list(found.results, &Result::version)},
                  {"stdouts", list(found.results, [](auto& r) { return quoted(r.output); })}});
        return has_all;
    }

private:
    struct Found {
        std::vector<Result> results;
        Sources sources; // of each result
    };
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::PellowTools)
