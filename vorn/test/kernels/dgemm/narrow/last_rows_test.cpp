#include "kernels/dgemm/narrow/thin.h"
#include "support/routine.h"
#include "support/sums.h"

namespace vorn::test {
namespace {

struct LastRows : Routine<DgemmLastRows> {
    i64 a_width, b_width;
    std::array<i64, 4> last_widths; // of the strip of B's last 1, 2 or 3 columns
    bool peels;
};

const LastRows LAST_ROWS[] = {
    {{"sse42", vorn_blas_sse42_dgemm_kernel_mtail, feature::SSE4_2}, 2, 8, {0, 2, 2, 4}, false},
    {{"ssse3", vorn_blas_ssse3_dgemm_kernel_mtail, feature::SSSE3}, 4, 4, {0, 1, 2, 3}, true},
    {{"sse41", vorn_blas_ssse3_dgemm_kernel_mtail_sse41, feature::SSSE3},
     4,
     4,
     {0, 2, 2, 4},
     true}};

class NarrowLastRows : public OnRoutine<LastRows> {
protected:
    Stored strip(i64 m, i64 k) const { return {'N', m, k, {routine.a_width - m}}; }

    // All that isn't an element of B is NaN.
    std::vector<double> packed(const Stored& b, i64 stride) const {
        const i64 k = b.rows, n = b.cols, full = routine.b_width;
        std::vector<double> panel((n / full + 1) * stride, NOT_A_NUMBER);
        for (i64 j = 0; j < n; ++j) {
            const bool in_full = j < n / full * full, in_last = j >= n / 4 * 4;
            const i64 width = in_full ? full : in_last ? routine.last_widths[n % 4] : 4;
            const i64 place = j / full * stride + (in_last && n % full >= 4 ? 4 * k : 0);
            for (i64 p = 0; p < k; ++p)
                panel[place + p * width + j % (in_full ? full : 4)] = b(p, j);
        }
        return panel;
    }

    void run(const Stored& a, const Stored& b, double beta, Stored& c, std::int32_t mode) const {
        const i64 stride = routine.b_width * b.rows + 6;
        const auto panel = packed(b, stride);
        routine.call(nullptr, mode == 2 ? nullptr : &b.letter, &c.rows, &c.cols, &a.cols, nullptr,
                     a.data(), nullptr, mode == 2 ? panel.data() : b.data(),
                     mode == 2 ? &stride : &b.ld, &beta, c.data(), &c.ld, mode);
    }

    double sum(const Stored& a, i64 i, const Stored& b, i64 j, std::int32_t mode) const {
        const Terms terms = terms_of(a, i, b, j);
        const bool grouped = j < b.cols / 4 * 4;
        int lead = 0;
        if (routine.peels && mode != 2 && b.letter == 'n') {
            if (reinterpret_cast<std::uintptr_t>(b.data()) % 8 != 0)
                return in_sequence(terms);
            lead = phase(b.data() + (grouped ? j | 3 : j) * b.ld);
        }
        if (grouped)
            return in_two_chains(terms, lead);
        if (a.rows == 1)
            return in_eight_chains(terms, lead);
        return a.rows == 2 && i == 0 ? in_two_pairs(terms, lead) : in_two_chains(terms, lead, 0, 8);
    }
};

TEST_P(NarrowLastRows, SumEachElementInItsOrder) {
    const struct {
        std::int32_t mode;
        char transb;
        std::size_t offset;
    } forms[] = {{2, 'n', 0}, {3, 'n', 0}, {0, 'n', 8}, {3, 'n', 4}, {3, 'O', 8}};
    for (const auto& [mode, transb, offset] : forms)
        for (i64 m = 1; m < routine.a_width; ++m)
            for (const i64 n : {1, 2, 3, 6, 9, 12, 13, 23})
                for (const i64 k : {0, 1, 2, 3, 8, 9, 12, 28})
                    for (const double beta : {-0.0, 2.0}) {
                        Stored a = strip(m, k), b(transb, k, n, {n % 2, {16, offset}}),
                               c('N', m, n, {1});
                        a.fill(random_reals), b.fill(random_reals);
                        if (beta != 0)
                            c.fill(random_reals);
                        Stored expected = c;
                        for (i64 j = 0; j < n; ++j)
                            for (i64 i = 0; i < m; ++i)
                                expected.set(i, j,
                                             sum(a, i, b, j, mode) + (beta == 0 ? 0 : c(i, j)));
                        run(a, b, beta, c, mode);
                        ASSERT_TRUE(same_bits(c, expected))
                            << "mode " << mode << ", " << transb << " at " << offset << ", k " << k;
                    }
}

INSTANTIATE_TEST_SUITE_P(All, NarrowLastRows, testing::ValuesIn(LAST_ROWS),
                         testing::PrintToStringParamName());

// A 1 that is added to 2^53 alone is lost.
TEST(NarrowLastRowsOrders, DifferBetweenTwoEqualRows) {
    if (!processor().has(feature::SSSE3))
        GTEST_SKIP() << "this processor can't run path 2";
    Stored a('N', 2, 31, {2}), b('T', 31, 1), c('N', 2, 1);
    a.fill([] { return 1; });
    b.fill([] { return 1; }).set(0, 0, 0x1p53);
    const double beta = 0;
    vorn_blas_ssse3_dgemm_kernel_mtail(nullptr, &b.letter, &c.rows, &c.cols, &a.cols, nullptr,
                                       a.data(), nullptr, b.data(), &b.ld, &beta, c.data(), &c.ld,
                                       3);
    EXPECT_EQ(c(0, 0) - 0x1p53, 20);
    EXPECT_EQ(c(1, 0) - 0x1p53, 12);
}

} // namespace
} // namespace vorn::test
