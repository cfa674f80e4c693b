// A plug-in that definitions may name although it has nothing to analyse.
#pragma once

#include "common/plugin.h"

namespace gorv::analyzer {

class NoFacts : public Plugin {
public:
    bool parse() override { return true; }

protected:
    using Plugin::Plugin;
};

} // namespace gorv::analyzer
