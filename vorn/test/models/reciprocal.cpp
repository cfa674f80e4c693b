#include "models/reciprocal.h"

#include "kernels/triangular/reciprocal.h"

namespace vorn::test {
namespace {

// For a mantissa: as bad as the instruction may be, with all bits behind the 28th cut off.
struct Model {
    static __m128d reciprocal28(__m128d x) {
        return _mm_and_pd(_mm_set_sd(1 / x[0]), _mm_castsi128_pd(_mm_set1_epi64x(-1LL << 24)));
    }
};

} // namespace

double model_negative_reciprocal(double x) {
    return negative_reciprocal<Model>(x);
}

} // namespace vorn::test
