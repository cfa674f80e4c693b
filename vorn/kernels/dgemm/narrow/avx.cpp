// The packed product of code path 4.
#include "kernels/dgemm/narrow/planes.h"
#include "kernels/dgemm/panel_kernel.h"

using namespace vorn;

namespace {

struct Panels {
    using S = Avx;
    using StripsOfA = DenseStrips<8>;
    using StripsOfB = DenseStrips<4>;
    static constexpr int k_r = 1;
};

// The tiles of a shallow product end soon, so they ask for more of C.
template <bool Shallow>
struct Kernel : Panels {
    static constexpr int b_lines_per_strip = 0;

    static constexpr Order order(int rows, int cols) {
        return rows < 8 && cols == 1 ? Order{.chains = 2, .turn = 4, .join = {1}} : one_chain;
    }
    static constexpr Schedule schedule(int rows, int cols) {
        const bool full = rows == 8 && cols == 4;
        return {.a = full ? Stream{768} : Stream{},
                .b = {448},
                .c_before = rows >= 4 ? Stream{8 * (rows - 1)} : Stream{},
                .c = {120},
                .c_groups = Shallow && full ? 1 : 0,
                .c_columns = 4,
                .next = full ? Stream{80, Fetch::second_level} : Stream{},
                .next_lines_per_tile = 4};
    }
};

// The last columns lie half a stride behind a strip of four.
struct StripsOfComplexB {
    i64 stride;

    template <class Visit>
    void each(i64 lines, i64 depth, Visit&& visit) const {
        SpacedStrips<8, 4>{stride}.each(lines, depth, [&](auto strip) {
            if (strip.first % 8 == 4)
                strip.place = strip.first / 8 * stride + stride / 2;
            visit(strip);
        });
    }
};

using StripsOfRealA = SpacedStrips<4, 4>;

} // namespace

#define VORN_AVX_KERNEL(name, K, beta)                                                             \
    void name(const i64* m, const i64* n, const i64* k, const double*, const double* a,            \
              const double* b, double* c, i64 ldc) {                                               \
        panel_kernel<K>(K::StripsOfA{}, K::StripsOfB{}, *m, *n, *k, a, b, c, ldc,                  \
                        {.add = beta == Beta::one});                                               \
    }

VORN_NARROW_COPY(vorn_blas_avx_dgemm_copyan, copy_a<Panels, 'N'>)
VORN_NARROW_COPY(vorn_blas_avx_dgemm_copyat, copy_a<Panels, 'T'>)
VORN_NARROW_COPY(vorn_blas_avx_dgemm_copybn, copy_b<Panels, 'N'>)
VORN_NARROW_COPY(vorn_blas_avx_dgemm_copybt, copy_b<Panels, 'T'>)

VORN_PLANES_OF_A(vorn_blas_avx_dgemm_pack_a, StripsOfRealA, Formats::real_by_complex)
VORN_PLANES_OF_B(vorn_blas_avx_dgemm_pack_b_complex, StripsOfComplexB, Formats::real_by_complex)

VORN_AVX_KERNEL(vorn_blas_avx_dgemm_kernel_b0, Kernel<true>, Beta::zero)
VORN_AVX_KERNEL(vorn_blas_avx_dgemm_kernel_b1, Kernel<true>, Beta::one)
VORN_AVX_KERNEL(vorn_blas_avx_dgemm_kernel_large_b0, Kernel<false>, Beta::zero)
VORN_AVX_KERNEL(vorn_blas_avx_dgemm_kernel_large_b1, Kernel<false>, Beta::one)
