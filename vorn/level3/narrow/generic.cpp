// The six drivers of the generic path: one loop, three blockings, and two sets of leaves.
#include "level3/narrow/generic.h"

#include "kernels/dgemm/narrow/thin.h"
#include "level3/dgemv.h"
#include "level3/narrow/product.h"
#include "level3/xdgemm.h"
#include "service/buffer_cache.h"
#include "service/cpu.h"
#include "service/xerbla.h"

#include <algorithm>
#include <memory>

using namespace vorn;
using namespace vorn::narrow;

namespace {

// The routines in which the reproducible twin differs.
struct Leaves {
    Dgemm *fam10h, *zen;
    DgemmScale* scale_c;
    Dgemm* small;
    vorn_dgemv_kernel_type *dgemv, *zen_dgemv;
    DenseCopy* copyat;
    UnscaledCopy* copybn;
    PanelCopy *fam10h_copyat, *fam10h_copybn, *fam10h_copybt;
    Release *fam10h_free, *zen_free;
};

void threaded_dgemv(const char* trans, const i64* m, const i64* n, const double* alpha,
                    const double* a, const i64* lda, const double* x, const i64* incx,
                    const double* beta, double* y, const i64* incy, std::int32_t) {
    vorn_blas_xdgemv(trans, m, n, alpha, a, lda, x, incx, beta, y, incy);
}

constexpr Leaves GENERIC{
    .fam10h = vorn_blas_generic_xdgemm_fam10h,
    .zen = vorn_blas_generic_xdgemm_zen,
    .scale_c = vorn_blas_generic_dgemm_scale_c,
    .small = vorn_blas_generic_dgemm_small,
    .dgemv = vorn_blas_generic_dgemv_kernel,
    .zen_dgemv = vorn_blas_generic_dgemv_kernel,
    .copyat = vorn_blas_generic_dgemm_copyat,
    .copybn = vorn_blas_generic_dgemm_copybn,
    .fam10h_copyat = vorn_blas_generic_dgemm_copyat_fam10h,
    .fam10h_copybn = vorn_blas_generic_dgemm_copybn_fam10h,
    .fam10h_copybt = vorn_blas_generic_dgemm_copybt_fam10h,
    .fam10h_free = vorn_blas_generic_dgemm_fam10h_free,
    .zen_free = vorn_blas_generic_dgemm_zen_free,
};

constexpr Leaves REPRO{
    .fam10h = vorn_blas_repro_xdgemm_fam10h,
    .zen = vorn_blas_repro_xdgemm_zen,
    .scale_c = vorn_blas_repro_dgemm_scale_c,
    .small = vorn_blas_repro_dgemm_small,
    .dgemv = threaded_dgemv,
    .zen_dgemv = vorn_blas_repro_dgemv_kernel,
    .copyat = vorn_blas_repro_dgemm_copyat,
    .copybn = vorn_blas_repro_dgemm_copybn,
    .fam10h_copyat = vorn_blas_repro_dgemm_copyat_fam10h,
    .fam10h_copybn = vorn_blas_repro_dgemm_copybn_fam10h,
    .fam10h_copybt = vorn_blas_repro_dgemm_copybt_fam10h,
    .fam10h_free = vorn_blas_repro_dgemm_fam10h_free,
    .zen_free = vorn_blas_repro_dgemm_zen_free,
};

// The block sizes and panels of one call.
struct Workspace {
    Workspace(const Product& whole, FamilyBlocking* blocking, FamilyAlloc* alloc, Release* release)
        : block(nullptr, release) {
        blocking(&whole.m, &whole.n, &whole.k, &m_block, &n_block, &k_block, &m_r, &n_r, &k_r);
        void* raw;
        alloc(&m_block, &n_block, &k_block, &raw, &a, &b, &work);
        block.reset(raw);
    }

    i64 m_block = 0, n_block = 0, k_block = 0, m_r, n_r, k_r;
    std::unique_ptr<void, Release*> block;
    double *a, *b, *work;
};

// A blocking is a Workspace that can pack a block of B, and add the product of a block of A with
// it to C. It is for products of at least `least`. Its kernels take rows and columns in multiples
// of `row_unit` and `column_unit`; the last columns go to `dgemv`.
struct Least {
    i64 m, n, k;
};

struct Plain : Workspace {
    static constexpr Least least{2, 2, 2};
    static constexpr i64 row_unit = 2, column_unit = 4;
    static constexpr const char* name = "DGEMM";
    const Leaves& leaves;
    vorn_dgemv_kernel_type* dgemv = leaves.dgemv;

    Plain(const Leaves& leaves, const Product& whole)
        : Workspace(whole, plain_blocking, plain_alloc, vorn_serv_deallocate), leaves(leaves) {}

    void pack_b(const Product& p) const {
        (p.b_is_plain() ? leaves.copybn : vorn_blas_generic_dgemm_copybt)(&p.k, &p.n, p.b, &p.ldb,
                                                                          b);
    }

    void add(const Product& p) const {
        (p.a_is_plain() ? vorn_blas_generic_dgemm_copyan : leaves.copyat)(&p.m, &p.k, p.a, &p.lda,
                                                                          a, &p.alpha);
        const i64 depth = round_up(p.k, k_r);
        (depth == 128 ? vorn_blas_generic_dgemm_kernel : vorn_blas_generic_dgemm_kernel_ktail)(
            &p.m, &p.n, &depth, a, b, nullptr, p.c, &p.ldc, work, nullptr);
    }
};

struct Zen : Workspace {
    static constexpr Least least{12, 4, 2};
    static constexpr i64 row_unit = 12, column_unit = 4;
    static constexpr const char* name = "xdgemm";
    vorn_dgemv_kernel_type* dgemv;
    ZenKernel* kernel = vorn_serv_cpu_is_amd_avx2() ? vorn_blas_generic_dgemm_kernel_zen
                                                    : vorn_blas_generic_dgemm_kernel_zen_fma4;

    Zen(const Leaves& leaves, const Product& whole)
        : Workspace(whole, vorn_blas_generic_dgemm_zen_blocking, vorn_blas_generic_dgemm_zen_alloc,
                    leaves.zen_free),
          dgemv(leaves.zen_dgemv) {}

    void pack_b(const Product& p) const {
        (p.b_is_plain() ? vorn_blas_generic_dgemm_copybn_bdz
                        : vorn_blas_generic_dgemm_copybt_bdz)(&p.k, &p.n, p.b, &p.ldb, b, nullptr);
    }

    void add(const Product& p) const {
        (p.a_is_plain() ? vorn_blas_generic_dgemm_copyan_bdz
                        : vorn_blas_generic_dgemm_copyat_bdz)(&p.m, &p.k, p.a, &p.lda, a, &p.alpha);
        const ZenBlock packed{a, b, p.c, p.m, p.n, p.k, p.ldc};
        kernel(&packed);
    }
};

struct Fam10h : Workspace {
    static constexpr Least least{3, 5, 5};
    static constexpr i64 row_unit = 1, column_unit = 1;
    static constexpr const char* name = "DGEMM";
    const Leaves& leaves;
    i64 b_stride;

    Fam10h(const Leaves& leaves, const Product& whole)
        : Workspace(whole, vorn_blas_generic_dgemm_fam10h_blocking,
                    vorn_blas_generic_dgemm_fam10h_alloc, leaves.fam10h_free),
          leaves(leaves), b_stride(n_r * std::min(round_up(whole.k, k_r), k_block)) {}

    void pack_b(const Product& p) const {
        (p.b_is_plain() ? leaves.fam10h_copybn : leaves.fam10h_copybt)(&p.k, &p.n, p.b, &p.ldb, b,
                                                                       &b_stride, nullptr);
    }

    void add(const Product& p) const {
        const i64 depth = round_up(p.k, k_r), a_stride = m_r * depth;
        (p.a_is_plain() ? vorn_blas_generic_dgemm_copyan_fam10h
                        : leaves.fam10h_copyat)(&p.m, &p.k, p.a, &p.lda, a, &a_stride, &p.alpha);
        vorn_blas_generic_dgemm_kernel_alt(nullptr, nullptr, &p.m, &p.n, &depth, nullptr, a,
                                           &a_stride, b, &b_stride, nullptr, p.c, &p.ldc, work);
    }
};

void add_column(vorn_dgemv_kernel_type* dgemv, const Product& p) {
    const i64 one = 1;
    dgemv(&p.transa, p.a_is_plain() ? &p.m : &p.k, p.a_is_plain() ? &p.k : &p.m, &p.alpha, p.a,
          &p.lda, p.b, p.b_is_plain() ? &one : &p.ldb, &p.beta, p.c, &one, 1);
}

template <class Blocking>
void multiply(const Leaves& leaves, Product whole) {
    if (whole.is_empty())
        return;
    whole.apply_beta(leaves.scale_c);
    if (whole.alpha == 0)
        return;
    if (whole.m < Blocking::least.m || whole.n < Blocking::least.n || whole.k < Blocking::least.k)
        return whole.give_to(leaves.small);
    const Blocking blocking(leaves, whole);
    if (vorn_serv_alloc_failed(blocking.block.get(), Blocking::name))
        return whole.give_to(leaves.small);

    const i64 m = whole.m - whole.m % Blocking::row_unit;
    const i64 n = whole.n - whole.n % Blocking::column_unit;
    for (i64 j = 0; j < n; j += blocking.n_block)
        for (i64 p = 0; p < whole.k; p += blocking.k_block) {
            const Product all_rows =
                whole.columns(0, n).columns(j, blocking.n_block).steps(p, blocking.k_block);
            blocking.pack_b(all_rows);
            for (i64 i = 0; i < m; i += blocking.m_block)
                blocking.add(all_rows.rows(0, m).rows(i, blocking.m_block));
            if (m < whole.m)
                all_rows.rows(m, Blocking::row_unit).give_to(leaves.small);
        }
    if constexpr (Blocking::column_unit > 1)
        for (i64 j = n; j < whole.n; ++j)
            add_column(blocking.dgemv, whole.columns(j, 1));
}

void multiply_or_hand_over(const Leaves& leaves, const Product& product) {
    if (product.is_empty())
        return;
    if (vorn_serv_cpu_detect() == path::GENERIC) {
        if (vorn_serv_cpu_is_amd_family10h())
            return product.give_to(leaves.fam10h);
        if (vorn_serv_cpu_is_amd_fma4() || vorn_serv_cpu_is_amd_avx2())
            return product.give_to(leaves.zen);
    }
    multiply<Plain>(leaves, product);
}

} // namespace

VORN_NARROW_DGEMM(vorn_blas_generic_xdgemm, multiply_or_hand_over, GENERIC)
VORN_NARROW_DGEMM(vorn_blas_generic_xdgemm_fam10h, multiply<Fam10h>, GENERIC)
VORN_NARROW_DGEMM(vorn_blas_generic_xdgemm_zen, multiply<Zen>, GENERIC)

VORN_NARROW_DGEMM(vorn_blas_repro_xdgemm, multiply_or_hand_over, REPRO)
VORN_NARROW_DGEMM(vorn_blas_repro_xdgemm_fam10h, multiply<Fam10h>, REPRO)
VORN_NARROW_DGEMM(vorn_blas_repro_xdgemm_zen, multiply<Zen>, REPRO)
