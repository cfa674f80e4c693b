#include "kernels/level2/dgemv.h"
#include "kernels/level2/dgemv_columns.h"
#include "kernels/level2/dger.h"

using namespace vorn;

namespace {

constexpr Summation many{
    {.chains = 8, .turn = 16, .fused = true, .join = {1, 2}, .tail = Tail::wrap, .grouped = true},
    Entry::by_halves};
constexpr Summation few{{.chains = 8,
                         .turn = 16,
                         .fused = true,
                         .join = {4, 3, 1},
                         .tail = Tail::wrap,
                         .grouped = true}};

void route(const Gemv& g) {
    on_stack(g, g.transposed ? vorn_blas_avx512_zep_dgemv_t : vorn_blas_avx512_zep_dgemv_n);
}

} // namespace

VORN_DGEMV_KERNEL(vorn_blas_avx512_zep_dgemv_kernel, Avx512, route)
VORN_DGEMV_SUB_KERNEL(vorn_blas_avx512_zep_dgemv_n, 'N', add_columns<Avx512>)
VORN_DGEMV_SUB_KERNEL(vorn_blas_avx512_zep_dgemv_t, 'T',
                      add_dots_in_groups<Avx512, 8, many, 8, few>)

VORN_DGER_KERNEL(vorn_blas_avx512_zep_dger_kernel, packing_x<by_groups<Avx512>>)
