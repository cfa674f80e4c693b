#include "level3/dger.h"

#include "kernels/level2/operands.h"
#include "level3/dispatch.h"
#include "service/cpu.h"
#include "service/repro.h"
#include "service/threads.h"

#include <algorithm>

namespace vorn {
namespace {

constexpr i64 LEAST_COLUMNS = 128, LEAST_COLUMNS_EACH = 32; // for threads

} // namespace

bool dger_may_thread(int branch, int native_branch) {
    if (branch == branch::AUTO)
        return native_branch < branch::SSE2 || native_branch > branch::SSE4_1;
    return branch < branch::COMPATIBLE || branch > branch::SSE4_1;
}

i64 dger_threads(i64 n, i64 offered) {
    return n < LEAST_COLUMNS ? 1 : std::clamp<i64>(offered, 1, n / LEAST_COLUMNS_EACH);
}

Share dger_chunk(i64 n, i64 number, i64 chunks) {
    const i64 width = ceil_div(n, chunks), first = std::min(number * width, n);
    return {first, std::min(width, n - first)};
}

} // namespace vorn

using namespace vorn;

void vorn_blas_xdger(const i64* m, const i64* n, const double* alpha, const double* x,
                     const i64* incx, const double* y, const i64* incy, double* a, const i64* lda) {
    if (*n < 1)
        return;
    i64 threads = 1;
    if (*n >= LEAST_COLUMNS && vorn_serv_cpu_detect() >= path::SSSE3 &&
        vorn_serv_cpu_tuning_allowed() &&
        dger_may_thread(repro_branch(), vorn_serv_repro_native_branch()))
        threads = dger_threads(*n, vorn_serv_domain_get_max_threads(domain::BLAS));
    vorn_blas_dger_omp(threads, m, n, alpha, x, incx, y, incy, a, lda);
}

void vorn_blas_dger_omp(i64 threads, const i64* m, const i64* n, const double* alpha,
                        const double* x, const i64* incx, const double* y, const i64* incy,
                        double* a, const i64* lda) {
    if (threads <= 1)
        return vorn_blas_dger_kernel(m, n, alpha, x, incx, y, incy, a, lda);
    const Vector factors{y, *n, *incy};
#pragma omp parallel for num_threads(team_size(threads)) schedule(static)
    for (i64 number = 0; number < threads; ++number) {
        const auto [first, columns] = dger_chunk(factors.length, number, threads);
        if (columns > 0)
            vorn_blas_dger_kernel(m, &columns, alpha, x, incx, factors.part(first, columns).data,
                                  incy, a + first * *lda, lda);
    }
}

void vorn_blas_dger_kernel(const i64* m, const i64* n, const double* alpha, const double* x,
                           const i64* incx, const double* y, const i64* incy, double* a,
                           const i64* lda) {
    static Dger* const kernel = dispatch<Dger>({
        .avx512 = vorn_blas_avx512_dger_kernel,
        .avx512_zep = vorn_blas_avx512_zep_dger_kernel,
        .avx2 = vorn_blas_avx2_dger_kernel,
        .avx = vorn_blas_avx_dger_kernel,
        .sse42 = vorn_blas_sse42_dger_kernel,
        .ssse3 = vorn_blas_ssse3_dger_kernel,
        .generic = vorn_blas_generic_dger_kernel,
        .repro = vorn_blas_repro_dger_kernel,
    });
    kernel(m, n, alpha, x, incx, y, incy, a, lda);
}
