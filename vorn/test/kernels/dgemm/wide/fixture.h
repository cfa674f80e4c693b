// The kernels of the three wide code paths, for tests that call them directly.
#pragma once

#include "kernels/dgemm/wide/routines.h"
#include "support/doubles.h"
#include "support/process.h"
#include "support/tile_sum.h"

#include <array>
#include <bit>
#include <ostream>
#include <vector>

namespace vorn::test {

struct WideKernels {
    int path;
    i64 m_r, n_r; // of the packed kernels
    PanelCopy *copyan, *copyat, *copybn, *copybt;
    std::vector<std::array<PackedKernel*, 2>> packed; // b0 and b1; on path 5 then the strict ones
    UnpackedKernels& unpacked;
    Dgemm* small;
    DgemmScale* scale_c;
    SkinnyProduct *tn_dot = nullptr, *nn_n2 = nullptr;

    friend void PrintTo(const WideKernels& kernels, std::ostream* out) { *out << kernels.path; }
};

inline const WideKernels WIDE_KERNELS[] = {
    {7,
     24,
     8,
     vorn_blas_avx512_dgemm_copyan,
     vorn_blas_avx512_dgemm_copyat,
     vorn_blas_avx512_dgemm_copybn,
     vorn_blas_avx512_dgemm_copybt,
     {{vorn_blas_avx512_dgemm_kernel_24x8_b0, vorn_blas_avx512_dgemm_kernel_24x8_b1}},
     vorn_blas_avx512_dgemm_unpacked_kernels,
     vorn_blas_avx512_dgemm_small,
     vorn_blas_avx512_dgemm_scale_c,
     vorn_blas_avx512_dgemm_tn_dot,
     vorn_blas_avx512_dgemm_nn_n2},
    {6,
     8,
     28,
     vorn_blas_avx512_zep_dgemm_copyan,
     vorn_blas_avx512_zep_dgemm_copyat,
     vorn_blas_avx512_zep_dgemm_copybn,
     vorn_blas_avx512_zep_dgemm_copybt,
     {{vorn_blas_avx512_zep_dgemm_kernel_8x28_b0, vorn_blas_avx512_zep_dgemm_kernel_8x28_b1}},
     vorn_blas_avx512_zep_dgemm_unpacked_kernels,
     vorn_blas_avx512_zep_dgemm_small,
     vorn_blas_avx512_zep_dgemm_scale_c,
     vorn_blas_avx512_zep_dgemm_tn_dot,
     vorn_blas_avx512_zep_dgemm_nn_n2},
    {5,
     12,
     4,
     vorn_blas_avx2_dgemm_copyan,
     vorn_blas_avx2_dgemm_copyat,
     vorn_blas_avx2_dgemm_copybn,
     vorn_blas_avx2_dgemm_copybt,
     {{vorn_blas_avx2_dgemm_kernel_12x4_b0, vorn_blas_avx2_dgemm_kernel_12x4_b1},
      {vorn_blas_avx2_dgemm_kernel_12x4_b0_strict, vorn_blas_avx2_dgemm_kernel_12x4_b1_strict}},
     vorn_blas_avx2_dgemm_unpacked_kernels,
     vorn_blas_avx2_dgemm_small,
     vorn_blas_avx2_dgemm_scale_c}};

class OnWideKernels : public testing::TestWithParam<WideKernels> {
protected:
    void SetUp() override {
        const Features needs = kernels.path == 7   ? setup::HAS_AVX512
                               : kernels.path == 6 ? setup::HAS_AVX512F
                                                   : setup::HAS_AVX2;
        if ((processor().features & needs) != needs)
            GTEST_SKIP() << "the processor lacks the instructions of path " << kernels.path;
    }

    const WideKernels& kernels = GetParam();
};

inline Guarded<double> pack(PanelCopy* copy, const Stored& x, i64 depth, i64 lines, double scalar) {
    Guarded<double> panel(depth * lines, NOT_A_NUMBER);
    copy(&depth, &lines, x.data(), &x.ld, &scalar, panel.data(), nullptr);
    return panel;
}

// The lines of the strip that holds line i.
inline i64 strip_size(i64 i, i64 lines, i64 full) {
    const i64 rest = lines % full, whole = lines - rest;
    return i < whole ? full : std::bit_floor(std::uint64_t(rest ^ (i - whole)));
}

inline TileOrder plain_order_of_path_5(i64 rows, i64 cols) {
    const auto is = [&](i64 r, i64 c) { return rows == r && cols == c; };
    if (is(8, 1) || is(4, 1))
        return {4, 4};
    if (is(4, 4) || is(2, 1) || is(1, 4) || is(1, 2) || is(1, 1))
        return {2, 4};
    return {};
}

// A row and a column whose product is 2 if the even and the odd steps are summed apart, and 1 in
// one chain.
struct TellingSum {
    Stored a{'N', 1, 4}, b{'N', 4, 1}, c{'N', 1, 1};

    TellingSum() {
        for (int p = 0; p < 4; ++p) {
            a.set(0, p, std::array{1e16, 1.0, -1e16, 1.0}[p]);
            b.set(p, 0, 1);
        }
    }
};

} // namespace vorn::test
