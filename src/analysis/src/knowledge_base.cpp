#include "knowledge_base.h"

#include "trindle/files.h"
#include "trindle/log.h"

#include <fstream>
#include <set>

namespace gorv::analysis {

namespace {

// CLIPS leaves out what has a mistake and goes on as if nothing had happened.
bool load_rules(Environment& environment, const std::string& file, const std::string& folder) {
    const bool loaded = environment.load_rules(file, folder);
    const std::string output = environment.take_output();
    if (loaded && Environment::find_complaint(output).empty())
        return true;
    log::ErrorLog(log::ERROR) << "Unable to load all rules of " << file << ": " << output;
    return false;
}

bool has_command(const std::string& path) {
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);)
        if (line.find('(') < line.find(';'))
            return true;
    log::ErrorLog(log::ERROR) << "Nothing is defined in " << path;
    return false;
}

} // namespace

bool load_knowledge_base(Environment& environment, const std::string& folder,
                         const std::vector<std::shared_ptr<Fwd>>& fwds) {
    bool loaded = environment.load_folder(folder + "/classes");
    environment.take_output();
    std::set<std::string> files;
    for (const auto& fwd : fwds)
        for (const std::string& file : fwd->kb_mods)
            if (files.insert(file).second)
                loaded &= load_rules(environment, file, fwd->kb_path) && has_command(file);
    for (const char* name : {"diagnosis.clp", "shared_diagnosis.clp"})
        if (const std::string path = folder + "/rules/" + name; fs::file_exists(path))
            loaded &= load_rules(environment, path, folder + "/rules/");
    if (!loaded)
        return false;
    for (const auto& fwd : fwds)
        for (const Rule& rule : fwd->rule_list)
            if (!environment.has_rule(rule.name) && !environment.has_removed(rule.name)) {
                log::ErrorLog(log::ERROR)
                    << "The rule " << rule.name << " of " << rule.name_with_path << " is missing";
                loaded = false;
            }
    return loaded;
}

} // namespace gorv::analysis
