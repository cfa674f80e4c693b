#include "level3/dgemv.h"

#include "kernels/dots.h"
#include "kernels/level2/operands.h"
#include "level3/dispatch.h"
#include "service/buffer_cache.h"
#include "service/cpu.h"
#include "service/repro.h"
#include "service/threads.h"
#include "service/xerbla.h"

#include <omp.h>

#include <algorithm>

namespace vorn {
namespace {

constexpr i64 LINE = 8; // elements of a cache line

// So tall or so flat that y is too short to share out.
bool y_is_short(DgemvShape shape, i64 threads) {
    return shape.transposed ? shape.m >= 10000 && shape.n <= 100
                            : shape.m / threads <= 500 && shape.n >= 64 * threads;
}

// The first members take one more each, until nothing is left over.
Share balanced_share(i64 all, i64 member, i64 team) {
    const i64 each = all / team, more = all % team;
    return {member * each + std::min(member, more), each + (member < more)};
}

void run_kernel(const Gemv& g, double beta) {
    const i64 m = g.m(), n = g.n();
    vorn_blas_dgemv_kernel(g.transposed ? "T" : "N", &m, &n, &g.alpha, g.a.data, &g.a.distance,
                           g.x.data, &g.x.inc, &beta, g.y.data, &g.y.inc, 1);
}

// A fixed branch must not let y's address decide who gets a row.
i64 offset_in_line(Vector<double> y) {
    if (y.inc != 1 || repro_branch() != branch::OFF)
        return 0;
    return reinterpret_cast<std::uintptr_t>(y.data) / sizeof(double) % LINE;
}

// The members' vectors, one behind the other.
struct PartialSums {
    Dense<double> vectors;
    i64 team;

    double total(i64 i, double start) const {
        const double one = 1;
        const Products terms{Strided{&one, 0}, Strided{vectors.at(i), vectors.distance}};
        return dots<Sse, eight_chains, 1>(team, 0, start, terms)[0];
    }
};

// The whole team calls this; `buffer` is shared.
void run_with_sums(const Gemv& g, double beta, i64 member, i64 team, void*& buffer) {
    const i64 length = g.y.length;
#pragma omp master
    {
        buffer = vorn_serv_allocate(length * team * sizeof(double), 64);
        if (!buffer)
            run_kernel(g, beta);
    }
#pragma omp barrier
    if (!buffer)
        return;

    // No share is empty: x has 64 elements for each thread, or 10000 in all.
    const PartialSums sums{{static_cast<double*>(buffer), length}, team};
    const auto [first, count] = balanced_share(g.x.length, member, team);
    Gemv part = g.transposed ? g.rows(first, count) : g.columns(first, count);
    part.y = {sums.vectors.at(0, member), length, 1};
    run_kernel(part, 0);
#pragma omp barrier

    const auto y = g.y.view();
    if (g.transposed) {
#pragma omp master
        for (i64 j = 0; j < length; ++j)
            *y.at(j) = sums.total(j, beta == 0 ? 0 : *y.at(j) * beta);
    } else {
        const Share rows = even_share(length, team, member);
        for (i64 i = rows.first; i < rows.end(); ++i)
            *y.at(i) = beta == 0 ? sums.total(i, 0) : *y.at(i) * beta + sums.total(i, 0);
    }
}

} // namespace

bool dgemv_is_small(DgemvShape shape, int path) {
    return path >= path::AVX ? (shape.m + 64) * shape.n < 17600 : shape.m < 64 && shape.n < 64;
}

i64 dgemv_threads(DgemvShape shape, i64 offered, bool dynamic) {
    if (offered <= 1 || y_is_short(shape, offered))
        return std::max<i64>(offered, 1);
    const i64 share = (shape.transposed ? shape.n : shape.m) / offered; // of y
    const i64 depth = shape.transposed ? shape.m : shape.n;
    if (offered <= 12) {
        const i64 lines = shape.transposed ? share : share / LINE * LINE;
        const i64 enough = (shape.transposed ? 2048 : 1536) * (lines >= 64 ? 2 : 1);
        return lines * depth >= enough ? offered : 1;
    }
    if (share * depth >= 4096)
        return offered;
    return share > 0 && dynamic ? std::clamp<i64>(shape.m * shape.n / 3072, 1, offered) : 1;
}

DgemvSplit dgemv_split(DgemvShape shape, i64 threads) {
    if (shape.transposed)
        return y_is_short(shape, threads) ? DgemvSplit::rows_with_sums : DgemvSplit::columns;
    const bool sums_dont_pay = shape.m >= 41 && shape.m <= 69 && shape.n >= 151 && shape.n <= 999;
    return y_is_short(shape, threads) && !sums_dont_pay ? DgemvSplit::columns_with_sums
                                                        : DgemvSplit::rows;
}

Share dgemv_row_share(i64 m, i64 offset, i64 member, i64 team) {
    const i64 each = round_up(ceil_div(m + offset, team), LINE);
    const auto start = [&](i64 of) { return std::clamp<i64>(of * each - offset, 0, m); };
    return {start(member), start(member + 1) - start(member)};
}

} // namespace vorn

using namespace vorn;

void vorn_blas_xdgemv(const char* trans, const i64* m, const i64* n, const double* alpha,
                      const double* a, const i64* lda, const double* x, const i64* incx,
                      const double* beta, double* y, const i64* incy) {
    if (*m < 1 || *n < 1)
        return;
    const DgemvShape shape{!is_letter(*trans, 'N'), *m, *n};
    const int path = vorn_serv_cpu_detect();
    i64 threads = 1;
    if (!dgemv_is_small(shape, path) && vorn_serv_cpu_tuning_allowed() && path >= path::SSSE3)
        threads = dgemv_threads(shape, vorn_serv_domain_get_max_threads(domain::BLAS),
                                vorn_serv_get_dynamic() == 1);
    if (threads > 1)
        vorn_blas_dgemv_omp(threads, trans, m, n, alpha, a, lda, x, incx, beta, y, incy);
    else
        vorn_blas_dgemv_kernel(trans, m, n, alpha, a, lda, x, incx, beta, y, incy, 1);
}

void vorn_blas_dgemv_omp(i64 threads, const char* trans, const i64* m, const i64* n,
                         const double* alpha, const double* a, const i64* lda, const double* x,
                         const i64* incx, const double* beta, double* y, const i64* incy) {
    if (*m < 1 || *n < 1)
        return;
    const Gemv g = Gemv::of(*trans, *m, *n, *alpha, a, *lda, x, *incx, y, *incy);
    const DgemvSplit split = dgemv_split({g.transposed, *m, *n}, threads);
    void* buffer = nullptr;
#pragma omp parallel num_threads(team_size(threads))
    {
        const i64 member = omp_get_thread_num(), team = omp_get_num_threads();
        if (team == 1) {
            run_kernel(g, *beta);
        } else if (split == DgemvSplit::rows) {
            const auto [first, count] = dgemv_row_share(*m, offset_in_line(g.y), member, team);
            run_kernel(g.rows(first, count), *beta);
        } else if (split == DgemvSplit::columns) {
            const auto [first, count] = balanced_share(*n, member, team);
            run_kernel(g.columns(first, count), *beta);
        } else {
            run_with_sums(g, *beta, member, team, buffer);
        }
    }
    if (buffer)
        vorn_serv_deallocate(buffer);
}

void vorn_blas_dgemv_kernel(const char* trans, const i64* m, const i64* n, const double* alpha,
                            const double* a, const i64* lda, const double* x, const i64* incx,
                            const double* beta, double* y, const i64* incy, std::int32_t flag) {
    static vorn_dgemv_kernel_type* const kernel = dispatch<vorn_dgemv_kernel_type>({
        .avx512 = vorn_blas_avx512_dgemv_kernel,
        .avx512_zep = vorn_blas_avx512_zep_dgemv_kernel,
        .avx2 = vorn_blas_avx2_dgemv_kernel,
        .avx = vorn_blas_avx_dgemv_kernel,
        .sse42 = vorn_blas_sse42_dgemv_kernel,
        .ssse3 = vorn_blas_ssse3_dgemv_kernel,
        .generic = vorn_blas_generic_dgemv_kernel,
        .repro = vorn_blas_repro_dgemv_kernel,
    });
    kernel(trans, m, n, alpha, a, lda, x, incx, beta, y, incy, flag);
}

void vorn_blas_avx2_dgemv_kernel(const char* trans, const i64* m, const i64* n, const double* alpha,
                                 const double* a, const i64* lda, const double* x, const i64* incx,
                                 const double* beta, double* y, const i64* incy, std::int32_t) {
    const auto allocate = [](std::size_t bytes) {
        void* buffer = vorn_serv_allocate(bytes, 128);
        return vorn_serv_alloc_failed(buffer, "DGEMV") ? nullptr : buffer;
    };
    avx2_dgemv({allocate, vorn_serv_deallocate}, trans, m, n, alpha, a, lda, x, incx, beta, y,
               incy);
}
