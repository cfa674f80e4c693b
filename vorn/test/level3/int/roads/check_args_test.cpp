#include "level3/int/entry.h"
#include "service/xerbla.h"

#include <gtest/gtest.h>

TEST(CheckArgs, ALetterThatIsMissingIsWrong) {
    static int reported;
    vorn_serv_set_xerbla([](const char*, const int* code, int) { reported = *code; });
    const int one = 1;
    for (const int position : {1, 2, 3}) {
        const char* letters[] = {"N", "N", "F"};
        letters[position - 1] = nullptr;
        EXPECT_EQ(vorn_blas_gemm_s8u8s32_check_args(letters[0], letters[1], letters[2], &one, &one,
                                                    &one, nullptr, nullptr, &one, nullptr, nullptr,
                                                    &one, nullptr, nullptr, nullptr, &one, nullptr),
                  1);
        EXPECT_EQ(reported, position);
    }
    vorn_serv_set_xerbla(nullptr);
}
