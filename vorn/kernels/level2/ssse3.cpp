#include "kernels/level2/dgemv.h"
#include "kernels/level2/dgemv_columns.h"
#include "kernels/level2/dger.h"

using namespace vorn;

namespace {

bool is_aligned(const double* address) {
    return reinterpret_cast<std::uintptr_t>(address) % sizeof(double) == 0;
}

void unaligned(const Gemv& g) {
    if (!g.transposed && g.y.inc != 0)
        return add_columns_strided<Sse>(g);
    for (i64 j = 0; j < g.n(); ++j)
        if (g.transposed)
            add_dots<Sse, 1, Summation{.order = eight_chains, .peel = true}>(g, j, g.x.view());
        else
            add_all_rows<1, eight_chains>(g, j, aligning_lead(g.a.at(0, j), g.m()));
}

void route(const Gemv& g) {
    const bool odd = g.a.distance % 2 != 0;
    if (!is_aligned(g.a.data) || !is_aligned(g.x.data) || !is_aligned(g.y.data))
        unaligned(g);
    else if (g.transposed)
        on_stack(g, odd ? vorn_blas_ssse3_dgemv_t_lda_odd : vorn_blas_ssse3_dgemv_t_lda_even);
    else
        on_stack(g, odd ? vorn_blas_ssse3_dgemv_n_lda_odd : vorn_blas_ssse3_dgemv_n_lda_even);
}

} // namespace

VORN_DGEMV_KERNEL(vorn_blas_ssse3_dgemv_kernel, Sse, route)
VORN_DGEMV_SUB_KERNEL(vorn_blas_ssse3_dgemv_n_lda_odd, 'N', add_columns<Sse>)
VORN_DGEMV_SUB_KERNEL(vorn_blas_ssse3_dgemv_n_lda_even, 'N', add_columns<Sse>)
VORN_DGEMV_SUB_KERNEL(vorn_blas_ssse3_dgemv_t_lda_odd, 'T', add_dots_by_chains<true>)
VORN_DGEMV_SUB_KERNEL(vorn_blas_ssse3_dgemv_t_lda_even, 'T', add_dots_by_chains<true>)

VORN_DGER_KERNEL(vorn_blas_ssse3_dger_kernel, packing_x<by_groups<Sse>>)
