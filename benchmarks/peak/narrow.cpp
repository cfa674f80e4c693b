// The panel kernels of code paths 4 to 0.
#include "kernels/dgemm/narrow/routines.h"
#include "multiply_add.h"
#include "service/processor.h"

namespace vorn::peak {
namespace {

using namespace narrow;

constexpr i64 M = 384, N = 240;

struct Family {
    const char* path;
    Features needs;
    Work limit;
    i64 m_r = 0, n_r = 0; // where the strips lie at a stride
};

template <class Kernel>
void kernel(const Family& family, const char* name, Kernel* routine, i64 k = 256) {
    if (!processor().has(family.needs))
        return;
    Array<double> a(M * k, 0.5), b(k * N, 0.25), c(M * N, 0), work(24 * k, 0);
    const i64 lda = family.m_r * k, ldb = family.n_r * k;
    const ZenBlock block{a.data(), b.data(), c.data(), M, N, k, M};
    const auto run = [&] {
        if constexpr (std::is_same_v<Kernel, AvxKernel>)
            routine(&M, &N, &k, nullptr, a.data(), b.data(), c.data(), M);
        else if constexpr (std::is_same_v<Kernel, SpacedKernel>)
            routine("N", "N", &M, &N, &k, nullptr, a.data(), &lda, b.data(), &ldb, nullptr,
                    c.data(), &M, work.data());
        else if constexpr (std::is_same_v<Kernel, GenericKernel>)
            routine(&M, &N, &k, a.data(), b.data(), nullptr, c.data(), &M, work.data(), nullptr);
        else
            routine(&block);
    };
    measure({family.path, name, shape(M, N, k), {2.0 * M * N * k, run}, family.limit, 75});
}

// A kernel whose twins are the same code stands for them all.
const Area area("narrow", [] {
    const Family avx{"4", feature::AVX, mul_add_256()},
        sse42{"3", feature::SSE4_2, mul_add_128(), 2, 8},
        ssse3{"2", feature::SSSE3, mul_add_128(), 4, 4}, generic{"0", 0, mul_add_128()},
        fam10h{"0", feature::SSE3, mul_add_128(), 4, 4}, zen{"0", feature::AVX2_SET, fma_256()};
    kernel(avx, "dgemm_kernel_b0", vorn_blas_avx_dgemm_kernel_b0);
    kernel(avx, "dgemm_kernel_b1", vorn_blas_avx_dgemm_kernel_b1);
    kernel(avx, "dgemm_kernel_large_b0", vorn_blas_avx_dgemm_kernel_large_b0);
    kernel(avx, "dgemm_kernel_large_b1", vorn_blas_avx_dgemm_kernel_large_b1);
    kernel(sse42, "dgemm_kernel_mode2_b0", vorn_blas_sse42_dgemm_kernel_mode2_b0);
    kernel(sse42, "dgemm_kernel_mode2_b1", vorn_blas_sse42_dgemm_kernel_mode2_b1);
    kernel(ssse3, "dgemm_kernel_mode2_b0", vorn_blas_ssse3_dgemm_kernel_mode2_b0);
    kernel(ssse3, "dgemm_kernel_mode2_b1", vorn_blas_ssse3_dgemm_kernel_mode2_b1);
    kernel(ssse3, "dgemm_kernel_sse41_mode2_b0", vorn_blas_ssse3_dgemm_kernel_sse41_mode2_b0);
    kernel(ssse3, "dgemm_kernel_sse41_mode2_b1", vorn_blas_ssse3_dgemm_kernel_sse41_mode2_b1);
    kernel(generic, "dgemm_kernel", vorn_blas_generic_dgemm_kernel, 128);
    kernel(generic, "dgemm_kernel_ktail", vorn_blas_generic_dgemm_kernel_ktail, 128);
    kernel(fam10h, "dgemm_kernel_alt", vorn_blas_generic_dgemm_kernel_alt);
    kernel(zen, "dgemm_kernel_zen", vorn_blas_generic_dgemm_kernel_zen);
});

} // namespace
} // namespace vorn::peak
