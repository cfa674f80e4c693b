// The serial integer products of the code paths without integer kernels. The entries take the
// threaded double road there, so only a direct call of a dispatcher comes here.
#include "level3/int/double_panels.h"
#include "level3/int/paths.h"
#include "service/cpu.h"
#include "service/xerbla.h"

using namespace vorn;

namespace {

// A panel that is refused is reported under the name, and leaves C as it is.
template <Dgemm* dgemm, bool Fused = false, class Types>
void via_double(const Product<Types>& p, const char* name = Types::name) {
    const Share m{0, p.m}, n{0, p.n}, k{0, p.k};
    if (p.m < 1 || p.n < 1)
        return;
    if (p.k < 1)
        return round_back<Fused>(p, m, n, [](i64, i64) { return 0.0; });
    DoublePanels<Types> panels(p);
    if (!panels.allocate(vorn_serv_check_alloc, name))
        return;
    panels.widen_a(m, k);
    panels.widen_b(k, n);
    panels.multiply(dgemm, m, n);
    panels.template narrow<Fused>(m, n);
}

} // namespace

void vorn_blas_avx512_zep_xgemm_s8u8s32(VORN_PRODUCT_PARAMETERS(S8U8), int, int, int) {
    if (vorn_serv_cpu_is_avx512_zep_e1())
        vorn_blas_avx512_zep_gemm_s8u8s32_4vnniw(VORN_PRODUCT_ARGUMENTS);
    else
        via_double<vorn_blas_avx512_zep_xdgemm, true>(VORN_PRODUCT(S8U8), "XGEMM_S8U8S32");
}

void vorn_blas_avx512_zep_xgemm_s16s16s32(VORN_PRODUCT_PARAMETERS(S16S16), int, int, int) {
    if (vorn_serv_cpu_is_avx512_zep_e1())
        vorn_blas_avx512_zep_gemm_s16s16s32_4vnniw(VORN_PRODUCT_ARGUMENTS);
    else
        via_double<vorn_blas_avx512_zep_xdgemm>(VORN_PRODUCT(S16S16), "XGEMM_S16S16S32");
}

void vorn_blas_ssse3_xgemm_s8u8s32(VORN_PRODUCT_PARAMETERS(S8U8), int, int, int) {
    via_double<vorn_blas_ssse3_xdgemm>(VORN_PRODUCT(S8U8));
}

void vorn_blas_ssse3_xgemm_s16s16s32(VORN_PRODUCT_PARAMETERS(S16S16), int, int, int) {
    via_double<vorn_blas_ssse3_xdgemm>(VORN_PRODUCT(S16S16));
}

void vorn_blas_generic_xgemm_s8u8s32(VORN_PRODUCT_PARAMETERS(S8U8), int, int, int) {
    via_double<vorn_blas_generic_xdgemm>(VORN_PRODUCT(S8U8));
}

void vorn_blas_generic_xgemm_s16s16s32(VORN_PRODUCT_PARAMETERS(S16S16), int, int, int) {
    via_double<vorn_blas_generic_xdgemm>(VORN_PRODUCT(S16S16));
}

void vorn_blas_repro_xgemm_s8u8s32(VORN_PRODUCT_PARAMETERS(S8U8), int, int, int) {
    via_double<vorn_blas_repro_xdgemm>(VORN_PRODUCT(S8U8));
}

void vorn_blas_repro_xgemm_s16s16s32(VORN_PRODUCT_PARAMETERS(S16S16), int, int, int) {
    via_double<vorn_blas_repro_xdgemm>(VORN_PRODUCT(S16S16));
}
