#include "knowledge_base.h"

#include "trindle/files.h"
#include "trindle/log.h"

#include <fstream>
#include <set>

namespace gorv::analysis {

namespace {

// CLIPS leaves out a rule with a mistake and goes on as if nothing had happened.
bool check_rule(const Environment& environment, const Rule& rule, const std::string& output) {
    if (environment.has_rule(rule.name))
        return true;
    log::ErrorLog(log::ERROR) << "Unable to load the rule " << rule.name << " of "
                              << rule.name_with_path << ": "
                              << (output.empty() ? "a parenthesis may be missing" : output);
    return false;
}

bool load_rules(Environment& environment, const std::string& file, const std::string& folder) {
    const bool loaded = environment.load_rules(file, folder);
    if (!loaded)
        log::ErrorLog(log::ERROR) << "Unable to load the rules in " << file << ": "
                                  << environment.take_output();
    return loaded;
}

bool load_diagnoses(Environment& environment, const std::string& folder, const std::string& name) {
    const std::string path = folder + name, head = "(defrule ";
    if (!fs::file_exists(path))
        return true;
    bool loaded = load_rules(environment, path, folder);
    const std::string output = environment.take_output();
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);)
        if (line.starts_with(head)) {
            const std::string rule = line.substr(head.size());
            loaded &= check_rule(environment,
                                 {rule.substr(0, rule.find_first_of(" \t\r")), path, ""}, output);
        }
    return loaded;
}

} // namespace

bool load_knowledge_base(Environment& environment, const std::string& folder,
                         const std::vector<std::shared_ptr<Fwd>>& fwds) {
    bool loaded = environment.load_folder(folder + "/classes");
    std::set<std::string> files;
    std::string output;
    for (const auto& fwd : fwds) {
        for (const std::string& file : fwd->kb_mods)
            if (files.insert(file).second)
                loaded &= load_rules(environment, file, fwd->kb_path);
        output += environment.take_output();
    }
    for (const auto& fwd : fwds)
        for (const Rule& rule : fwd->rule_list)
            loaded &= check_rule(environment, rule, output);
    if (loaded && !Environment::find_complaint(output).empty()) {
        log::ErrorLog(log::ERROR) << "There is a mistake in the files of the rules: " << output;
        loaded = false;
    }
    for (const char* name : {"diagnosis.clp", "shared_diagnosis.clp"})
        loaded &= load_diagnoses(environment, folder + "/rules/", name);
    return loaded;
}

} // namespace gorv::analysis
