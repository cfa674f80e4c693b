#include "mpi/suite_plugin.h"

#include "trindle/strings.h"

#include <sstream>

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

void SuitePlugin::keep(const Row& row, const std::set<std::string>& hosts, const Run& run) {
    std::set<std::string> nodes;
    for (const std::string& host : hosts) {
        const std::string name = str::stripws(host);
        const Node* node = find_node(name);
        if (node)
            nodes.insert(node->name);
        else if (!name.empty())
            return;
    }
    std::string& text = runs_[{row.OptionID, nodes}];
    text.clear();
    if (!run.is_plain || !is_symbol(row.OptionID))
        return;
    std::ostringstream fact;
    fact << "(make-instance of " << run.class_name << " (provider " << run.provider << ") (node_id "
         << str::vect_to_str({nodes.begin(), nodes.end()}, " ") << " )(option-id " << row.OptionID
         << ") (test-name " << quoted(run.test_name) << ") " << run.version_slot << "(exit-code "
         << row.exit_status << ") (stderr " << run.error << ") (timestamp " << row.unique_timestamp
         << ") (row-id " << row.row_id << ") (row-db " << database(row.row_db) << ") " << run.lists
         << "(result " << run.result << "))";
    text = fact.str();
}

void SuitePlugin::send_runs() {
    for (const auto& [subject, text] : runs_)
        if (!text.empty())
            send_text(text);
    runs_.clear();
}

void SuitePlugin::send_text(const std::string& text) {
    log::ErrorLog(log::DEBUG) << text;
    clips_eval_string(clips_env, text);
}

} // namespace gorv::analyzer::mpi
