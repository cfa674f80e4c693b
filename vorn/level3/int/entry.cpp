#include "level3/int/entry.h"

#include "level3/int/driver.h"
#include "service/output.h"
#include "service/verbose_line.h"

#include <algorithm>
#include <string_view>

using namespace vorn;

namespace {

// Counted from 1; 0 if all are right. Nothing behind a wrong argument is read.
int first_wrong_argument(const char* transa, const char* transb, const char* offsetc, const int* m,
                         const int* n, const int* k, const int* lda, const int* ldb,
                         const int* ldc) {
    const bool plain_a = vorn_serv_lsame(transa, "N"), plain_b = vorn_serv_lsame(transb, "N");
    if (!plain_a && !vorn_serv_lsame(transa, "T"))
        return 1;
    if (!plain_b && !vorn_serv_lsame(transb, "T"))
        return 2;
    if (!offsetc || offset_code(offsetc) < 0)
        return 3;
    if (*m < 0)
        return 4;
    if (*n < 0)
        return 5;
    if (*k < 0)
        return 6;
    if (*lda < std::max(1, plain_a ? *m : *k))
        return 9;
    if (*ldb < std::max(1, plain_b ? *k : *n))
        return 12;
    if (*ldc < std::max(1, *m))
        return 16;
    return 0;
}

int report(std::string_view routine, int position) {
    if (position != 0)
        vorn_xerbla(routine.data(), &position, int(routine.size()));
    return position != 0;
}

template <class Types, auto check_args, Xgemm<Types>* internal>
void entry(VORN_ENTRY_PARAMETERS(Types)) {
    vorn_set_xerbla_if_unset(vorn_xerbla_builtin);
    const bool valid = check_args(VORN_PRODUCT_ARGUMENTS) == 0;
    const bool verbose = *vorn_verbose_mode() == 1;
    const double start = verbose ? vorn_second() : 0;
    if (valid) {
        const i64 wide_m = *m, wide_n = *n, wide_k = *k;
        const i64 wide_lda = *lda, wide_ldb = *ldb, wide_ldc = *ldc;
        internal(transa, transb, offsetc, &wide_m, &wide_n, &wide_k, alpha, a, &wide_lda, ao, b,
                 &wide_ldb, bo, beta, c, &wide_ldc, co, 1, 1, 1);
    }
    if (!verbose)
        return;

    vorn_verbose_record line{.call = "", .seconds = vorn_second() - start};
    const auto letter = [](const char* text) { return text && *text > ' ' ? *text : '?'; };
    const auto value = [](const int* count) { return count ? *count : 0; };
    const auto address = [](const void* pointer) { return pointer; };
    vorn_serv_snprintf_max(line.call, sizeof line.call, sizeof line.call - 1,
                           "%s(%c,%c,%c,%d,%d,%d,%p,%p,%d,%p,%p,%d,%p,%p,%p,%d,%p)", Types::name,
                           letter(transa), letter(transb), letter(offsetc), value(m), value(n),
                           value(k), address(alpha), address(a), value(lda), address(ao),
                           address(b), value(ldb), address(bo), address(beta), address(c),
                           value(ldc), address(co));
    vorn_serv_verbose_print(interface::LP64, line.call, line.seconds);
}

} // namespace

// The checks take their entry's whole list, though they read only letters and counts.
#pragma GCC diagnostic ignored "-Wunused-parameter"

int vorn_blas_gemm_s8u8s32_check_args(VORN_ENTRY_PARAMETERS(S8U8)) {
    return report("GEMM_S8U8S32 ",
                  first_wrong_argument(transa, transb, offsetc, m, n, k, lda, ldb, ldc));
}

int vorn_blas_gemm_s16s16s32_check_args(VORN_ENTRY_PARAMETERS(S16S16)) {
    return report("GEMM_S16S16S32 ",
                  first_wrong_argument(transa, transb, offsetc, m, n, k, lda, ldb, ldc));
}

void GEMM_S8U8S32(VORN_ENTRY_PARAMETERS(S8U8)) {
    entry<S8U8, vorn_blas_gemm_s8u8s32_check_args, vorn_blas_gemm_s8u8s32_internal>(
        VORN_PRODUCT_ARGUMENTS);
}

void GEMM_S16S16S32(VORN_ENTRY_PARAMETERS(S16S16)) {
    entry<S16S16, vorn_blas_gemm_s16s16s32_check_args, vorn_blas_gemm_s16s16s32_internal>(
        VORN_PRODUCT_ARGUMENTS);
}
