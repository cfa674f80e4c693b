// Which interpreters and build tools each node has: provider "quindle" to class QUINDLE.
#include "common/tool_presence.h"

namespace gorv::analyzer {

class Quindle : public ToolPresence {
public:
    explicit Quindle(void* context) : ToolPresence(context, "quindle", "QUINDLE") {}
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Quindle)
