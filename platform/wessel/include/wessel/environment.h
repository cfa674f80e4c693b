// One CLIPS environment: loads classes and rules, runs them, shows the facts.
#pragma once

#include "wessel/extension.h"

#include <map>
#include <string>
#include <vector>

namespace gorv::analysis {

class Environment {
public:
    Environment();
    ~Environment();
    Environment(const Environment&) = delete;
    Environment& operator=(const Environment&) = delete;

    // For plug-ins and the functions of wessel/clips.h.
    void* get() const { return env_; }

    // Loads every .clp file of a folder in the order of names. False, with an error
    // record, when one holds a mistake.
    bool load_folder(const std::string& folder);

    // Runs a file of rules with `folder` as the current one, to which the files it loads
    // in turn are relative. A broken rule is missing afterwards: see has_rule.
    bool load_rules(const std::string& file, const std::string& folder);
    bool has_rule(const std::string& name) const;

    // Drops all facts and makes the instances that the knowledge base defines.
    void reset();
    void run();

    // The instances of a class and its subclasses by slot, with values as plug-ins give
    // them.
    std::vector<std::map<std::string, DataPt>> instances(const std::string& class_name) const;

    // What CLIPS has printed since the last call.
    std::string take_output();

private:
    void* env_;
    std::string output_;
};

} // namespace gorv::analysis
