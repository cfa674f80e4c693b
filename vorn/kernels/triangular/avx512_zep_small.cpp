// The triangular and symmetric operations without a buffer, for code path 6.
#include "kernels/triangular/small.h"

using namespace vorn;

namespace {

constexpr Order two_vectors{
    .chains = 16, .turn = 16, .fused = true, .join = {8, 4, 3, 1}, .tail = Tail::eights};

struct Dots {
    using S = Avx512;
    static constexpr Order alone = two_vectors, symmetric = two_vectors;
    static constexpr Order tn[3] = {two_vectors, two_vectors, two_vectors};
    static constexpr Order tt[3] = {two_vectors, two_vectors, two_vectors};
    static constexpr Order rank_2k[2] = {two_vectors, two_vectors};
    static constexpr bool lower_fuses_alpha = false;

    template <Order O, class X, class Y>
    static double dot(double seed, X x, Y y, i64 count) {
        return dots<S, O, 1>(count, 0, 0.0, Products{x, y})[0] + seed;
    }
};

} // namespace

VORN_TRIANGULAR_SMALL(vorn_blas_avx512_zep_dtrsm_small, dtrsm_small<Dots>)
VORN_TRIANGULAR_SMALL(vorn_blas_avx512_zep_dtrmm_small, dtrmm_small<Dots>)
VORN_DSYMM_SMALL(vorn_blas_avx512_zep_dsymm_small, Dots)
VORN_DSYRK_SMALL(vorn_blas_avx512_zep_dsyrk_small, Dots)
VORN_DSYR2K_SMALL(vorn_blas_avx512_zep_dsyr2k_small, Dots)
VORN_DGEMMT_SMALL(vorn_blas_avx512_zep_dgemmt_small, Dots)
