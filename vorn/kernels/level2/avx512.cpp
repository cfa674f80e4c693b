#include "kernels/level2/dgemv.h"
#include "kernels/level2/dgemv_columns.h"
#include "kernels/level2/dger.h"

using namespace vorn;

namespace {

constexpr Summation many{{.chains = 8,
                          .turn = 16,
                          .fused = true,
                          .join = {4, 1, 2},
                          .tail = Tail::halves,
                          .grouped = true}};
constexpr Summation few{
    {.chains = 16, .turn = 16, .fused = true, .join = {8, 4, 1, 2}, .tail = Tail::halves}};

void route(const Gemv& g) {
    if (!g.transposed)
        on_stack(g, vorn_blas_avx512_dgemv_n);
    else if (g.x.inc == 1)
        call(vorn_blas_avx512_dgemv_t, g);
    else
        rows_on_stack(g, vorn_blas_avx512_dgemv_t);
}

} // namespace

VORN_DGEMV_KERNEL(vorn_blas_avx512_dgemv_kernel, Avx512, route)
VORN_DGEMV_SUB_KERNEL(vorn_blas_avx512_dgemv_n, 'N', add_columns<Avx512>)
VORN_STRIDED_DGEMV_SUB_KERNEL(vorn_blas_avx512_dgemv_t, 'T',
                              add_dots_in_groups<Avx512, 8, many, 4, few>)

VORN_DGER_KERNEL(vorn_blas_avx512_dger_kernel, packing_x<by_groups<Avx512>>)
