// The generic kernels and their reproducible twins, which differ by `Peel` alone, and the
// sub-kernels that path 3 borrows from path 4.
#include "kernels/level2/dgemv.h"
#include "kernels/level2/dgemv_columns.h"
#include "kernels/level2/dger.h"

using namespace vorn;

namespace {

template <bool Peel>
void plain_product(const Gemv& g) {
    if (g.is_dense())
        return add_columns<Sse, 8, Peel>(g);
    if (g.y.inc != 0)
        return add_columns_strided<Sse>(g);
    i64 j = 0;
    for (; j + 4 <= g.n(); j += 4)
        add_all_rows<4, first_of_pair>(g, j);
    for (; j < g.n(); ++j)
        add_all_rows<1, eight_chains>(g, j);
}

template <Order O, bool Peel>
constexpr Summation seeded{.order = O, .seeded = true, .peel = Peel};

template <bool Peel, class X>
void transposed_product(const Gemv& g, X x) {
    i64 j = 0;
    for (; j + 4 <= g.n(); j += 4)
        add_dots<Sse, 4, seeded<two_chains, Peel>>(g, j, x);
    if (g.is_dense() && j + 2 <= g.n()) {
        add_dots<Sse, 1, seeded<first_of_pair, Peel>>(g, j++, x);
        add_dots<Sse, 1, seeded<second_of_pair, Peel>>(g, j++, x);
    }
    for (; j < g.n(); ++j)
        add_dots<Sse, 1, seeded<eight_chains, Peel>>(g, j, x);
}

// Takes the increments as they are.
template <bool Peel>
void route(const Gemv& g) {
    if (!g.transposed)
        plain_product<Peel>(g);
    else if (g.x.inc == 1)
        transposed_product<Peel>(g, Dense{g.x.data});
    else
        transposed_product<Peel>(g, g.x.view());
}

} // namespace

VORN_DGEMV_KERNEL(vorn_blas_generic_dgemv_kernel, Sse, route<true>)
VORN_DGEMV_KERNEL(vorn_blas_repro_dgemv_kernel, Sse, route<false>)

VORN_DGEMV_SUB_KERNEL(vorn_blas_avx_dgemv_n_lda_odd, 'N', add_columns<Sse>)
VORN_DGEMV_SUB_KERNEL(vorn_blas_avx_dgemv_n_lda_even, 'N', add_columns<Sse>)
VORN_DGEMV_SUB_KERNEL(vorn_blas_avx_dgemv_t_lda_odd, 'T', add_dots_by_chains<false>)
VORN_DGEMV_SUB_KERNEL(vorn_blas_avx_dgemv_t_lda_even, 'T', add_dots_by_chains<false>)

VORN_DGER_KERNEL(vorn_blas_generic_dger_kernel, by_daxpy<vorn_blas_generic_daxpy_kernel, true>)
VORN_DGER_KERNEL(vorn_blas_repro_dger_kernel, by_daxpy<vorn_blas_repro_daxpy_kernel, true>)
VORN_DAXPY_KERNEL(vorn_blas_generic_daxpy_kernel, daxpy<Sse, true>)
VORN_DAXPY_KERNEL(vorn_blas_repro_daxpy_kernel, daxpy<Sse, true>)
