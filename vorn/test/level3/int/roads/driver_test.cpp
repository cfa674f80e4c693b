#include "level3/int/driver.h"

#include "service/cpu.h"

#include <gtest/gtest.h>

using namespace vorn;

TEST(Driver, GivesAProductTheThreadsThatItIsWorth) {
    const struct {
        int path, offered;
        i64 m, n, k;
        int threads;
    } cases[] = {{path::AVX512, 8, 20, 20, 20, 1},       {path::AVX512, 4, 64, 64, 64, 4},
                 {path::AVX512, 4, 32, 32, 32, 4},       {path::AVX512, 4, 32, 32, 31, 1},
                 {path::AVX512, 64, 50, 50, 50, 20},     {path::SSE4_2, 16, 300, 10, 100, 12},
                 {path::AVX2, 16, 2000, 10, 100, 16},    {path::AVX512_ZEP, 8, 64, 64, 32, 1},
                 {path::AVX512_ZEP, 64, 40, 40, 40, 24}, {path::AVX512_ZEP, 8, 4, 4, 40, 8},
                 {path::AVX512_ZEP, 8, 11, 11, 40, 1}};
    for (const auto& c : cases)
        EXPECT_EQ(threads_worth(c.path, c.offered, c.m, c.n, c.k), c.threads)
            << "path " << c.path << ", " << c.m << " x " << c.n << " x " << c.k;
}

TEST(Driver, DescribesAnOperandByItsLetters) {
    std::int32_t cells[40];
    Matrix x;
    vorn_blas_gemm_s8u8s32_matrix_desc_init(nullptr, nullptr, "c", "R", 5, 3, cells, 4, 7, x);
    EXPECT_EQ(x.flags, Matrix::conjugated);
    EXPECT_EQ(x.at<std::int32_t>(4, 2), cells + 2 + 4 * 7);
    EXPECT_EQ(x.offset_at, vorn_l3_offset_per_col);

    vorn_blas_gemm_s8u8s32_matrix_desc_init(nullptr, nullptr, nullptr, "?", 5, 3, cells, 4, 7, x);
    EXPECT_EQ(x.flags, 0);
    EXPECT_EQ(x.at<std::int32_t>(4, 2), cells + 4 + 2 * 7);
    EXPECT_EQ(x.offset_at, vorn_l3_offset_per_col);

    vorn_blas_gemm_s8u8s32_matrix_desc_init(nullptr, nullptr, "N", nullptr, 5, 3, cells, 4, 7, x);
    EXPECT_EQ(x.offset_at, nullptr);
}
