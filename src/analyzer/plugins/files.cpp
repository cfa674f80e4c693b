// The place for checks of files.
#include "common/no_facts.h"

namespace gorv::analyzer {

class Files : public NoFacts {
public:
    explicit Files(void* context) : NoFacts(context, "files") {}
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Files)
