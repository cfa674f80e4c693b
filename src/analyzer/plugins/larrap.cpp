// Which commands of a standard system each node has: provider "larrap" to class
// LARRAP-TOOL-SET.
#include "common/tool_presence.h"

namespace gorv::analyzer {

class LARRAP : public ToolPresence {
public:
    explicit LARRAP(void* context) : ToolPresence(context, "larrap", "LARRAP-TOOL-SET") {}
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::LARRAP)
