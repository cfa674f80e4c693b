// What the plug-ins of both benchmark suites share. They write their facts as texts for
// clips_eval_string, with the blanks that these always had.
#pragma once

#include "common/plugin.h"
#include "mpi/records.h"

#include <optional>
#include <set>
#include <string>
#include <string_view>

namespace gorv::analyzer::mpi {

// Whether a text may stand without quotes: no blank or other character in it ends a symbol.
bool is_symbol(std::string_view text);

// A database's name, quoted where it must be.
std::string database(const std::string& name);

// "(SLOT (create$ VALUES)) "
std::string list_slot(const std::string& slot, const std::string& values);

// What the fact of a run says beside its NodeData.
struct Run {
    std::string class_name;
    std::string provider;
    std::string test_name;
    std::string version_slot = {}; // "(test-version 1.2.3) " where the suite tells it
    std::string lists;             // what list_slot made
    std::string result;
};

class SuitePlugin : public Plugin {
protected:
    using Plugin::Plugin;
    using Names = std::set<std::string>;

    // The cluster's names for the hosts of a run. Those that have left it since are left out, but a
    // pair needs both. Nothing when none is known.
    std::optional<Names> find_nodes(const Names& hosts, bool is_pair = false) const;
    // The node that has started a run; another one of it where that has left.
    const Node* find_starter(const Row& row, const Names& nodes) const;

    // Makes the fact of a run, unless the name of its option set is no symbol.
    void send_run(const std::string& option_id, const Names& nodes, const NodeData& source,
                  const Run& run);

    void send_text(const std::string& text);
};

} // namespace gorv::analyzer::mpi
