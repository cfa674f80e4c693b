// The only source with an instruction of AVX-512ER. It is spelled out, as newer compilers have
// neither a flag nor an intrinsic for it.
#include "kernels/triangular/reciprocal.h"
#include "kernels/triangular/tile_kernels.h"

namespace vorn {
namespace {

struct Avx512Er {
    static __m128d reciprocal28(__m128d x) {
        __m128d result;
        asm("vrcp28sd %1, %1, %0" : "=v"(result) : "v"(x));
        return result;
    }
};

} // namespace

double zep_negative_reciprocal(double x) {
    return negative_reciprocal<Avx512Er>(x);
}

} // namespace vorn
