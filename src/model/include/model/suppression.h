// What the configuration says about findings: which to suppress, which thresholds hold.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace gorv {

// Hides the findings that all of it fits. What it doesn't name fits all: an empty text, the
// confidence 0, the severity -1. One that names nothing hides nothing.
struct Suppression {
    std::int32_t confidence = 0;
    std::string id;
    std::string node;
    std::int32_t severity = -1; // stands for its band
};

struct ConfigParam {
    std::string module;
    std::string provider;
    std::string provider_optionset;
    std::string key;
    std::vector<std::string> values;
};

} // namespace gorv
