#include "fixture.h"
#include "kernels/level2/routines.h"
#include "level3/dgemv.h"

namespace vorn::test {
namespace {

using namespace narrow;

TEST(GenericBlocking, FollowsTheShape) {
    const auto zen = vorn_blas_generic_dgemm_zen_blocking,
               fam10h = vorn_blas_generic_dgemm_fam10h_blocking;
    const struct {
        FamilyBlocking* routine;
        Shape product, blocks, given = {};
    } cases[] = {{plain_blocking, {100, 7, 200}, {512, 7, 100}},
                 {plain_blocking, {100, 10000, 300}, {512, 4992, 128}},
                 {plain_blocking, {6000, 3999, 10}, {512, 3999, 128}},
                 {plain_blocking, {6000, 4000, 16}, {1536, 4000, 128}},
                 {plain_blocking, {6000, 6000, 32}, {1024, 4992, 128}},
                 {plain_blocking, {6000, 6000, 135}, {768, 4992, 64}},
                 {plain_blocking, {6000, 6000, 256}, {512, 4992, 128}},
                 {zen, {25, 2, 131}, {36, 4, 132}},
                 {zen, {600, 6000, 300}, {504, 5000, 150}},
                 {zen, {600, 6, 600}, {24, 6, 256}, {24, 0, 0}},
                 {fam10h, {5, 6, 257}, {8, 6, 128}},
                 {fam10h, {130, 400, 300}, {128, 384, 152}}};
    for (const auto& [routine, product, expected, given] : cases) {
        Shape blocks = given, units;
        routine(&product.m, &product.n, &product.k, &blocks.m, &blocks.n, &blocks.k, &units.m,
                &units.n, &units.k);
        EXPECT_EQ(blocks, expected) << product;
        EXPECT_EQ(units, (routine == zen      ? Shape{12, 4, 2}
                          : routine == fam10h ? Shape{4, 4, 4}
                                              : Shape{2, 12, 4}));
    }
}

struct Panels {
    Panels(FamilyAlloc* alloc, Shape blocks) {
        alloc(&blocks.m, &blocks.n, &blocks.k, &block, &a, &b, &work);
    }
    ~Panels() { vorn_blas_generic_dgemm_zen_free(block); }

    i64 behind_a(double* panel) const { return (panel - a) * sizeof(double); }

    void* block;
    double *a, *b, *work;
};

TEST(GenericBuffers, HaveTheirSizesAndPlaces) {
    start_afresh();
    const MemoryWatch watch;
    const Shape blocks{12, 20, 100}; // 9600 bytes of A and 16000 of B

    const Panels zen(vorn_blas_generic_dgemm_zen_alloc, blocks);
    EXPECT_EQ(static_cast<void*>(zen.a), align_up(zen.block, 4096));
    EXPECT_EQ(zen.behind_a(zen.b), 12288);
    EXPECT_EQ(zen.work, nullptr);
    EXPECT_EQ(Panels(vorn_blas_generic_dgemm_zen_alloc, {12, 0, 100}).block, nullptr);

    const Panels fam10h(vorn_blas_generic_dgemm_fam10h_alloc, blocks);
    EXPECT_EQ(static_cast<void*>(fam10h.a), align_up(fam10h.block, 4096));
    EXPECT_EQ(fam10h.behind_a(fam10h.work), 9600 + 256);
    EXPECT_EQ(fam10h.behind_a(fam10h.b), 20480);

    const Panels plain(plain_alloc, blocks);
    const auto number = [](void* address) { return reinterpret_cast<std::uintptr_t>(address); };
    const auto base = number(plain.block);
    EXPECT_EQ(number(plain.a), base / 4096 * 4096 + 4096);
    EXPECT_EQ(number(plain.work), (base + 9600 + 8704) / 128 * 128 + 640);
    EXPECT_EQ(number(plain.b), (base + 9600 + 8704 + 19200 + 768) / 4096 * 4096 + 4096);

    EXPECT_EQ(watch.sizes(), (std::vector<std::size_t>{25600 + 16896, 25600 + 6400 + 21760,
                                                       25600 + 19200 + 18176}));
}

struct GenericDriver {
    const Driver& driver;
    Shape least;
    vorn_dgemv_kernel_type* dgemv = nullptr; // without it the kernel takes all rows and columns

    friend void PrintTo(const GenericDriver& d, std::ostream* out) { *out << d.driver.name; }
};

const GenericDriver GENERIC_DRIVERS[] = {
    {driver_named("generic"), {2, 2, 2}, vorn_blas_generic_dgemv_kernel},
    {driver_named("generic_zen"), {12, 4, 2}, vorn_blas_generic_dgemv_kernel},
    {driver_named("generic_fam10h"), {3, 5, 5}},
    {driver_named("repro"), {2, 2, 2}, vorn_blas_repro_dgemv_kernel},
    {driver_named("repro_zen"), {12, 4, 2}, vorn_blas_repro_dgemv_kernel},
    {driver_named("repro_fam10h"), {3, 5, 5}}};

class GenericRoad : public testing::TestWithParam<GenericDriver> {
protected:
    void SetUp() override { force(driver.setup); }

    const Driver& driver = GetParam().driver;
};

TEST_P(GenericRoad, PacksFromTheLeastShapeOn) {
    const auto [m, n, k] = GetParam().least;
    const MemoryWatch watch;
    for (const Shape shape : {Shape{m - 1, 100, 100}, {100, n - 1, 100}, {100, 100, k - 1}}) {
        const Case product("TN", shape, 0.3, 1, random_reals);
        EXPECT_TRUE(same_bits(product.result_of(driver.xdgemm), product.result_of(driver.small)))
            << shape;
    }
    EXPECT_EQ(watch.requests().size(), 0u);
    Case("NN", {m, n, k}, 1, 1).result_of(driver.xdgemm);
    EXPECT_EQ(watch.requests().size(), 1u);
}

// Of 25 x 7, the last row goes to the small routine block after block, and the last three columns
// to DGEMV.
TEST_P(GenericRoad, GivesTheEdgesAway) {
    const Case product("TN", {25, 7, 300}, 0.3, 1, random_reals, {1, {16, 8}});
    Stored expected = product.c;
    const Product whole = product.onto(expected);
    if (vorn_dgemv_kernel_type* dgemv = GetParam().dgemv) {
        whole.rows(0, 24).columns(0, 4).give_to(driver.xdgemm);
        for (i64 p = 0; p < whole.k; p += driver.block_of_300)
            whole.rows(24, 1).columns(0, 4).steps(p, driver.block_of_300).give_to(driver.small);
        const i64 one = 1;
        for (i64 j = 4; j < 7; ++j)
            dgemv("T", &whole.k, &whole.m, &whole.alpha, whole.a, &whole.lda,
                  whole.b + j * whole.ldb, &one, &whole.beta, whole.c + j * whole.ldc, &one, 1);
    } else { // the edges have the bits that they would have in a full tile
        for (const Product& part : {whole.rows(0, 21), whole.rows(21, 4)})
            part.give_to(driver.xdgemm);
    }
    EXPECT_TRUE(same_bits(product.result_of(driver.xdgemm), expected));
}

TEST_P(GenericRoad, DependsOnAddressesUnlessReproducible) {
    bool all_same = true;
    for (const char* letters : {"NN", "NT", "TN", "TT"})
        for (const Shape shape : {Shape{1, 9, 40}, {25, 1, 40}, {25, 7, 40}}) {
            const Case aligned(letters, shape, 0.3, 0.7, random_reals, {1, {16, 0}});
            Case moved(letters, shape, 0.3, 0.7, random_reals, {1, {16, 8}});
            for (const auto x : {&Case::a, &Case::b, &Case::c})
                for (i64 j = 0; j < (moved.*x).cols; ++j)
                    for (i64 i = 0; i < (moved.*x).rows; ++i)
                        (moved.*x).set(i, j, (aligned.*x)(i, j));
            all_same &=
                bool(same_bits(moved.result_of(driver.xdgemm), aligned.result_of(driver.xdgemm)));
        }
    EXPECT_EQ(all_same, std::string(driver.name).starts_with("repro"));
}

INSTANTIATE_TEST_SUITE_P(All, GenericRoad, testing::ValuesIn(GENERIC_DRIVERS),
                         testing::PrintToStringParamName());

// Here vorn_blas_xdgemv leads to a fused kernel, so the bits tell it from the reproducible one.
TEST(ReproRoad, GivesTheLastColumnsToTheDgemvDriver) {
    VORN_FORCE(setup::AVX2);
    const Case product("NN", {25, 3, 40}, 0.3, 1, random_reals);
    Stored expected = product.c;
    const Product p = product.onto(expected);
    const i64 one = 1;
    for (i64 j = 0; j < p.n; ++j)
        vorn_blas_xdgemv("N", &p.m, &p.k, &p.alpha, p.a, &p.lda, p.b + j * p.ldb, &one, &p.beta,
                         p.c + j * p.ldc, &one);
    EXPECT_TRUE(same_bits(product.result_of(vorn_blas_repro_xdgemm), expected));
}

} // namespace
} // namespace vorn::test
