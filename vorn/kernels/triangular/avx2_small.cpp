// The triangular and symmetric operations without a buffer, for code path 5.
#include "kernels/triangular/small.h"

using namespace vorn;

namespace {

// The seed begins a sum over whole blocks, and that begins a sum over the rest.
struct Stages {
    Order blocks, rest;
};

constexpr Order four_vectors{.chains = 16, .turn = 16, .fused = true, .join = {4, 8, 2, 1}};
constexpr Order two_vectors{.chains = 8, .turn = 16, .fused = true, .join = {4, 2, 1}};
constexpr Order four_pairs{.chains = 8, .turn = 8, .fused = true, .join = {2, 4, 1}};

// So many of a block's four vectors are fused.
constexpr Order one_vector(int fused) {
    return {.chains = 4, .turn = 16, .fused = true, .join = {2, 1}, .plain_rounds = 4 - fused};
}

constexpr Order plain_fours{.chains = 4, .turn = 4, .join = {2, 1}};
constexpr Order fused_fours{.chains = 4, .turn = 4, .fused = true, .join = {2, 1}};

struct Dots {
    using S = Avx2;
    static constexpr Stages alone{four_vectors, plain_fours}, symmetric{two_vectors, fused_fours};
    static constexpr Stages tn[3] = {
        {two_vectors, plain_fours}, {one_vector(0), plain_fours}, alone};
    static constexpr Stages tt[3] = {
        symmetric, {one_vector(1), fused_fours}, {four_pairs, one_chain}};
    static constexpr Stages rank_2k[2] = {symmetric, {one_vector(2), fused_fours}};
    static constexpr bool lower_fuses_alpha = true;

    template <Stages O, class X, class Y>
    static double dot(double seed, X x, Y y, i64 count) {
        using Rest = std::conditional_t<O.rest.chains == 1, Scalar, S>;
        const i64 whole = count - count % O.blocks.turn;
        const double sum = dots<S, O.blocks, 1>(whole, 0, seed, Products{x, y})[0];
        return dots<Rest, O.rest, 1>(count - whole, 0, sum,
                                     Products{x.from(whole), y.from(whole)})[0];
    }
};

} // namespace

VORN_TRIANGULAR_SMALL(vorn_blas_avx2_dtrsm_small, dtrsm_small<Dots>)
VORN_TRIANGULAR_SMALL(vorn_blas_avx2_dtrmm_small, dtrmm_small<Dots>)
VORN_DSYMM_SMALL(vorn_blas_avx2_dsymm_small, Dots)
VORN_DSYRK_SMALL(vorn_blas_avx2_dsyrk_small, Dots)
VORN_DSYR2K_SMALL(vorn_blas_avx2_dsyr2k_small, Dots)
VORN_DGEMMT_SMALL(vorn_blas_avx2_dgemmt_small, Dots)
