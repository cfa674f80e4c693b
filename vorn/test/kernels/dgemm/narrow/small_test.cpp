#include "kernels/dgemm/narrow/thin.h"
#include "support/routine.h"
#include "support/sums.h"

namespace vorn::test {
namespace {

void run(Dgemm* routine, double alpha, const Stored& a, const Stored& b, double beta, Stored& c) {
    routine(&a.letter, &b.letter, &c.rows, &c.cols, &a.cols, &alpha, a.data(), &a.ld, b.data(),
            &b.ld, &beta, c.data(), &c.ld);
}

// One element of a product of random reals.
struct Element {
    const Stored &a, &b;
    i64 i, j;
    double alpha, beta, old;

    bool plain_a() const { return is_letter(a.letter, 'N'); }
    bool plain_b() const { return is_letter(b.letter, 'N'); }
    Terms terms() const { return terms_of(a, i, b, j); }
    double stored(double sum) const { return beta * old + alpha * sum; }

    // With `halves`, the last four products of each eight are summed apart.
    double updated(bool halves = false) const {
        double sum = beta * old, apart = 0;
        for (i64 p = 0; p < a.cols; ++p) {
            const bool is_apart = halves && p < a.cols / 8 * 8 && p % 8 >= 4;
            (is_apart ? apart : sum) += a(i, p) * (alpha * b(p, j));
            if (is_apart && p % 8 == 7)
                sum += std::exchange(apart, 0);
        }
        return sum;
    }
};

template <int Path>
double by_pairs(const Element& e, const Stored&) {
    if (e.plain_a())
        return e.updated();
    const Terms p = e.terms();
    if (!e.plain_b()) {
        double sum = 0;
        std::size_t l = 0;
        for (; l + 4 <= p.size(); l += 4)
            sum += p[l] + (p[l + 1] + (p[l + 2] + p[l + 3]));
        return e.stored(in_sequence({p.begin() + l, p.end()}, sum));
    }
    const bool first = e.j % 2 == 0 && e.j + 1 < e.b.cols;
    if (Path == 4)
        return e.stored(in_four_lanes(p, first ? 2 : 1));
    const int lead = Path == 2 && phase(e.a.data() + e.i * e.a.ld);
    return e.stored(first ? in_two_pairs(p, lead) : in_two_chains(p, lead, 0, 8));
}

template <bool Peels>
double by_four_rows(const Element& e, const Stored& c) {
    if (e.plain_a())
        return e.updated(Peels && e.i == 0 && phase(c.data() + e.j * c.ld));
    const int lead =
        Peels && phase(e.plain_b() ? e.b.data() + e.j * e.b.ld : e.a.data() + e.i * e.a.ld);
    const bool grouped = e.plain_b() && e.i < c.rows / 4 * 4;
    return e.stored(grouped ? in_two_chains(e.terms(), lead) : in_eight_chains(e.terms(), lead));
}

double by_blocks(const Element& e, const Stored& c) {
    const Terms p = e.terms();
    if (!e.plain_a() && e.plain_b()) {
        double lanes[4] = {};
        for (std::size_t l = 0; l < p.size(); ++l)
            lanes[l % 4] += p[l];
        return e.stored((lanes[0] + lanes[1]) + (lanes[2] + lanes[3]));
    }
    const bool odd_row_of_pair = c.rows % 2 && e.i == c.rows - 1 && e.j < c.cols / 2 * 2;
    const bool one = e.plain_a() ? e.j < c.cols / 4 * 4 || odd_row_of_pair : e.j < c.cols / 8 * 8;
    return e.stored(one ? in_sequence(p) : in_two_chains(p));
}

struct Small : Routine<Dgemm> {
    double (*element)(const Element&, const Stored& c);
    std::vector<const char*> letters = {"nN", "Nt", "Cn", "OT"};
    std::vector<double> betas = {0, -0.0, 1, 2};
    i64 size = 0; // the only m and k
};

Small direct(const char* name, Dgemm* call, const char* letters, double beta, i64 size = 0) {
    return {{name, call, feature::AVX}, by_blocks, {letters}, {beta}, size};
}

const Small SMALL[] = {
    {{"avx", vorn_blas_avx_dgemm_small, feature::AVX}, by_pairs<4>},
    {{"sse42", vorn_blas_sse42_dgemm_small, feature::SSE4_2}, by_pairs<3>},
    {{"ssse3", vorn_blas_ssse3_dgemm_small, feature::SSSE3}, by_pairs<2>},
    {{"generic", vorn_blas_generic_dgemm_small}, by_four_rows<true>},
    {{"repro", vorn_blas_repro_dgemm_small}, by_four_rows<false>},
    {{"direct", vorn_blas_avx_dgemm_direct_small, feature::AVX}, by_blocks},
    direct("nn_8x4_bx", vorn_blas_avx_dgemm_direct_nn_8x4_bx, "NN", 2),
    direct("nn_8x4_b0", vorn_blas_avx_dgemm_direct_nn_8x4_b0, "NN", 0),
    direct("nn_m6k6_bx", vorn_blas_avx_dgemm_direct_nn_m6k6_bx, "NN", 2, 6),
    direct("nn_m6k6_b0", vorn_blas_avx_dgemm_direct_nn_m6k6_b0, "NN", 0, 6),
    direct("nn_m9k9_b0", vorn_blas_avx_dgemm_direct_nn_m9k9_b0, "NN", 0, 9),
    direct("nn_m12k12_b0", vorn_blas_avx_dgemm_direct_nn_m12k12_b0, "NN", 0, 12),
    direct("nt_8x4_bx", vorn_blas_avx_dgemm_direct_nt_8x4_bx, "NT", 2),
    direct("nt_8x4_b0", vorn_blas_avx_dgemm_direct_nt_8x4_b0, "NT", 0),
    direct("tn_4x2_bx", vorn_blas_avx_dgemm_direct_tn_4x2_bx, "TN", 2),
    direct("tn_4x2_b0", vorn_blas_avx_dgemm_direct_tn_4x2_b0, "TN", 0),
    direct("tt_4x8_bx", vorn_blas_avx_dgemm_direct_tt_4x8_bx, "TT", 2),
    direct("tt_4x8_b0", vorn_blas_avx_dgemm_direct_tt_4x8_b0, "TT", 0),
};

class NarrowSmall : public OnRoutine<Small> {
protected:
    // check(a, b, c, beta), with odd and even leading dimensions and addresses.
    template <class Check>
    void for_shapes(std::vector<i64> ms, std::vector<i64> ns, std::vector<i64> ks, Check check) {
        if (routine.size)
            ms = ks = {routine.size};
        std::size_t turn = 0;
        const auto storage = [&](int period) {
            return Storage{i64(turn / period % 2), {16, turn / period / 2 % 2 * 8}};
        };
        for (const char* letters : routine.letters)
            for (const i64 m : ms)
                for (const i64 n : ns)
                    for (const i64 k : ks)
                        for (const double beta : routine.betas) {
                            ++turn;
                            Stored a(letters[0], m, k, storage(3)), b(letters[1], k, n, storage(5)),
                                c('N', m, n, storage(7));
                            ASSERT_TRUE(check(a, b, c, beta))
                                << letters << ", k " << k << ", beta " << beta;
                        }
    }
};

TEST_P(NarrowSmall, IsExactOnIntegers) {
    int turn = 0;
    const std::vector<i64> sizes{1, 2, 3, 6, 9, 12, 13, 25, 71};
    for_shapes(sizes, sizes, {0, 1, 2, 5, 9, 12, 64, 130, 257},
               [&](Stored& a, Stored& b, Stored& c, double beta) {
                   const double alpha = std::array{0, 1, -2}[++turn % 3];
                   a.fill(small_integers), b.fill(small_integers);
                   if (beta != 0)
                       c.fill(small_integers);
                   Stored expected = c;
                   plain_product(alpha, a, b, beta, expected);
                   run(routine.call, alpha, a, b, beta, c);
                   return equal(c, expected);
               });
}

TEST_P(NarrowSmall, SumsEachElementInItsOrder) {
    for_shapes(
        {1, 6, 15}, {1, 6, 15}, {1, 2, 6, 8, 9, 16, 17, 39},
        [&](Stored& a, Stored& b, Stored& c, double beta) {
            const double alpha = random_reals();
            beta *= 0.3;
            a.fill(random_reals), b.fill(random_reals), c.fill(random_reals);
            Stored expected = c;
            for (i64 j = 0; j < c.cols; ++j)
                for (i64 i = 0; i < c.rows; ++i)
                    expected.set(i, j, routine.element({a, b, i, j, alpha, beta, c(i, j)}, c));
            run(routine.call, alpha, a, b, beta, c);
            return same_bits(c, expected);
        });
}

INSTANTIATE_TEST_SUITE_P(All, NarrowSmall, testing::ValuesIn(SMALL),
                         testing::PrintToStringParamName());

// A 1 that is added to 2^53 alone is lost.
TEST(NarrowSmallOrders, ShowInTheOnesThatSurviveALargeProduct) {
    if (!processor().has(feature::AVX))
        GTEST_SKIP() << "this processor can't run path 4";
    const struct {
        Dgemm* routine;
        char transb;
        i64 m, n;
        double first, last; // element of C
    } cases[] = {{vorn_blas_repro_dgemm_small, 'N', 5, 1, 16, 24},
                 {vorn_blas_sse42_dgemm_small, 'N', 1, 2, 20, 12},
                 {vorn_blas_sse42_dgemm_small, 'T', 1, 2, 28, 28},
                 {vorn_blas_avx_dgemm_direct_small, 'N', 4, 2, 24, 24},
                 {vorn_blas_avx_dgemm_direct_small, 'T', 4, 8, 0, 0}};
    for (const auto& [routine, transb, m, n, first, last] : cases) {
        Stored a('T', m, 31), b(transb, 31, n), c('N', m, n);
        a.fill([] { return 1; }), b.fill([] { return 1; });
        for (i64 i = 0; i < m; ++i)
            a.set(i, 0, 0x1p53);
        run(routine, 1, a, b, 0, c);
        EXPECT_EQ(c(0, 0) - 0x1p53, first);
        EXPECT_EQ(c(m - 1, n - 1) - 0x1p53, last);
    }
}

const Routine<DgemmScale> SCALE[] = {{"avx", vorn_blas_avx_dgemm_scale_c, feature::AVX},
                                     {"sse42", vorn_blas_sse42_dgemm_scale_c, feature::SSE4_2},
                                     {"ssse3", vorn_blas_ssse3_dgemm_scale_c, feature::SSSE3},
                                     {"generic", vorn_blas_generic_dgemm_scale_c},
                                     {"repro", vorn_blas_repro_dgemm_scale_c}};

using NarrowScale = OnRoutine<Routine<DgemmScale>>;

TEST_P(NarrowScale, MultipliesOrClears) {
    for (const double beta : {0.0, -0.0, 0.3, NOT_A_NUMBER})
        for (const i64 m : {0, 1, 6, 19}) {
            Stored c('N', m, 3, {.gap = 1});
            if (beta != 0)
                c.fill(random_reals);
            Stored expected = c;
            plain_product(0, c, c, beta, expected);
            routine.call(&c.rows, &c.cols, &beta, c.data(), &c.ld);
            EXPECT_TRUE(same_bits(c, expected)) << beta;
        }
}

INSTANTIATE_TEST_SUITE_P(All, NarrowScale, testing::ValuesIn(SCALE),
                         testing::PrintToStringParamName());

// `call` is the routine for k = 1.
struct Tiny : Routine<Dgemm> {
    std::array<Dgemm*, 9> deeper;
    Dgemm* of(i64 k) const { return k == 1 ? call : deeper[k - 2]; }
};

const Tiny TINY[] = {
    {{"avx", vorn_blas_avx_dgemm_tiny_k1, feature::AVX},
     {vorn_blas_avx_dgemm_tiny_k2, vorn_blas_avx_dgemm_tiny_k3, vorn_blas_avx_dgemm_tiny_k4,
      vorn_blas_avx_dgemm_tiny_k5, vorn_blas_avx_dgemm_tiny_k6, vorn_blas_avx_dgemm_tiny_k7,
      vorn_blas_avx_dgemm_tiny_k8, vorn_blas_avx_dgemm_tiny_k9, vorn_blas_avx_dgemm_tiny_k10}},
    {{"sse42", vorn_blas_sse42_dgemm_tiny_k1, feature::SSE4_2},
     {vorn_blas_sse42_dgemm_tiny_k2, vorn_blas_sse42_dgemm_tiny_k3, vorn_blas_sse42_dgemm_tiny_k4,
      vorn_blas_sse42_dgemm_tiny_k5, vorn_blas_sse42_dgemm_tiny_k6, vorn_blas_sse42_dgemm_tiny_k7,
      vorn_blas_sse42_dgemm_tiny_k8, vorn_blas_sse42_dgemm_tiny_k9,
      vorn_blas_sse42_dgemm_tiny_k10}},
    {{"ssse3", vorn_blas_ssse3_dgemm_tiny_k1, feature::SSSE3},
     {vorn_blas_ssse3_dgemm_tiny_k2, vorn_blas_ssse3_dgemm_tiny_k3, vorn_blas_ssse3_dgemm_tiny_k4,
      vorn_blas_ssse3_dgemm_tiny_k5, vorn_blas_ssse3_dgemm_tiny_k6, vorn_blas_ssse3_dgemm_tiny_k7,
      vorn_blas_ssse3_dgemm_tiny_k8, vorn_blas_ssse3_dgemm_tiny_k9,
      vorn_blas_ssse3_dgemm_tiny_k10}},
};

using NarrowTiny = OnRoutine<Tiny>;

TEST_P(NarrowTiny, HasTheSameBitsOnEveryPath) {
    for (i64 k = 1; k <= 10; ++k)
        for (const char* letters : {"nN", "Nt", "Cn", "OT"})
            for (i64 m = 1; m <= 10; ++m)
                for (const double alpha : {1.0, 0.7}) {
                    const i64 n = m % 5 + 1;
                    Stored a(letters[0], m, k, {k % 2}), b(letters[1], k, n, {1}),
                        c('N', m, n, {1});
                    a.fill(random_reals), b.fill(random_reals), c.fill(random_reals);
                    Stored expected = c;
                    for (i64 j = 0; j < n; ++j)
                        for (i64 i = 0; i < m; ++i) {
                            const Element e{a, b, i, j, alpha, 1, c(i, j)};
                            expected.set(i, j,
                                         alpha == 1 || k == 1 ? e.updated()
                                                              : e.stored(in_sequence(e.terms())));
                        }
                    run(routine.of(k), alpha, a, b, 1, c);
                    ASSERT_TRUE(same_bits(c, expected))
                        << letters << ", k " << k << ", alpha " << alpha;
                }
}

TEST_P(NarrowTiny, FormsTheProductOnlyForBetaOne) {
    const struct {
        i64 k;
        double alpha, beta, factor;
    } cases[] = {{3, 0, 1, 1}, {3, -0.0, 0, 0}, {3, 0, 2, 2},
                 {0, 2, 3, 3}, {3, 2, 0, 1},    {3, 1, 2, 1}};
    for (const auto& [k, alpha, beta, factor] : cases) {
        Stored a('N', 7, k), b('N', k, 3), c('N', 7, 3, {1});
        c.fill(random_reals);
        Stored expected = c;
        plain_product(0, a, b, factor, expected);
        run(routine.of(3), alpha, a, b, beta, c);
        EXPECT_TRUE(same_bits(c, expected))
            << "k " << k << ", alpha " << alpha << ", beta " << beta;
    }
}

INSTANTIATE_TEST_SUITE_P(All, NarrowTiny, testing::ValuesIn(TINY),
                         testing::PrintToStringParamName());

} // namespace
} // namespace vorn::test
