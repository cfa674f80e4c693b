#include "level3/int/gemv.h"

#include "kernels/round.h"
#include "service/buffer_cache.h"
#include "service/xerbla.h"

namespace vorn {
namespace {

template <class M, class V>
void multiply(DotKernel<M, V>* kernel, Rounding rounding, i64 m, i64 n, float alpha,
              const void* matrix, i64 lda, const void* vector, float beta, std::int32_t* y,
              i64 incy) {
    const M* a = static_cast<const M*>(matrix);
    const V* x = static_cast<const V*>(vector);
    if (incy == 1)
        return kernel(m, n, a, lda, x, y, alpha, beta);

    const Buffer buffer(m * sizeof *y, 64);
    if (vorn_serv_alloc_failed(buffer.get(), S8U8::name)) {
        for (i64 i = 0; i < m; ++i) {
            std::int32_t dot = 0;
            for (i64 p = 0; p < n; ++p)
                dot = wrapping_add(dot, a[i * lda + p] * x[p]);
            y[i * incy] =
                round_to_int32(add_scaled(double(alpha) * dot, beta, y[i * incy], rounding));
        }
        return;
    }

    std::int32_t* contiguous = buffer.as<std::int32_t>();
    if (beta != 0)
        for (i64 i = 0; i < m; ++i)
            contiguous[i] = y[i * incy];
    kernel(m, n, a, lda, x, contiguous, alpha, beta);
    for (i64 i = 0; i < m; ++i)
        y[i * incy] = contiguous[i];
}

} // namespace

void gemv(const GemvPath& path, i64 m, i64 n, float alpha, const void* a, i64 lda, const void* x,
          float beta, std::int32_t* y, i64 incy, i64 shape) {
    if (shape == 0)
        multiply(path.signed_matrix, path.rounding, m, n, alpha, a, lda, x, beta, y, incy);
    else
        multiply(path.unsigned_matrix, path.rounding, m, n, alpha, a, lda, x, beta, y, incy);
}

} // namespace vorn
