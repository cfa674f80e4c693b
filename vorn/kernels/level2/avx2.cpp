#include "kernels/level2/dgemv.h"
#include "kernels/level2/dgemv_columns.h"
#include "kernels/level2/dger.h"

using namespace vorn;

namespace {

constexpr Summation many{
    {.chains = 4, .turn = 8, .fused = true, .join = {1, 2}, .tail = Tail::wrap, .grouped = true}};
constexpr Summation few{{.chains = 4,
                         .turn = 8,
                         .fused = true,
                         .join = {1, 2},
                         .tail = Tail::wrap_plain,
                         .grouped = true}};

void without_buffer(const Gemv& g) {
    if (!g.transposed)
        return add_columns_strided<Avx2>(g);
    constexpr Summation alone{{.chains = 8, .turn = 8, .fused = true, .join = {2, 4, 1}}};
    for (i64 j = 0; j < g.n(); ++j)
        add_dots<Avx2, 1, alone>(g, j, g.x.view());
}

void on_heap(const Heap& heap, const Gemv& g) {
    const auto sub = g.transposed ? vorn_blas_avx2_dgemv_t : vorn_blas_avx2_dgemv_n;
    if ((g.transposed ? g.x.inc : g.y.inc) == 1)
        return call(sub, g);
    constexpr i64 rows = 512;
    double* buffer = static_cast<double*>(heap.allocate(rows * sizeof(double)));
    if (!buffer)
        return without_buffer(g);
    in_blocks<Along::rows>(g, buffer, rows, [&](const Gemv& block) { call(sub, block); });
    heap.release(buffer);
}

} // namespace

void vorn::avx2_dgemv(const Heap& heap, const char* trans, const i64* m, const i64* n,
                      const double* alpha, const double* a, const i64* lda, const double* x,
                      const i64* incx, const double* beta, double* y, const i64* incy) {
    dgemv<Avx2>(Gemv::of(*trans, *m, *n, *alpha, a, *lda, x, *incx, y, *incy), *beta,
                [&](const Gemv& g) { on_heap(heap, g); });
}

VORN_STRIDED_DGEMV_SUB_KERNEL(vorn_blas_avx2_dgemv_n, 'N', add_columns<Avx2>)
VORN_STRIDED_DGEMV_SUB_KERNEL(vorn_blas_avx2_dgemv_t, 'T',
                              add_dots_in_groups<Avx2, 4, many, 4, few>)

VORN_DGER_KERNEL(vorn_blas_avx2_dger_kernel,
                 packing_x<by_daxpy<vorn_blas_avx2_daxpy_kernel, false>>)
VORN_DAXPY_KERNEL(vorn_blas_avx2_daxpy_kernel, daxpy<Avx2, false>)
