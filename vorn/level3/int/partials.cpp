#include "level3/int/partials.h"

#include "kernels/round.h"

using namespace vorn;

namespace {

void sum_partials(i64 rows, i64 first, i64 end, float beta, std::int32_t* c, i64 ldc,
                  const std::int32_t* partials, i64 ld, i64 stride, i64 count) {
    for (i64 j = first; j < end; ++j)
        for (i64 i = 0; i < rows; ++i) {
            std::int32_t sum = 0;
            for (i64 h = 0; h < count; ++h)
                sum = wrapping_add(sum, partials[i + j * ld + h * stride]);
            std::int32_t& element = c[i + j * ldc];
            element = beta == 1   ? wrapping_add(element, sum)
                      : beta == 0 ? sum
                                  : truncate_to_int32(float(element) * beta + float(sum));
        }
}

} // namespace

void vorn_blas_gemm_s8u8s32_sum_partials(i64 rows, i64, i64 first, i64 end, char, std::int32_t* c,
                                         i64 ldc, const std::int32_t* partials, i64 ld, i64 stride,
                                         i64 groups) {
    sum_partials(rows, first, end, 1, c, ldc, partials, ld, stride, groups - 1);
}

void vorn_blas_gemm_s16s16s32_sum_partials(i64 rows, i64, i64 first, i64 end, char, std::int32_t* c,
                                           i64 ldc, const std::int32_t* partials, i64 ld,
                                           i64 stride, i64 groups) {
    sum_partials(rows, first, end, 1, c, ldc, partials, ld, stride, groups - 1);
}

void vorn_blas_gemm_s8u8s32_sum_partials_scaled(i64 rows, i64, i64 first, i64 end, char,
                                                const float* beta, std::int32_t* c, i64 ldc,
                                                const std::int32_t* partials, i64 ld, i64 stride,
                                                i64 count) {
    sum_partials(rows, first, end, *beta, c, ldc, partials, ld, stride, count);
}

void vorn_blas_gemm_s16s16s32_sum_partials_scaled(i64 rows, i64, i64 first, i64 end, char,
                                                  const float* beta, std::int32_t* c, i64 ldc,
                                                  const std::int32_t* partials, i64 ld, i64 stride,
                                                  i64 count) {
    sum_partials(rows, first, end, *beta, c, ldc, partials, ld, stride, count);
}
