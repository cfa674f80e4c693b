// What the plug-ins of both benchmark suites share. They write their facts as texts for
// clips_eval_string, with the blanks that these always had.
#pragma once

#include "common/plugin.h"

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <utility>

namespace gorv::analyzer::mpi {

// Whether a text may stand without quotes: no blank or other character in it ends a symbol.
bool is_symbol(std::string_view text);

// A database's name, quoted where it must be.
std::string database(const std::string& name);

// "(SLOT (create$ VALUES)) "
std::string list_slot(const std::string& slot, const std::string& values);

// One run of a program on some nodes.
struct Run {
    std::string class_name;
    std::string provider;
    std::string test_name = {};
    std::string version_slot = {}; // "(test-version 1.2.3) " where the suite tells it
    std::string error;             // as it stands in the text
    std::string lists;             // what list_slot made
    std::string result;
    bool is_plain = true; // false when `lists` hold a text that is no symbol
};

class SuitePlugin : public Plugin {
protected:
    using Plugin::Plugin;

    // Keeps a run for send_runs. It replaces an earlier one with the same option set and
    // nodes. One with a host outside the cluster is left out, as is one that isn't plain.
    void keep(const Row& row, const std::set<std::string>& hosts, const Run& run);

    // Makes the facts of the runs, in the order of option sets and nodes.
    void send_runs();

    void send_text(const std::string& text);

private:
    // By option set and nodes; empty for a run that is left out.
    std::map<std::pair<std::string, std::set<std::string>>, std::string> runs_;
};

} // namespace gorv::analyzer::mpi
