// What the rule files of the knowledge base say about themselves. They are read by
// lines:
//
//     (defrule slow-clock
//       "The clock of a core is far below that of its neighbours."
//       ...
//         (id "slow-clock")
//
// A file holds one rule. "(batch* FILE)" at the beginning of a line stands for the
// rules of another file.
#pragma once

#include "model/config.h"

#include <set>
#include <string>
#include <vector>

namespace gorv::preproc {

// What the patterns look at of a line. std::regex needs stack for every character that it passes
// and crashes on long lines; what they look for stands at the beginning, and no id is that long.
std::string beginning(const std::string& line);

// Whether a line says what must not be: the signs in it aren't those that a rule is about.
bool is_negation(const std::string& line);

class RuleFiles {
public:
    // Loaded files are looked for in the directory. Rules go into the set, and
    // under each sign that they report, without its sub-id, into mapped_signs.
    RuleFiles(std::string directory, std::set<Rule>& rules, Config& config)
        : directory_(std::move(directory)), rules_(rules), config_(config) {}

    // False when this file or one that it loads can't be read to its end; all others
    // are read nevertheless. A missing file has no rules.
    bool parse_clips_rules(const std::string& path);

private:
    std::string directory_;
    std::set<Rule>& rules_;
    Config& config_;
    std::vector<std::string> open_; // a file that loads itself isn't read again
};

} // namespace gorv::preproc
