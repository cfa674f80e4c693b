#include "preprocessor/clips_parser.h"

#include "fwd/rule_files.h"
#include "trindle/strings.h"

#include <fstream>
#include <regex>

namespace gorv::preproc {

namespace {

using strings = std::vector<std::string>;

// Adds the ids of a list of alternatives, "a" | "b" | "c". True when the list goes
// on in the next line.
bool add_alternatives(const std::string& text, strings& ids) {
    static const std::regex quoted(R"re("([^"\s]*)"\s*(\|?))re");
    bool goes_on = false;
    for (std::sregex_iterator id(text.begin(), text.end(), quoted), end; id != end; ++id) {
        if ((*id)[1].length() > 0)
            ids.push_back(str::remove_sub_id((*id)[1]));
        goes_on = (*id)[2].length() > 0;
        if (!goes_on)
            break;
    }
    return goes_on;
}

// From the first literal id on: "a" | "b") ... for (id "a" | "b") ..., also of a call that puts an
// id together. Nothing when the line says what must not be.
std::string literal_ids(const std::string& line) {
    static const std::regex id(
        R"re(\(\s*id\s+(?:\(\s*(?:str-cat|sym-cat|format\s+nil)\s+)?(?="))re");
    std::smatch found;
    return !is_negation(line) && std::regex_search(line, found, id) ? found.suffix().str() : "";
}

} // namespace

void clips_parser::parse_diagnoses(const std::string& path, Config& config) {
    static const std::regex rule_start(R"(^\s*\(\s*defrule\s)");
    strings signs;
    bool in_conditions = true, list_goes_on = false;
    std::ifstream file(path);
    for (std::string text; std::getline(file, text);) {
        const std::string line = beginning(text);
        if (line.starts_with(';'))
            continue;
        if (std::regex_search(line, rule_start)) {
            in_conditions = true;
            signs.clear();
        } else if (line.find("=>") != std::string::npos) {
            in_conditions = false;
        } else if (in_conditions) {
            list_goes_on = add_alternatives(list_goes_on ? line : literal_ids(line), signs);
        } else {
            strings diagnosis;
            add_alternatives(literal_ids(line), diagnosis);
            if (!diagnosis.empty()) {
                strings& known = config.post_opts.mapped_diagnoses[diagnosis.front()];
                known.insert(known.end(), signs.begin(), signs.end());
            }
        }
    }
}

} // namespace gorv::preproc
