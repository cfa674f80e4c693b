#include "knowledge_base.h"

#include "trindle/files.h"
#include "trindle/log.h"

#include <algorithm>
#include <fstream>
#include <regex>

#include "clips_api.h"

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

// A description may speak of any class.
std::string without_texts(const std::string& rule) {
    std::string rest;
    bool in_text = false;
    for (std::size_t i = 0; i < rule.size(); ++i)
        if (rule[i] == '"')
            in_text = !in_text;
        else if (!in_text)
            rest += rule[i];
        else if (rule[i] == '\\')
            ++i;
    return rest;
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

std::map<std::string, std::string>
find_rules_without_facts(const Environment& environment,
                         const std::vector<std::shared_ptr<Fwd>>& fwds,
                         const std::set<std::string>& classes) {
    static const std::regex name("[A-Za-z][-\\w]*");
    void* env = environment.get();
    const auto is_kind_of = [&](const std::string& one, const std::string& other) {
        void *a = EnvFindDefclass(env, one.c_str()), *b = EnvFindDefclass(env, other.c_str());
        return a && b && (a == b || EnvSubclassP(env, a, b));
    };
    std::map<std::string, std::string> found;
    for (const auto& fwd : fwds)
        for (const Rule& rule : fwd->rule_list) {
            void* defrule = EnvFindDefrule(env, rule.name.c_str());
            const char* form = defrule ? EnvGetDefrulePPForm(env, defrule) : nullptr;
            const std::string text = without_texts(form ? form : "");
            std::string wanted;
            bool has_facts = false;
            for (std::sregex_iterator word(text.begin(), text.end(), name), end; word != end;
                 ++word)
                if (const std::string one = word->str(); one != "ROW" && is_kind_of(one, "ROW")) {
                    wanted = one;
                    has_facts |= is_kind_of(one, "UNTOLD_RUN") || // the engine makes these
                                 std::ranges::any_of(classes, [&](const std::string& made) {
                                     return is_kind_of(made, one) || is_kind_of(one, made);
                                 });
                }
            if (!wanted.empty() && !has_facts)
                found[rule.name] = wanted;
        }
    return found;
}

} // namespace gorv::analysis
