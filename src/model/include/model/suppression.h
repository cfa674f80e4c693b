// What the configuration says about findings: which to suppress, which thresholds hold.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace gorv {

// Empty texts and zeros match every finding.
struct Suppression {
    std::int32_t confidence = 0;
    std::string id;
    std::string node;
    std::int32_t severity = 0;
};

struct ConfigParam {
    std::string module;
    std::string provider;
    std::string provider_optionset;
    std::string key;
    std::vector<std::string> values;
};

} // namespace gorv
