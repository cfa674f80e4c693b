#include "../dgemm/wide/fixture.h"
#include "kernels/triangular/tile_kernels.h"
#include "models/reciprocal.h"

#include <cmath>
#include <cstring>

namespace vorn::test {
namespace {

struct TileKernels {
    int path;
    bool splits_sums;
    TriangularKernel *dtrsm[4], *dtrmm[4];
};

const TileKernels TILE_KERNELS[] = {
    {7,
     false,
     {vorn_blas_avx512_dtrsm_kernel_1, vorn_blas_avx512_dtrsm_kernel_2,
      vorn_blas_avx512_dtrsm_kernel_3, vorn_blas_avx512_dtrsm_kernel_4},
     {vorn_blas_avx512_dtrmm_kernel_1, vorn_blas_avx512_dtrmm_kernel_2,
      vorn_blas_avx512_dtrmm_kernel_3, vorn_blas_avx512_dtrmm_kernel_4}},
    {6,
     false,
     {vorn_blas_avx512_zep_dtrsm_kernel_1, vorn_blas_avx512_zep_dtrsm_kernel_2,
      vorn_blas_avx512_zep_dtrsm_kernel_3, vorn_blas_avx512_zep_dtrsm_kernel_4},
     {vorn_blas_avx512_zep_dtrmm_kernel_1, vorn_blas_avx512_zep_dtrmm_kernel_2,
      vorn_blas_avx512_zep_dtrmm_kernel_3, vorn_blas_avx512_zep_dtrmm_kernel_4}},
    {5,
     true,
     {vorn_blas_avx2_dtrsm_kernel_1, vorn_blas_avx2_dtrsm_kernel_2, vorn_blas_avx2_dtrsm_kernel_3,
      vorn_blas_avx2_dtrsm_kernel_4},
     {vorn_blas_avx2_dtrmm_kernel_1, vorn_blas_avx2_dtrmm_kernel_2, vorn_blas_avx2_dtrmm_kernel_3,
      vorn_blas_avx2_dtrmm_kernel_4}},
    {5,
     false,
     {vorn_blas_avx2_dtrsm_kernel_1_strict, vorn_blas_avx2_dtrsm_kernel_2_strict,
      vorn_blas_avx2_dtrsm_kernel_3_strict, vorn_blas_avx2_dtrsm_kernel_4_strict},
     {vorn_blas_avx2_dtrmm_kernel_1_strict, vorn_blas_avx2_dtrmm_kernel_2_strict,
      vorn_blas_avx2_dtrmm_kernel_3_strict, vorn_blas_avx2_dtrmm_kernel_4_strict}}};

double reals_and_zeros() {
    const double x = random_reals();
    return small_integers() == 0 ? std::copysign(0.0, x) : x;
}

// One call of a kernel on matrices, element by element. NaN stands wherever it may not read.
struct Model {
    const WideKernels& path;
    bool splits_sums;
    Variant variant;
    i64 m, n, offset, spare_steps;

    const bool left = variant.left(), before = variant.before();
    const i64 lines = left ? m : n, k = offset + lines + spare_steps;
    const i64 first_diagonal = variant.solve && !before ? spare_steps : offset;
    Stored a{'N', m, k}, b{'N', k, n}, c{'N', m, n, {.gap = 1}};

    void fill() {
        const i64 end_diagonal = first_diagonal + lines;
        const auto uses = [&](bool of_triangle, i64 line, i64 step) {
            if (of_triangle)
                return before ? step <= first_diagonal + line : step >= first_diagonal + line;
            if (variant.solve)
                return before ? step < first_diagonal : step >= end_diagonal;
            return before ? step < end_diagonal : step >= first_diagonal;
        };
        for (i64 step = 0; step < k; ++step) {
            for (i64 i = 0; i < m; ++i)
                if (uses(left, i, step))
                    a.set(i, step, reals_and_zeros());
            for (i64 j = 0; j < n; ++j)
                if (uses(!left, j, step))
                    b.set(step, j, reals_and_zeros());
        }
        if (variant.solve)
            c.fill(reals_and_zeros);
    }

    void run() {
        const bool backward = variant.solve && !before;
        for (i64 i = 0; i < m; ++i)
            for (i64 j = 0; j < n; ++j)
                backward ? compute(m - 1 - i, n - 1 - j) : compute(i, j);
    }

    void compute(i64 i, i64 j) {
        const i64 rows = strip_size(i, m, path.m_r), cols = strip_size(j, n, path.n_r);
        const i64 line = left ? i : j, size = left ? rows : cols, full = left ? path.m_r : path.n_r;
        const i64 own = first_diagonal + line;
        const i64 front = own - line % full % size, back = front + size; // of the tile's square
        const TileOrder order = splits_sums ? plain_order_of_path_5(rows, cols) : TileOrder{};
        const auto beside_square = [&](double sum) {
            return before ? tile_sum(a, i, b, j, order, 0, front, sum)
                          : tile_sum(a, i, b, j, order, back, k - back, sum);
        };
        const auto in_square = [&](i64 first, i64 end, double sum) {
            return tile_sum(a, i, b, j, {}, first, end - first, sum);
        };

        if (!variant.solve)
            return c.set(i, j,
                         before ? in_square(front, own + 1, beside_square(0))
                                : beside_square(in_square(own, back, path.path == 5 ? -0.0 : 0.0)));
        double x = beside_square(0) + c(i, j);
        for (i64 step = before ? front : back - 1; step != own; step += before ? 1 : -1)
            x = in_square(step, step + 1, x);
        x *= left ? a(i, own) : b(own, j);
        c.set(i, j, x);
        left ? b.set(own, j, x) : a.set(i, own, x);
    }

    Guarded<double> a_panel() const { return pack(path.copyan, a, k, m, 1); }
    Guarded<double> b_panel() const { return pack(path.copybn, b, k, n, 1); }
};

bool same_bytes(std::span<double> x, std::span<double> y) {
    return std::memcmp(x.data(), y.data(), x.size_bytes()) == 0;
}

testing::AssertionResult agrees(TriangularKernel* kernel, Model model) {
    model.fill();
    const Guarded<double> a = model.a_panel(), b = model.b_panel();
    const Stored c = model.c;
    kernel(&model.m, &model.n, &model.k, nullptr, a.data(), b.data(), c.data(), c.ld, model.offset);
    model.run();
    if (!same_bytes(a, model.a_panel()) || !same_bytes(b, model.b_panel()))
        return testing::AssertionFailure() << "a panel differs";
    return same_bits(c, model.c);
}

class TriangularTiles : public OnWideKernels {
protected:
    void check_all_shapes(TriangularKernel* kernel, bool splits_sums, Variant variant) {
        for (const i64 m : {i64(0), i64(7), i64(15), 2 * kernels.m_r - 1})
            for (const i64 n : {i64(0), i64(7), i64(15), 2 * kernels.n_r - 1})
                for (const i64 offset : {0, 3, 9})
                    for (const i64 spare : {0, 6})
                        ASSERT_TRUE(
                            agrees(kernel, {kernels, splits_sums, variant, m, n, offset, spare}))
                            << (variant.solve ? "DTRSM " : "DTRMM ") << variant.number << ", " << m
                            << " x " << n << ", offset " << offset << ", spare steps " << spare
                            << ", splits " << splits_sums;
    }
};

TEST_P(TriangularTiles, HaveTheBitsOfTheScalarLoopInCAndInThePanels) {
    for (const TileKernels& set : TILE_KERNELS)
        for (int number = 1; number <= 4 && set.path == kernels.path; ++number) {
            check_all_shapes(set.dtrsm[number - 1], set.splits_sums, dtrsm_variant(number));
            check_all_shapes(set.dtrmm[number - 1], set.splits_sums, dtrmm_variant(number));
        }
}

INSTANTIATE_TEST_SUITE_P(Path, TriangularTiles, testing::ValuesIn(WIDE_KERNELS),
                         testing::PrintToStringParamName());

TEST(Reciprocal, OfPath6IsWithinOneUlpAndInfiniteForZero) {
    if (!processor().has(setup::HAS_AVX512F))
        GTEST_SKIP() << "the processor lacks AVX-512F";
    std::vector<double> values{1, -1, 3, std::nextafter(2, 0), 0x1p-1022, -0x1p1022};
    for (int i = 0; i < 20'000; ++i)
        values.push_back(std::ldexp(random_reals(), i % 1801 - 900));
    for (const double x : values) {
        const auto bits = [](double y) { return std::bit_cast<i64>(y); };
        ASSERT_LE(std::abs(bits(model_negative_reciprocal(x)) - bits(-1 / x)), 1) << x;
    }
    EXPECT_EQ(model_negative_reciprocal(0.0), -INFINITY);
    EXPECT_EQ(model_negative_reciprocal(-0.0), INFINITY);
}

} // namespace
} // namespace vorn::test
