// The triangular and symmetric operations without a buffer, for code path 7.
#include "kernels/triangular/small.h"

using namespace vorn;

namespace {

// Blocks of 32 terms go to four vectors, to two or to one.
constexpr Order four_vectors{
    .chains = 32, .turn = 32, .fused = true, .join = {8, 16, 4, 2, 1}, .tail = Tail::late_eights};
constexpr Order two_vectors{
    .chains = 16, .turn = 32, .fused = true, .join = {8, 4, 2, 1}, .tail = Tail::late_eights};
constexpr Order one_vector{
    .chains = 8, .turn = 32, .fused = true, .join = {4, 2, 1}, .tail = Tail::late_eights};

struct Dots {
    using S = Avx512;
    static constexpr Order alone = four_vectors, symmetric = two_vectors;
    static constexpr Order tn[3] = {two_vectors, one_vector, four_vectors};
    static constexpr Order tt[3] = {two_vectors, one_vector, four_vectors};
    static constexpr Order rank_2k[2] = {two_vectors, one_vector};
    static constexpr bool lower_fuses_alpha = true;

    template <Order O, class X, class Y>
    static double dot(double seed, X x, Y y, i64 count) {
        return count > 0 ? dots<S, O, 1>(count, 0, 0.0, Products{x, y})[0] + seed : seed;
    }
};

} // namespace

VORN_TRIANGULAR_SMALL(vorn_blas_avx512_dtrsm_small, dtrsm_small<Dots>)
VORN_TRIANGULAR_SMALL(vorn_blas_avx512_dtrmm_small, dtrmm_small<Dots>)
VORN_DSYMM_SMALL(vorn_blas_avx512_dsymm_small, Dots)
VORN_DSYRK_SMALL(vorn_blas_avx512_dsyrk_small, Dots)
VORN_DSYR2K_SMALL(vorn_blas_avx512_dsyr2k_small, Dots)
VORN_DGEMMT_SMALL(vorn_blas_avx512_dgemmt_small, Dots)
