// One CLIPS environment: loads classes and rules and runs them.
#pragma once

#include <string>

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
    // Whether a file has removed it on purpose, with (undefrule NAME).
    bool has_removed(const std::string& name) const;

    // Drops all facts and makes the instances that the knowledge base defines.
    void reset();
    // False, after an error record for each, when rules have failed. The others still run.
    bool run();

    // What CLIPS has printed since the last call.
    std::string take_output();
    // Its first complaint there, as "[MSGFUN1] No applicable ...", be it of one rule or of a fact:
    // something wasn't judged then. Empty without one.
    static std::string find_complaint(const std::string& output);

private:
    void* env_;
    std::string output_;
};

} // namespace gorv::analysis
