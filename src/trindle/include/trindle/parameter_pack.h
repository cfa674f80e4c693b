#pragma once

#include "trindle/non_deep_copyable.h"

#include <string>
#include <unordered_map>

namespace gorv::trindle {

// Texts by name; a name that was never set has an empty text.
class ParameterPack : public util::NonDeepCopyable<ParameterPack> {
public:
    std::string& operator[](const std::string& key) { return values_[key]; }

    std::string operator[](const std::string& key) const {
        auto found = values_.find(key);
        return found == values_.end() ? std::string() : found->second;
    }

private:
    std::unordered_map<std::string, std::string> values_;
};

} // namespace gorv::trindle
