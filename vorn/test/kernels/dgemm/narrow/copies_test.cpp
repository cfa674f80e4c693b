#include "kernels/dgemm/narrow/routines.h"
#include "layouts.h"
#include "support/routine.h"

namespace vorn::test {
namespace {

using namespace layout;
using narrow::PanelCopy;

template <narrow::DenseCopy* Copy>
void dense(const i64* rows, const i64* cols, const double* x, const i64* ld, double* panel,
           const i64*, const double* alpha) {
    Copy(rows, cols, x, ld, panel, alpha);
}

template <narrow::UnscaledCopy* Copy>
void unscaled(const i64* rows, const i64* cols, const double* x, const i64* ld, double* panel,
              const i64*, const double*) {
    Copy(rows, cols, x, ld, panel);
}

// The copies that write one layout: for a source that isn't transposed, and for one that is.
struct Copies {
    const char* name;
    Features needs;
    const Layout& layout;
    std::vector<PanelCopy*> plain, transposed;

    friend std::ostream& operator<<(std::ostream& out, const Copies& c) { return out << c.name; }
};

// clang-format off
const Copies OF_A[] = {
    {"avx", feature::AVX, AVX_A, {vorn_blas_avx_dgemm_copyan}, {vorn_blas_avx_dgemm_copyat}},
    {"sse42", feature::SSE4_2, SSE42_A,
     {vorn_blas_sse42_dgemm_copyan}, {vorn_blas_sse42_dgemm_copyat}},
    {"ssse3", feature::SSSE3, FILLED_FOURS,
     {vorn_blas_ssse3_dgemm_copyan, vorn_blas_ssse3_dgemm_copyan_sse41},
     {vorn_blas_ssse3_dgemm_copyat, vorn_blas_ssse3_dgemm_copyat_sse41}},
    {"whole_strips", feature::SSSE3, WHOLE_FOURS,
     {vorn_blas_ssse3_dgemm_copy_scaled, vorn_blas_ssse3_dgemm_copy_scaled_sse41,
      vorn_blas_generic_dgemm_copy_scaled}, {}},
    {"generic", 0, GENERIC_A, {dense<vorn_blas_generic_dgemm_copyan>},
     {dense<vorn_blas_generic_dgemm_copyat>, dense<vorn_blas_repro_dgemm_copyat>}},
    {"fam10h", feature::SSE3, FILLED_FOURS, {vorn_blas_generic_dgemm_copyan_fam10h},
     {vorn_blas_generic_dgemm_copyat_fam10h, vorn_blas_repro_dgemm_copyat_fam10h}},
    {"zen", feature::AVX, ZEN_A,
     {dense<vorn_blas_generic_dgemm_copyan_bdz>, dense<vorn_blas_repro_dgemm_copyan_bdz>},
     {dense<vorn_blas_generic_dgemm_copyat_bdz>}}};

const Copies OF_B[] = {
    {"avx", feature::AVX, AVX_B, {vorn_blas_avx_dgemm_copybn}, {vorn_blas_avx_dgemm_copybt}},
    {"sse42", feature::SSE4_2, SSE42_B,
     {vorn_blas_sse42_dgemm_copybn}, {vorn_blas_sse42_dgemm_copybt}},
    {"ssse3", feature::SSSE3, EXACT_FOURS,
     {vorn_blas_ssse3_dgemm_copybn}, {vorn_blas_ssse3_dgemm_copybt}},
    {"sse41", feature::SSSE3, EVEN_FOURS,
     {vorn_blas_ssse3_dgemm_copybn_sse41}, {vorn_blas_ssse3_dgemm_copybt_sse41}},
    {"generic", 0, GENERIC_B,
     {unscaled<vorn_blas_generic_dgemm_copybn>, unscaled<vorn_blas_repro_dgemm_copybn>},
     {unscaled<vorn_blas_generic_dgemm_copybt>}},
    {"fam10h", feature::SSE3, EXACT_FOURS,
     {vorn_blas_generic_dgemm_copybn_fam10h, vorn_blas_repro_dgemm_copybn_fam10h},
     {vorn_blas_generic_dgemm_copybt_fam10h, vorn_blas_repro_dgemm_copybt_fam10h}},
    {"zen", feature::AVX, ZEN_B,
     {dense<vorn_blas_generic_dgemm_copybn_bdz>, dense<vorn_blas_repro_dgemm_copybn_bdz>},
     {dense<vorn_blas_generic_dgemm_copybt_bdz>}}};
// clang-format on

class NarrowCopies : public OnRoutine<Copies> {
protected:
    // Without alpha the operand is B.
    void expect_their_layout(const double* alpha) const {
        for (const char letter : {'N', 'T'})
            for (PanelCopy* copy : letter == 'N' ? routine.plain : routine.transposed)
                for (const i64 lines : {0, 1, 2, 3, 4, 6, 7, 9, 13, 15, 20, 24, 28})
                    for (const i64 depth : {0, 1, 4, 5, 11}) {
                        Stored x(letter, alpha ? lines : depth, alpha ? depth : lines, {lines % 3});
                        x.fill(random_reals);
                        const Stored expected =
                            alpha ? routine.layout.of_a(x, *alpha) : routine.layout.of_b(x);
                        const Stored panel('N', expected.rows, 1);
                        const i64 stride = routine.layout.stride(depth);
                        copy(&x.rows, &x.cols, x.data(), &x.ld, panel.data(), &stride, alpha);
                        ASSERT_TRUE(same_bits(panel, expected))
                            << letter << ", " << lines << " lines, depth " << depth;
                    }
    }
};

using NarrowCopiesOfA = NarrowCopies;
using NarrowCopiesOfB = NarrowCopies;

TEST_P(NarrowCopiesOfA, WriteTheirLayoutTimesAlpha) {
    for (const double alpha : {1.0, -0.3})
        expect_their_layout(&alpha);
}

TEST_P(NarrowCopiesOfB, WriteTheirLayout) {
    expect_their_layout(nullptr);
}

INSTANTIATE_TEST_SUITE_P(All, NarrowCopiesOfA, testing::ValuesIn(OF_A),
                         testing::PrintToStringParamName());
INSTANTIATE_TEST_SUITE_P(All, NarrowCopiesOfB, testing::ValuesIn(OF_B),
                         testing::PrintToStringParamName());

// The tests' own layouts, against a panel that was worked out by hand.
TEST(NarrowLayout, PutsTheLastColumnsDirectlyBehindFour) {
    const Stored panel = SSE42_B.panel(13, 2, [](i64 j, i64 p) { return 100 * (p + 1) + j; });
    const double x = NOT_A_NUMBER;
    // clang-format off
    const double cells[] = {
        100, 101, 102, 103, 104, 105, 106, 107,   200, 201, 202, 203, 204, 205, 206, 207,
        0, 0, 0, 0, 0, 0, 0, 0,   0, 0, 0, 0, 0, 0, 0, 0,   x, x, x, x, x, x,
        108, 109, 110, 111,   208, 209, 210, 211,   0, 0, 0, 0,   0, 0, 0, 0,
        112, 0,   212, 0,   0, 0,   0, 0};
    // clang-format on
    Stored expected('N', std::size(cells), 1);
    expected.fill([next = cells]() mutable { return *next++; });
    ASSERT_EQ(panel.rows, expected.rows);
    EXPECT_TRUE(same_bits(panel, expected));
}

} // namespace
} // namespace vorn::test
