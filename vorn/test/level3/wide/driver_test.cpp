#include "fixture.h"
#include "support/tile_sum.h"

#include <cmath>
#include <set>

namespace vorn::test {
namespace {

using wide::Call;
using wide::Road;

struct RoadCase {
    int path;
    Call call;
    Road road;
};

const RoadCase ROADS[] = {
    {7, {'N', 'N', 0, 5, -1, NOT_A_NUMBER}, Road::none},
    {7, {'N', 'N', 5, 5, 5, 0, 1}, Road::none},
    {7, {'N', 'N', 5, 2, 5, -0.0, 0}, Road::scaling},
    {7, {'t', 'n', 400, 3, 5}, Road::tn_dot},
    {7, {'T', 'N', 7, 4, 5}, Road::small},
    {7, {'C', 'N', 400, 3, 5}, Road::packed},
    {7, {'C', 'T', 400, 3, 5}, Road::small},
    {7, {'T', 'T', 100, 9, 101}, Road::unpacked},
    {7, {'N', 'N', 1, 2, 1, NOT_A_NUMBER}, Road::two_columns},
    {7, {'N', 'N', 9, 2, 0}, Road::unpacked},
    {7, {'N', 'T', 192, 192, 1}, Road::packed},
    {7, {'N', 'T', 191, 192, 1}, Road::unpacked},
    {7, {'N', 'N', 1, 2, 1, 1, 1, true}, Road::packed},
    {6, {'T', 'N', 9, 7, 9}, Road::tn_dot},
    {6, {'T', 'N', 9, 8, 9}, Road::unpacked},
    {6, {'T', 'N', 7, 8, 9}, Road::small},
    {6, {'T', 'T', 48, 27, 9}, Road::small},
    {6, {'T', 'T', 48, 28, 9}, Road::packed},
    {6, {'T', 'T', 47, 28, 9}, Road::unpacked},
    {6, {'N', 'T', 50, 100, 9}, Road::packed},
    {6, {'N', 'N', 50, 100, 9}, Road::unpacked},
    {6, {'N', 'N', 500, 2, 10}, Road::unpacked},
    {6, {'N', 'N', 501, 2, 99}, Road::two_columns},
    {6, {'N', 'N', 501, 2, 100}, Road::unpacked},
    {6, {'N', 'N', 1, 1, 1, 1, 1, true}, Road::packed},
    {5, {'N', 'N', 12, 5, 12, 0, 0}, Road::unpacked},
    {5, {'N', 'N', 12, 5, 12, 0, 2}, Road::scaling},
    {5, {'N', 'N', 6, 1000, 6}, Road::six_by_six},
    {5, {'T', 'N', 6, 1000, 6}, Road::unpacked},
    {5, {'N', 'N', 100, 10, 128}, Road::unpacked},
    {5, {'N', 'N', 101, 10, 128}, Road::packed},
    {5, {'N', 'N', 101, 10, 129}, Road::unpacked},
    {5, {'N', 'N', 101, 3, 3}, Road::unpacked},
    {5, {'N', 'N', 101, 3, 4}, Road::small},
    {5, {'N', 'N', 72, 72, 6}, Road::packed},
    {5, {'N', 'N', 72, 71, 6}, Road::unpacked},
    {5, {'T', 'N', 56, 56, 6}, Road::packed},
    {5, {'T', 'N', 55, 56, 6}, Road::unpacked},
    {5, {'N', 'N', 6, 1, 6, 1, 1, true}, Road::packed},
};

TEST(WideRoad, FollowsEachPathsThresholds) {
    for (const RoadCase& row : ROADS)
        EXPECT_EQ(wide_path(row.path).road(row.call), row.road) << "row " << &row - ROADS;
}

void multiply(Dgemm* xdgemm, double alpha, const Stored& a, const Stored& b, double beta,
              Stored& c) {
    xdgemm(&a.letter, &b.letter, &c.rows, &c.cols, &a.cols, &alpha, a.data(), &a.ld, b.data(),
           &b.ld, &beta, c.data(), &c.ld);
}

testing::AssertionResult is_exact(Dgemm* xdgemm, const Call& call) {
    Stored a(call.transa, call.m, call.k, {.gap = 1}), b(call.transb, call.k, call.n, {.gap = 2}),
        c('N', call.m, call.n, {.gap = 3});
    if (call.alpha != 0)
        a.fill(small_integers), b.fill(small_integers);
    if (call.beta != 0)
        c.fill(small_integers);
    Stored expected = c;
    plain_product(call.alpha, a, b, call.beta, expected);
    multiply(xdgemm, call.alpha, a, b, call.beta, c);
    return equal(c, expected) << ", k " << call.k << ", letters " << call.transa << call.transb
                              << ", alpha " << call.alpha << ", beta " << call.beta;
}

using WideDriver = OnWidePath;

TEST_P(WideDriver, IsExactOnEveryRoad) {
    const std::array<i64, 3> shapes[] = {{7, 3, 33},    {503, 2, 7},  {6, 7, 6},   {12, 5, 12},
                                         {7, 4, 5},     {105, 3, 5},  {31, 29, 0}, {193, 197, 0},
                                         {193, 197, 5}, {37, 13, 400}};
    std::set<Road> roads;
    for (const auto [m, n, k] : shapes)
        for (const char transa : {'N', 't', 'C'})
            for (const char transb : {'n', 'T', 'c'})
                for (const double alpha : {0.0, 1.0, -2.0, NOT_A_NUMBER})
                    for (const double beta : {0.0, 1.0, 0.5}) {
                        const Call call{transa, transb, m, n, k, alpha, beta};
                        roads.insert(path.road(call));
                        ASSERT_TRUE(is_exact(path.xdgemm, call));
                    }
    EXPECT_EQ(roads.size(), path.setup.path == 5 ? 6u : 7u);
}

TEST_P(WideDriver, IsExactBeyondEveryBlockSize) {
    const std::array<i64, 3> shapes[] = {
        {6100, 11, 3}, {5030, 200, 2}, {5, 800, 4}, {197, 201, 401}};
    for (const auto [m, n, k] : shapes)
        for (const char letter : {'N', 'T'})
            EXPECT_TRUE(is_exact(path.xdgemm, {letter, letter, m, n, k, -2, 0}));
}

TEST_P(WideDriver, ANegativeDepthOnlyScalesOnThePackedRoad) {
    const i64 size = 193, k = -1;
    const double alpha = 1;
    ASSERT_EQ(path.road({'N', 'N', size, size, k}), Road::packed);
    for (const double beta : {0.0, 1.0, 0.5}) {
        Stored c('N', size, size);
        Stored expected = c.fill(small_integers);
        plain_product(0, {'N', size, 0}, {'N', 0, size}, beta, expected);
        path.xdgemm("N", "N", &size, &size, &k, &alpha, nullptr, &size, nullptr, &size, &beta,
                    c.data(), &c.ld);
        EXPECT_TRUE(equal(c, expected)) << "beta " << beta;
    }
}

TEST(WideUnpackedRoad, HalvesItsLastKBlocks) {
    VORN_FORCE(setup::AVX512);
    Stored a('N', 100, 800), b('N', 800, 130), c('N', 100, 130);
    a.fill(random_reals), b.fill(random_reals), c.fill(random_reals);
    const double alpha = random_reals(), beta = random_reals();
    Stored expected = c;
    for (i64 j = 0; j < c.cols; ++j)
        for (i64 i = 0; i < c.rows; ++i) {
            const auto block = [&](i64 first, i64 k) {
                return alpha * tile_sum(a, i, b, j, {}, first, k);
            };
            expected.set(
                i, j, std::fma(beta, c(i, j), block(0, 384)) + block(384, 208) + block(592, 208));
        }
    multiply(vorn_blas_avx512_xdgemm, alpha, a, b, beta, c);
    EXPECT_TRUE(same_bits(c, expected));
}

testing::AssertionResult has_the_same_bits_in_blocks(Dgemm* xdgemm) {
    const i64 size = 200, k = 800;
    Stored a('N', size, k), b('N', k, size), whole('N', size, size);
    a.fill(random_reals), b.fill(random_reals), whole.fill(random_reals);
    Stored in_blocks = whole;
    const double alpha = random_reals(), beta = random_reals();
    multiply(xdgemm, alpha, a, b, beta, whole);
    for (i64 j = 0, n = 5; j < size; j += n)
        for (i64 i = 0; i < size; i += 13) {
            const i64 m = std::min<i64>(13, size - i);
            xdgemm("N", "N", &m, &n, &k, &alpha, a.data() + i, &size, b.data() + j * k, &k, &beta,
                   in_blocks.data() + i + j * size, &size);
        }
    return same_bits(in_blocks, whole);
}

TEST_P(WideDriver, BitsDependOnTheShapeOfTheCall) {
    EXPECT_FALSE(has_the_same_bits_in_blocks(path.xdgemm));
}

using WideStrict = testing::TestWithParam<WidePath>;

TEST_P(WideStrict, BitsDontDependOnTheShapeOfTheCall) {
    VORN_FORCE(GetParam().setup, {{"VORN_REPRO", "AUTO,STRICT"}});
    EXPECT_TRUE(has_the_same_bits_in_blocks(GetParam().xdgemm));
}

INSTANTIATE_TEST_SUITE_P(Path, WideDriver, testing::ValuesIn(WIDE_PATHS), SetupName());
INSTANTIATE_TEST_SUITE_P(Path, WideStrict, testing::ValuesIn(WIDE_PATHS), SetupName());

} // namespace
} // namespace vorn::test
