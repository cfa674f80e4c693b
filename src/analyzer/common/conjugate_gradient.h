// What the conjugate-gradient benchmarks have in common.
#pragma once

#include "common/plugin.h"

#include <map>
#include <string>
#include <vector>

namespace gorv::analyzer {

class ConjugateGradient : public Plugin {
protected:
    using Plugin::Plugin;

    // The slots of a run's facts: its rating, which is -1 when the benchmark states no
    // valid one, and its error.
    static Record read_run(const Row& row);

    // Keeps invalid ratings from the rules.
    bool sanitize_values(std::map<std::string, std::vector<std::string>>& values,
                         const Conditionals& attributes) const override;
};

} // namespace gorv::analyzer
