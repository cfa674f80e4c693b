// The only source that is built with AVX-512ER.
#include "kernels/triangular/reciprocal.h"
#include "kernels/triangular/tile_kernels.h"

namespace vorn {
namespace {

struct Avx512Er {
    static __m128d reciprocal28(__m128d x) { return _mm_rcp28_sd(x, x); }
};

} // namespace

double zep_negative_reciprocal(double x) {
    return negative_reciprocal<Avx512Er>(x);
}

} // namespace vorn
