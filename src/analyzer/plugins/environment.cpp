// The environment variables of all nodes: provider "printenv" to class ENVIRONMENT, one
// fact for each variable of a node. The rules compare those that require uniformity.
//
// Lists of folders (PATH and others) need not be equal as a whole: only the folders that
// all nodes are expected to have are compared. Of a variable that is new at each login only its
// presence is. Where a node can't tell all that a login knows, what it lacks is unknown.
#include "common/plugin.h"
#include "model/constants.h"
#include "trindle/strings.h"

#include <algorithm>
#include <map>
#include <set>

namespace gorv::analyzer {

namespace {

using Variables = std::map<std::string, std::string>;

// Its value, and what the provider says of a file that the user can't read.
constexpr std::string_view changing = "new at each login", unreadable = "unreadable ";

bool is_folder_list(const std::string& variable) {
    static const std::string path_like_vars[] = {"PATH", "MANPATH", "LD_LIBRARY_PATH",
                                                 "ZEP_LD_LIBRARY_PATH", "LIBRARY_PATH"};
    return containers::in(path_like_vars, variable);
}

// Nodes that compute are compared, whatever they do besides.
bool is_compared(const Node& node) {
    return node.roles.empty() || is_compute_node(node);
}

// Those that do nothing else show what the others should have.
bool is_pure_compute(const Node& node) {
    return node.roles.empty() || (node.roles.size() == 1 && node.roles.front() == ROLE_COMPUTE);
}

// Coprocessors have an environment of their own.
enum Side { HOST, COPROCESSOR };
Side side_of(const Node& node) {
    return node.architecture == "q7cx" ? COPROCESSOR : HOST;
}

} // namespace

class Environment : public Plugin {
public:
    explicit Environment(void* context) : Plugin(context, "environment", {"ENVIRONMENT"}) {}

    bool parse() override {
        if (!cluster)
            return false;
        read_rows();
        if (results_.empty())
            return true;
        even_out_changing();
        if (std::ranges::any_of(*cluster, [](const auto& node) { return is_pure_compute(*node); }))
            cluster_with_pure_compute();
        else
            cluster_with_no_pure_compute();
        return true;
    }

private:
    using Line = std::pair<std::string, std::string>;

    struct Data {
        const Row* row = nullptr;
        std::vector<Line> lines; // a name that is printed twice stands here twice
        bool is_partial = false;

        Variables variables() const {
            Variables variables;
            for (const auto& [name, value] : lines)
                variables[name] = value;
            return variables;
        }
    };

    // Of several results of a node the newest counts.
    void read_rows() {
        for (const Row& row : rows("printenv"))
            if (const Node* node = node_of(row)) {
                results_[node->name] = {&row, read(row.stdout), is_partial(row.stdout)};
                if (results_[node->name].lines.empty()) // a login always sets some
                    add_unreadable(row);
            }
        // Where all that have answered lack the same, they can be compared.
        if (std::ranges::none_of(results_, [](const auto& result) {
                const Data& data = result.second;
                return data.row->exit_status == 0 && !data.lines.empty() && !data.is_partial;
            }))
            for (auto& [name, data] : results_)
                data.is_partial = false;
    }

    static bool is_partial(std::string_view output) {
        return std::ranges::any_of(
            lines(output), [](std::string_view line) { return line.starts_with(unreadable); });
    }

    // By chance a value may stay the same on some nodes.
    void even_out_changing() {
        std::set<std::string> names;
        for (const auto& [node, data] : results_)
            for (const auto& [name, value] : data.lines)
                if (value == changing)
                    names.insert(name);
        for (auto& [node, data] : results_)
            for (auto& [name, value] : data.lines)
                if (names.contains(name))
                    value = changing;
    }

    // Takes lines "NAME=value".
    static std::vector<Line> read(std::string_view output) {
        constexpr std::string_view digits = "0123456789";
        constexpr std::string_view name_characters =
            "0123456789_abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ";
        std::vector<Line> variables;
        for (const std::string_view line : lines(trimmed(output))) {
            const std::size_t equals = line.find_first_not_of(name_characters);
            if (equals == 0 || equals == line.npos || line[equals] != '=' ||
                digits.find(line[0]) != digits.npos)
                continue;
            const std::string_view value = line.substr(equals + 1);
            variables.emplace_back(line.substr(0, equals), value.substr(0, value.find('\r')));
        }
        return variables;
    }

    const Data& result_of(const Node& node) const {
        static const Data none;
        const auto found = results_.find(node.name);
        return found == results_.end() ? none : found->second;
    }

    // What the pure compute nodes of a side have is expected of every compared node there.
    void cluster_with_pure_compute() {
        std::set<std::string> expected[2];
        std::map<std::string, std::set<std::string>> expected_folders[2];
        for (const auto& node : *cluster) {
            if (!is_pure_compute(*node))
                continue;
            for (const auto& [name, value] : result_of(*node).lines) {
                if (is_folder_list(name)) {
                    const auto folders = str::split(value, ':');
                    expected_folders[side_of(*node)][name].insert(folders.begin(), folders.end());
                } else {
                    expected[side_of(*node)].insert(name);
                }
            }
        }

        for (const auto& node : *cluster) {
            Variables variables = result_of(*node).variables();
            if (is_compared(*node)) {
                for (const std::string& name : expected[side_of(*node)]) {
                    const std::string value = take(variables, name);
                    send_variable(*node, name, value, value, true);
                }
                for (const auto& [name, folders] : expected_folders[side_of(*node)]) {
                    const std::string value = take(variables, name);
                    std::string common;
                    for (const std::string& folder : str::split(value, ':'))
                        if (folders.contains(folder))
                            common += ":" + folder;
                    send_variable(*node, name, common, value, true);
                }
            }
            for (const auto& [name, value] : variables)
                send_variable(*node, name, value, value, false);
        }
    }

    // Without such nodes a folder counts when every compared node lists it.
    void cluster_with_no_pure_compute() {
        int compared_nodes = 0;
        std::set<std::string> names;
        std::map<std::string, std::map<std::string, int>> nodes_by_folder[2];
        for (const auto& node : *cluster) {
            if (!is_compared(*node))
                continue;
            ++compared_nodes;
            for (const auto& [name, value] : result_of(*node).lines)
                names.insert(name);
            if (node->architecture != "x86_64" && side_of(*node) != COPROCESSOR)
                continue;
            for (const auto& [name, value] : result_of(*node).lines)
                if (is_folder_list(name)) {
                    const auto folders = str::split(value, ':');
                    auto& counts = nodes_by_folder[side_of(*node)][name];
                    for (const std::string& folder : std::set(folders.begin(), folders.end()))
                        ++counts[folder];
                }
        }

        for (const auto& node : *cluster) {
            Variables variables = result_of(*node).variables();
            if (is_compared(*node) && result_of(*node).is_partial)
                for (const std::string& name : names)
                    variables.try_emplace(name);
            for (const auto& [name, value] : variables) {
                if (!is_compared(*node) || !is_folder_list(name)) {
                    send_variable(*node, name, value, value, is_compared(*node));
                    continue;
                }
                const auto& lists = nodes_by_folder[side_of(*node)];
                const auto counts = lists.find(name);
                if (counts == lists.end())
                    continue;
                std::string common;
                std::set<std::string> taken;
                for (const std::string& folder : str::split(value, ':')) {
                    const auto count = counts->second.find(folder);
                    if (count != counts->second.end() && count->second == compared_nodes &&
                        taken.insert(folder).second)
                        common += ":" + folder;
                }
                send_variable(*node, name, common, value, true);
            }
        }
    }

    // The value of a variable, which is removed; empty when there is none.
    static std::string take(Variables& variables, const std::string& name) {
        const auto variable = variables.extract(name);
        return variable ? variable.mapped() : "";
    }

    void send_variable(const Node& node, const std::string& name, const std::string& value,
                       const std::string& true_value, bool requires_uniformity) {
        const Data& data = result_of(node);
        const Row* row = data.row;
        const bool is_unknown = requires_uniformity && data.is_partial; // it may rest on the rest
        send("ENVIRONMENT", row ? Sources{row} : Sources(),
             {{"node_id", node.name},
              {"timestamp", row ? row->timestamp : 0L},
              {"variable", name},
              {"value", is_unknown ? "any" : quoted(value)},
              {"true-value", quoted(true_value)},
              {"require-uniformity", bool_to_str(requires_uniformity)}});
    }

    std::map<std::string, Data> results_; // by node
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Environment)
