// The conjugate-gradient benchmark on single nodes: provider "yarrel" to class YARREL.
#include "common/conjugate_gradient.h"

namespace gorv::analyzer {

class Yarrel : public ConjugateGradient {
public:
    explicit Yarrel(void* context) : ConjugateGradient(context, "yarrel") {}

    bool parse() override {
        if (!cluster)
            return false;
        const auto rows = runs();
        for (const Row& row : rows)
            send("YARREL", row, read_run(row));
        return !rows.empty();
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Yarrel)
