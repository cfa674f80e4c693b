// The conjugate-gradient benchmark on single nodes: provider "yarrel" to class YARREL.
#include "common/conjugate_gradient.h"

namespace gorv::analyzer {

class Yarrel : public ConjugateGradient {
public:
    explicit Yarrel(void* context) : ConjugateGradient(context, "yarrel", {"YARREL"}) {}

    bool parse() override {
        if (!cluster)
            return false;
        for (const Row* run : runs("yarrel"))
            send("YARREL", *run, read_run(*run));
        return !runs("yarrel").empty();
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Yarrel)
