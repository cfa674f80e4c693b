// The kernels of kernels/int/gemv_kernels.h, over an 8-bit product step of kernels/int/steps.h.
#pragma once

#include "kernels/cut.h"
#include "kernels/int/gemv_kernels.h"
#include "kernels/int/steps.h"
#include "kernels/round.h"

namespace vorn {
namespace {

// Rows are taken `Rows` at a time. Vectors take the depth in multiples of `Granule` bytes; the
// products behind those are added one by one, unclamped.
template <class Step, int Rows, int Granule = 1>
struct DotForm {
    template <class Matrix, class Vector>
    static void multiply(i64 count, i64 k, const Matrix* matrix, i64 ld, const Vector* x,
                         std::int32_t* y, float alpha, float beta) {
        const i64 in_vectors = k - k % Granule;
        cut<Rows>(count, [&](i64 first, auto rows) {
            std::int32_t sums[rows()];
            dot_products(in_vectors, matrix + first * ld, ld, x, sums);
            for (int i = 0; i < rows; ++i) {
                for (i64 p = in_vectors; p < k; ++p)
                    sums[i] = wrapping_add(sums[i], matrix[(first + i) * ld + p] * x[p]);
                merge(sums[i], y + first + i, alpha, beta);
            }
        });
    }

private:
    using S = typename Step::S;
    using V = typename S::V;

    template <int R, class Matrix>
    static void dot_products(i64 k, const Matrix* matrix, i64 ld, const void* x,
                             std::int32_t (&result)[R]) {
        V sums[R] = {};
        const auto step = [&](i64 p, auto load) __attribute__((always_inline)) {
            const V shared = load(static_cast<const char*>(x) + p);
#pragma GCC unroll 16
            for (int i = 0; i < R; ++i) {
                const V row = load(matrix + i * ld + p);
                sums[i] = std::is_signed_v<Matrix> ? Step::step(sums[i], row, shared)
                                                   : Step::step(sums[i], shared, row);
            }
        };
        i64 p = 0;
        for (; p + S::bytes <= k; p += S::bytes)
            step(p, [](const void* from) { return S::load(from); });
        if (p < k)
            step(p, [&](const void* from) { return S::load_first(from, int(k - p)); });
#pragma GCC unroll 16
        for (int i = 0; i < R; ++i)
            result[i] = std::int32_t(S::total(sums[i]));
    }

    static void merge(std::int32_t sum, std::int32_t* y, float alpha, float beta) {
        const std::int32_t old = beta == 0 ? 0 : *y;
        if (alpha == 1)
            *y = wrapping_add(old, sum);
        else
            vorn_blas_avx512_gemv_s8u8s32_round_store(y, __builtin_fma(sum, alpha, old));
    }
};

} // namespace
} // namespace vorn

#define VORN_DOT_KERNEL(Form, Matrix, Vector, name)                                                \
    void name(vorn::i64 count, vorn::i64 k, const Matrix* matrix, vorn::i64 ld, const Vector* x,   \
              std::int32_t* y, float alpha, float beta) {                                          \
        Form::multiply(count, k, matrix, ld, x, y, alpha, beta);                                   \
    }

#define VORN_DOT_KERNELS(Form, a, b)                                                               \
    VORN_DOT_KERNEL(Form, std::int8_t, std::uint8_t, a)                                            \
    VORN_DOT_KERNEL(Form, std::uint8_t, std::int8_t, b)
