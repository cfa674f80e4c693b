// Where issues come from: the framework definitions whose rules report them.
#pragma once

#include "postprocessor/extension.h"

#include <map>
#include <set>
#include <string>

namespace gorv::postprocessor {

class IssueSources {
public:
    // The data's issues must have been filed.
    explicit IssueSources(const PostprocessorExtensionData& data);

    // Full paths of the definitions. A diagnosis comes from those that report the signs
    // which it rests on. Sub-ids don't count.
    std::set<std::string> GetOutputFWD(const std::string& id) const;

private:
    std::set<std::string> of_sign(const std::string& id) const;

    std::map<std::string, std::set<std::string>> fwds_by_rule_;
    std::set<std::string> diagnosed_signs_; // those found in this run
    std::shared_ptr<PostprocessorExtensionData::names_type> mapped_diagnoses_;
    std::shared_ptr<PostprocessorExtensionData::names_type> mapped_signs_;
};

} // namespace gorv::postprocessor
