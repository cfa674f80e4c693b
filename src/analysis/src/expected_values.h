#pragma once

#include "failed_checks.h"
#include "wessel/extension.h"

#include <map>
#include <string>

namespace gorv::analysis {

// Looks whether what a site expects of the facts is judged at all.
class ExpectedValues {
public:
    // Refers to the argument.
    explicit ExpectedValues(const Extension::ExpectedData& expected) : expected_(expected) {}

    // For after the plug-ins of a group. A class or slot that doesn't exist, or a text for a
    // number, is a check that couldn't run.
    void look_at_facts(void* clips_env, FailedChecks& failed);
    // An error record for each value that no fact of any group has taken: its condition fits none,
    // or it has the wrong type.
    void log_unused() const;

private:
    const Extension::ExpectedData& expected_;
    std::map<std::string, bool> is_used_; // by the value's description
};

} // namespace gorv::analysis
