// The place for a comparison of the installed packages with a baseline.
#include "common/no_facts.h"

namespace gorv::analyzer {

class Bastow : public NoFacts {
public:
    explicit Bastow(void* context) : NoFacts(context, "bastow") {}
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Bastow)
