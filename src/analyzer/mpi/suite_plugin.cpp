#include "mpi/suite_plugin.h"

#include "trindle/classic_locale.h"
#include "trindle/strings.h"

namespace gorv::analyzer::mpi {

bool is_symbol(std::string_view text) {
    return text.find_first_of(" \t\n\r\f\v\"()&|<~;") == text.npos;
}

std::string database(const std::string& name) {
    return is_symbol(name) ? name : quoted(name);
}

std::string list_slot(const std::string& slot, const std::string& values) {
    return "(" + slot + " (create$ " + values + ")) ";
}

std::optional<SuitePlugin::Names> SuitePlugin::find_nodes(const Names& hosts, bool is_pair) const {
    Names nodes;
    bool has_strangers = false;
    for (const std::string& host : hosts) {
        const std::string name = str::stripws(host);
        if (const Node* node = find_node(name))
            nodes.insert(node->name);
        else if (!name.empty())
            has_strangers = true;
    }
    if (has_strangers && (is_pair || nodes.empty()))
        return std::nullopt;
    return nodes;
}

const Node* SuitePlugin::find_starter(const Row& row, const Names& nodes) const {
    const Node* starter = find_node(row.hostname);
    return starter || nodes.empty() ? starter : find_node(*nodes.begin());
}

void SuitePlugin::send_run(const std::string& option_id, const Names& nodes, const NodeData& source,
                           const Run& run) {
    if (!is_symbol(option_id))
        return;
    TextStream fact;
    fact << "(make-instance of " << run.class_name << " (provider " << run.provider << ") (node_id "
         << str::vect_to_str({nodes.begin(), nodes.end()}, " ") << " )(option-id " << option_id
         << ") (test-name " << quoted(run.test_name) << ") " << run.version_slot << "(exit-code "
         << source.exit_status << ") (stderr " << source.stderr << ") (timestamp "
         << source.timestamp << ") (row-id " << source.row_id << ") (row-db "
         << database(source.row_db) << ") " << run.lists << "(result " << run.result << "))";
    send_text(fact.str());
}

void SuitePlugin::send_text(const std::string& text) {
    log::ErrorLog(log::DEBUG) << text;
    clips_eval_string(clips_env, text);
}

} // namespace gorv::analyzer::mpi
