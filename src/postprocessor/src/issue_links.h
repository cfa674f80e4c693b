// How issues belong together, and which framework definitions they come from.
#pragma once

#include "postprocessor/extension.h"

#include <map>
#include <set>
#include <string>

namespace gorv::postprocessor {

// The definitions whose rules report an issue.
class IssueSources {
public:
    // The data's issues must have been filed.
    explicit IssueSources(const PostprocessorExtensionData& data);

    // Full paths of the definitions. A diagnosis comes from those that report the signs which it
    // rests on; where these are hidden, from all that could. Sub-ids don't count.
    std::set<std::string> GetOutputFWD(const std::string& id) const;

private:
    std::set<std::string> of_sign(const std::string& id) const;

    std::map<std::string, std::set<std::string>> fwds_by_rule_;
    std::set<std::string> diagnosed_signs_; // those found in this run
    std::shared_ptr<PostprocessorExtensionData::names_type> mapped_diagnoses_;
    std::shared_ptr<PostprocessorExtensionData::names_type> mapped_signs_;
};

// Tells every issue of the data where it comes from, what it rests on and what rests on
// it. False when the configuration doesn't know an issue's id, which is then named on
// standard error.
bool link_issues(const PostprocessorExtensionData& data);

} // namespace gorv::postprocessor
