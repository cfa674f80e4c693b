#include "kernels/dgemm/narrow/routines.h"
#include "layouts.h"
#include "models/zen.h"
#include "support/routine.h"
#include "support/tile_sum.h"

#include <cmath>

namespace vorn::test {
namespace {

using namespace layout;
using narrow::SpacedKernel;

// The other kinds of kernels, with the arguments of a SpacedKernel.
template <auto* Kernel>
void adapted(const char*, const char*, const i64* m, const i64* n, const i64* k, const double*,
             const double* a, const i64*, const double* b, const i64*, const double*, double* c,
             const i64* ldc, double* work) {
    if constexpr (std::is_same_v<decltype(Kernel), narrow::AvxKernel*>) {
        Kernel(m, n, k, nullptr, a, b, c, *ldc);
    } else if constexpr (std::is_same_v<decltype(Kernel), narrow::GenericKernel*>) {
        Kernel(m, n, k, a, b, nullptr, c, ldc, work, nullptr);
    } else {
        const narrow::ZenBlock block{a, b, c, *m, *n, *k, *ldc};
        Kernel(&block);
    }
}

enum class Sums { in_sequence, split_at_the_edge, fused_from_c };

struct Family {
    Features needs;
    const Layout &a, &b;
    i64 row_unit, column_unit;
    i64 work_per_step; // doubles
    Sums sums = Sums::in_sequence;
};

const Family AVX{feature::AVX, AVX_A, AVX_B, 1, 1, 0, Sums::split_at_the_edge},
    SSE42{feature::SSE4_2, SSE42_A, SSE42_B, 2, 1, 8},
    SSSE3{feature::SSSE3, FILLED_FOURS, EXACT_FOURS, 4, 1, 8},
    SSE41{feature::SSSE3, FILLED_FOURS, EVEN_FOURS, 4, 1, 4},
    GENERIC{0, GENERIC_A, GENERIC_B, 2, 4, 24},
    FAM10H{feature::SSE3, FILLED_FOURS, EXACT_FOURS, 1, 1, 6},
    ZEN{feature::AVX2_SET, ZEN_A, ZEN_B, 12, 4, 0, Sums::fused_from_c};

enum Form { ADDS = 0, OVERWRITES = 1, IN_PLACE = 2, ALIGNED = 4, DEPTH_128 = 8 };

struct Kernel : Routine<SpacedKernel> {
    Kernel(const char* name, SpacedKernel* call, const Family& family, int form = ADDS)
        : Routine{name, call, family.needs}, family(family), form(form) {}

    Kernel& needing(Features features) { return needs = features, *this; }

    const Family& family;
    int form;
};

// clang-format off
const Kernel KERNELS[] = {
    {"avx_b0", adapted<vorn_blas_avx_dgemm_kernel_b0>, AVX, OVERWRITES},
    {"avx_b1", adapted<vorn_blas_avx_dgemm_kernel_b1>, AVX},
    {"avx_large_b0", adapted<vorn_blas_avx_dgemm_kernel_large_b0>, AVX, OVERWRITES},
    {"avx_large_b1", adapted<vorn_blas_avx_dgemm_kernel_large_b1>, AVX},
    {"sse42_b0", vorn_blas_sse42_dgemm_kernel_b0, SSE42, IN_PLACE | OVERWRITES},
    {"sse42_b1", vorn_blas_sse42_dgemm_kernel_b1, SSE42, IN_PLACE},
    {"sse42_b1_aligned", vorn_blas_sse42_dgemm_kernel_b1_aligned, SSE42, IN_PLACE | ALIGNED},
    {"sse42_mode2_b0", vorn_blas_sse42_dgemm_kernel_mode2_b0, SSE42, OVERWRITES},
    {"sse42_mode2_b1", vorn_blas_sse42_dgemm_kernel_mode2_b1, SSE42},
    {"sse42_mode2_b1_aligned", vorn_blas_sse42_dgemm_kernel_mode2_b1_aligned, SSE42, ALIGNED},
    {"ssse3_b0", vorn_blas_ssse3_dgemm_kernel_b0, SSSE3, IN_PLACE | OVERWRITES},
    {"ssse3_b1", vorn_blas_ssse3_dgemm_kernel_b1, SSSE3, IN_PLACE},
    {"ssse3_mode2_b0", vorn_blas_ssse3_dgemm_kernel_mode2_b0, SSSE3, OVERWRITES},
    {"ssse3_mode2_b1", vorn_blas_ssse3_dgemm_kernel_mode2_b1, SSSE3},
    {"sse41_b0", vorn_blas_ssse3_dgemm_kernel_sse41_b0, SSE41, IN_PLACE | OVERWRITES},
    {"sse41_b1", vorn_blas_ssse3_dgemm_kernel_sse41_b1, SSE41, IN_PLACE},
    {"sse41_b0_aligned", vorn_blas_ssse3_dgemm_kernel_sse41_b0_aligned, SSE41,
     IN_PLACE | OVERWRITES | ALIGNED},
    {"sse41_b1_aligned", vorn_blas_ssse3_dgemm_kernel_sse41_b1_aligned, SSE41, IN_PLACE | ALIGNED},
    {"sse41_mode2_b0", vorn_blas_ssse3_dgemm_kernel_sse41_mode2_b0, SSE41, OVERWRITES},
    {"sse41_mode2_b1", vorn_blas_ssse3_dgemm_kernel_sse41_mode2_b1, SSE41},
    {"sse41_mode2_b0_aligned", vorn_blas_ssse3_dgemm_kernel_sse41_mode2_b0_aligned, SSE41,
     OVERWRITES | ALIGNED},
    {"sse41_mode2_b1_aligned", vorn_blas_ssse3_dgemm_kernel_sse41_mode2_b1_aligned, SSE41, ALIGNED},
    {"generic", adapted<vorn_blas_generic_dgemm_kernel>, GENERIC, DEPTH_128},
    {"generic_ktail", adapted<vorn_blas_generic_dgemm_kernel_ktail>, GENERIC},
    {"generic_alt", vorn_blas_generic_dgemm_kernel_alt, FAM10H},
    {"generic_zen", adapted<vorn_blas_generic_dgemm_kernel_zen>, ZEN},
    {"repro_zen", adapted<vorn_blas_repro_dgemm_kernel_zen>, ZEN},
    Kernel{"zen_fma4", adapted<vorn_blas_generic_dgemm_kernel_zen_fma4>, ZEN}
        .needing(feature::AVX | feature::FMA4),
    Kernel{"zen_fma4_model", adapted<model_kernel_zen_fma4>, ZEN}.needing(feature::AVX)};
// clang-format on

class NarrowKernel : public OnRoutine<Kernel> {
protected:
    bool is(Form form) const { return routine.form & form; }

    void run(const Stored& a, const Stored& b, Stored& c) const {
        const Stored a_panel = family.a.of_a(a), b_panel = family.b.of_b(b);
        const i64 filled = family.a.filled(a.cols);
        const i64 k = is(IN_PLACE) || family.sums == Sums::fused_from_c ? a.cols : filled;
        const i64 lda = family.a.stride(k), ldb = is(IN_PLACE) ? b.ld : family.b.stride(k);
        const Stored work('N', family.work_per_step * filled, 1);
        routine.call(nullptr, is(IN_PLACE) ? &b.letter : nullptr, &c.rows, &c.cols, &k, nullptr,
                     a_panel.data(), &lda, (is(IN_PLACE) ? b : b_panel).data(), &ldb, nullptr,
                     c.data(), &c.ld, work.data());
    }

    double element(const Stored& a, const Stored& b, const Stored& c, i64 i, i64 j) const {
        if (family.sums == Sums::fused_from_c) {
            double sum = c(i, j);
            for (i64 p = 0; p < a.cols; ++p)
                sum = std::fma(a(i, p), b(p, j), sum);
            return sum;
        }
        const bool split =
            family.sums == Sums::split_at_the_edge && i >= c.rows / 8 * 8 && j >= c.cols / 2 * 2;
        const double sum = tile_sum(a, i, b, j, {split ? 2 : 1, split ? 4 : 1, false});
        return is(OVERWRITES) ? sum : c(i, j) + sum;
    }

    const Family& family = routine.family;
};

TEST_P(NarrowKernel, SumsEachElementInItsOrder) {
    const char letters[] = {'n', 'T', 'O'};
    i64 turn = 0;
    for (const i64 rows : {1, 2, 15, 24})
        for (const i64 cols : {1, 2, 3, 8, 13, 23, 28})
            for (const i64 depth : {1, 6, 12, 31}) {
                const i64 m = round_up(rows, family.row_unit),
                          n = round_up(cols, family.column_unit);
                const i64 k = is(DEPTH_128) ? 125 + depth % 4 : depth;
                Stored a('N', m, k), b(letters[++turn % 3], k, n, {turn % 2});
                Stored c('N', m, n, is(ALIGNED) ? Storage{2, {16}} : Storage{turn % 5});
                a.fill(random_reals), b.fill(random_reals);
                if (!is(OVERWRITES))
                    c.fill(random_reals);
                Stored expected = c;
                for (i64 j = 0; j < n; ++j)
                    for (i64 i = 0; i < m; ++i)
                        expected.set(i, j, element(a, b, c, i, j));
                run(a, b, c);
                ASSERT_TRUE(same_bits(c, expected))
                    << m << " x " << n << " x " << k << ", " << b.letter;
            }
}

// A 1 that is added to 2^53 alone is lost.
TEST_P(NarrowKernel, HasOneSumForEachElementOfAFullTile) {
    const i64 k = is(DEPTH_128) ? 128 : 31;
    Stored a('N', 24, k), b('N', k, 24), c('N', 24, 24, {0, {16}});
    a.fill([] { return 1; }), b.fill([] { return 1; }), c.fill([] { return 0; });
    b.set(0, 23, 0x1p53);
    run(a, b, c);
    EXPECT_EQ(c(23, 23), 0x1p53);
}

INSTANTIATE_TEST_SUITE_P(All, NarrowKernel, testing::ValuesIn(KERNELS),
                         testing::PrintToStringParamName());

} // namespace
} // namespace vorn::test
