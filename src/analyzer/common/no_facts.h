// A plug-in that definitions may name although it has nothing to analyse.
#pragma once

#include "common/plugin.h"

namespace gorv::analyzer {

class NoFacts : public Plugin {
public:
    bool parse() override { return true; }

protected:
    NoFacts(void* context, const std::string& name) : Plugin(context, name, {name}) {}
};

} // namespace gorv::analyzer
