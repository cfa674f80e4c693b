#include "level3/int/driver.h"

#include "level3/int/dispatchers.h"
#include "level3/int/double_road.h"
#include "level3/int/gemv_road.h"
#include "level3/int/threaded.h"
#include "service/cpu.h"
#include "service/threads.h"

#include <algorithm>

namespace vorn {
namespace {

// Takes threads away until what t of them save, work - work / t, is more than they cost.
int step_down(int threads, double work, double fixed_cost, double cost_of_each) {
    while (threads > 1 && (threads - 1) * work <= threads * (fixed_cost + cost_of_each * threads))
        threads -= threads < 10 ? 2 : threads < 30 ? 4 : 8;
    return std::max(threads, 1);
}

int trimmed(int threads, double work) {
    if (threads > 4)
        return work < 5000 ? 1 : step_down(threads, work, 4000, 500);
    while (threads > 1 && (threads - 1) * work <= 3000.0 * threads)
        --threads;
    return threads;
}

int many_core_threads(int offered, i64 m, i64 n, i64 k) {
    if (k <= 32 && m <= 256 && n <= 112)
        return 1;
    const double work = m * 8.0 * n * k / 6.4;
    if (const int threads = work < 8000 ? 1 : step_down(offered, work, 3000, 2500); threads > 1)
        return threads;
    return k / std::max(m, n) >= 4 ? offered : 1; // deep enough to split k
}

// True if C is one column or one row, the arguments are simple enough, and it was computed.
bool ran_as_matrix_vector(const Product<S8U8>& p) {
    const int code_path = vorn_serv_cpu_detect();
    if (code_path < path::SSE4_2 || code_path == path::AVX512_ZEP || !is_letter(*p.offsetc, 'F') ||
        *p.ao != 0 || *p.bo != 0 || *p.co != 0 || p.alpha != 1 || (p.beta != 0 && p.beta != 1))
        return false;
    const i64 one = 1;
    const bool plain_a = is_letter(*p.transa, 'N'), plain_b = is_letter(*p.transb, 'N');
    if (p.n == 1 && is_letter(*p.transa, 'T'))
        vorn_blas_gemv_s8u8s32("T", p.offsetc, &p.m, &p.k, &p.alpha, p.a, &p.lda, p.ao, p.b,
                               plain_b ? &one : &p.ldb, p.bo, &p.beta, p.c, &one, p.co, 0);
    else if (p.m == 1 && plain_b)
        vorn_blas_gemv_s8u8s32("T", p.offsetc, &p.n, &p.k, &p.alpha, p.b, &p.ldb, p.bo, p.a,
                               plain_a ? &p.lda : &one, p.ao, &p.beta, p.c, &p.ldc, p.co, 1);
    else
        return false;
    return true;
}

bool ran_as_matrix_vector(const Product<S16S16>&) {
    return false;
}

template <class Types, KernelKind* kernel_kind, Xgemm<Types>* double_road, Xgemm<Types>* serial>
void choose_road(VORN_PRODUCT_PARAMETERS(Types), int x, int y, int z) {
    if (*m < 1 || *n < 1)
        return;
    const Product<Types> product = VORN_PRODUCT(Types);
    if (ran_as_matrix_vector(product))
        return;
    if (kernel_kind() != native_kernels)
        return double_road(VORN_PRODUCT_ARGUMENTS, x, y, z);

    const int code_path = vorn_serv_cpu_detect();
    const int offered = vorn_serv_domain_get_max_threads(domain::BLAS);
    const int threads = threads_worth(code_path, offered, *m, *n, *k);
    if (threads == 1)
        return serial(VORN_PRODUCT_ARGUMENTS, x, y, z);
    const Operands operands = describe(product, Params::threaded);
    gemm_omp_driver_v2<Dispatched<Types>>(operands.params, operands.a, operands.b, operands.c,
                                          initial_plan(code_path, offered, threads));
}

} // namespace

int threads_worth(int code_path, int offered, i64 m, i64 n, i64 k) {
    if (code_path == path::AVX512)
        return trimmed(offered, m * 0.125 * n * k);
    if (code_path == path::AVX512_ZEP)
        return many_core_threads(offered, m, n, k);
    if (m > 10 * n && n < offered && m / offered < 24)
        offered = int(std::max<i64>(1, m / 24)); // tall and thin: a thread for 24 rows
    return trimmed(offered, m * 0.25 * n * k);
}

} // namespace vorn

using namespace vorn;

void vorn_blas_gemm_s8u8s32_internal(VORN_PRODUCT_PARAMETERS(S8U8), int x, int y, int z) {
    choose_road<S8U8, vorn_blas_gemm_s8u8s32_kernel_kind, vorn_blas_gemm_s8u8s32_v1,
                vorn_blas_xgemm_s8u8s32>(VORN_PRODUCT_ARGUMENTS, x, y, z);
}

void vorn_blas_gemm_s16s16s32_internal(VORN_PRODUCT_PARAMETERS(S16S16), int x, int y, int z) {
    choose_road<S16S16, vorn_blas_gemm_s16s16s32_kernel_kind, vorn_blas_gemm_s16s16s32_v1,
                vorn_blas_xgemm_s16s16s32>(VORN_PRODUCT_ARGUMENTS, x, y, z);
}

void vorn_blas_gemm_s8u8s32_matrix_desc_init(const void*, const void*, const char* trans,
                                             const char* offset, i64 rows, i64 cols,
                                             const void* data, i64 elem_size, i64 ld,
                                             Matrix& matrix) {
    const std::int32_t code = offset_code(offset);
    Matrix::Address* const offset_at = code < 0 ? matrix.offset_at : offset_routine(code);
    matrix = describe(trans, rows, cols, data, elem_size, ld);
    matrix.offset_at = offset_at;
}
