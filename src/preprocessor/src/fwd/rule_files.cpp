#include "fwd/rule_files.h"

#include "KESTA_2/strings/utilities.h"
#include "trindle/log.h"
#include "trindle/strings.h"

#include <algorithm>
#include <fstream>
#include <map>
#include <regex>

namespace gorv::preproc {

namespace {

// "disk-broken", or "disk-broken:" within a call that adds the disk.
const std::string id_text =
    R"re((?:"(\S+)"\s*\)|\(\s*(?:str-cat|sym-cat|format\s+nil)\s+"([^\s":]+):))re";

struct Patterns {
    std::regex rule_head{R"(^\s*\(defrule\s+([^\s";()]+))"};
    std::regex literal_id{R"(\(\s*id\s+)" + id_text};
    std::regex variable_id{R"(\(\s*id\s+(\?[^\s)]+)\S*\s*\))"};
    std::regex binding{R"(\(\s*bind\s+(\?[^\s)]+)\s+)" + id_text};
    std::regex loaded_file{R"(^\((?:batch|load).*?\* ([^)]*))"};
};

// The text between double quotes that begins two blanks into a line or ends one. What a rule does
// may hold such lines too.
class Description {
public:
    void add(const std::string& line) {
        const std::string code = str::fstrip(line, " \t");
        in_actions_ =
            !code.starts_with("(defrule") && (in_actions_ || (!open_ && code.starts_with("=>")));
        if (in_actions_)
            return;
        const bool ends = line.ends_with('"');
        open_ = open_ || line.starts_with("  \"");
        if (open_ || ends)
            text_ += str::replace(line, "\"", "") + "\n";
        if (ends)
            open_ = false;
    }
    const std::string& text() const { return text_; }

private:
    std::string text_;
    bool open_ = false, in_actions_ = false;
};

} // namespace

std::string beginning(const std::string& line) {
    return line.substr(0, 2000);
}

bool is_negation(const std::string& line) {
    static const std::regex begin(R"(\(\s*not)");
    std::smatch found;
    return std::regex_search(line, found, begin) &&
           std::find(found.suffix().first, line.end(), ')') != line.end();
}

bool RuleFiles::parse_clips_rules(const std::string& path) {
    static const Patterns patterns;
    if (str::in_vect(open_, path))
        return true;
    open_.push_back(path);

    Rule rule{"", path, ""};
    Description description;
    std::map<std::string, std::vector<std::string>> bound; // values by variable
    auto& signs = config_.post_opts.mapped_signs;
    bool readable = true;
    std::smatch found;
    std::ifstream file(path);
    for (std::string text; std::getline(file, text);) {
        text = KESTA_2_18::strings::remove_BOM(text);
        text = str::rstrip(text, " \t\r"); // or a description would not seem to end
        if (str::fstrip(text, " \t").starts_with(';'))
            continue;
        description.add(text);
        const std::string line = beginning(text);
        if (std::regex_search(line, found, patterns.rule_head))
            rule.name = found[1];
        for (std::sregex_iterator bind(line.begin(), line.end(), patterns.binding), end;
             bind != end; ++bind)
            bound[(*bind)[1]].push_back((*bind)[2].str() + (*bind)[3].str());
        if (!is_negation(line)) {
            if (std::regex_search(line, found, patterns.literal_id))
                signs[str::remove_sub_id(found[1].str() + found[2].str())].push_back(rule.name);
            else if (std::regex_search(line, found, patterns.variable_id))
                for (const std::string& id : bound[found[1]])
                    signs[str::remove_sub_id(id)].push_back(rule.name);
        }
        if (std::regex_search(line, found, patterns.loaded_file))
            readable &= parse_clips_rules(directory_ + "/" + str::stripws(found[1]));
    }
    open_.pop_back();

    if (file.bad()) {
        log::tell("Exception opening file " + path);
        return false;
    }
    if (!rule.name.empty()) {
        rule.description = description.text();
        rules_.insert(rule);
    }
    return readable;
}

} // namespace gorv::preproc
