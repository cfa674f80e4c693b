// What quindle and larrap share: they report which tools of a list each node has. The
// provider of the same name prints the list, as tool_locations.h reads it.
#pragma once

#include "common/plugin.h"

#include <string>

namespace gorv::analyzer {

class ToolPresence : public Plugin {
public:
    bool parse() override;

protected:
    ToolPresence(void* context, const std::string& provider, const std::string& class_name)
        : Plugin(context, provider, {class_name}), class_name_(class_name) {}

private:
    std::string class_name_;
};

} // namespace gorv::analyzer
