// The DGEMV kernels on a matrix that only memory holds, beside the fastest plain read of it.
#include "level3/dgemv.h"
#include "loops/loops.h"
#include "peak.h"
#include "service/processor.h"

namespace vorn::peak {
namespace {

const struct {
    const char* path;
    Features needs;
    vorn_dgemv_kernel_type* kernel;
    int aim;
} KERNELS[] = {{"7", feature::AVX512_SET, vorn_blas_avx512_dgemv_kernel, 75},
               {"6", feature::AVX512F, vorn_blas_avx512_zep_dgemv_kernel, 75},
               {"5", feature::AVX2_SET, vorn_blas_avx2_dgemv_kernel, 55},
               {"4", feature::AVX, vorn_blas_avx_dgemv_kernel, 55},
               {"3", feature::SSE4_2, vorn_blas_sse42_dgemv_kernel, 55},
               {"2", feature::SSSE3, vorn_blas_ssse3_dgemv_kernel, 55},
               {"generic", 0, vorn_blas_generic_dgemv_kernel, 55},
               {"repro", 0, vorn_blas_repro_dgemv_kernel, 55}};

const Area area("dgemv", [] {
    const i64 n = 4096, inc = 1;
    const double alpha = 1, beta = 0, operations = 2.0 * n * n;
    Array<double> a(n * n, 0.5), x(n, 0.25), y(n, 0);
    const auto read = processor().has(feature::AVX512F) ? read_512_loop
                      : processor().has(feature::AVX)   ? read_256_loop
                                                        : read_128_loop;
    const Work limit{operations, [&] { read(a.data(), n * n); }};
    for (const auto& line : KERNELS)
        for (const std::string trans : {"N", "T"}) {
            const auto run = [&] {
                line.kernel(trans.c_str(), &n, &n, &alpha, a.data(), &n, x.data(), &inc, &beta,
                            y.data(), &inc, 1);
            };
            if (processor().has(line.needs))
                measure({line.path,
                         "dgemv_kernel " + trans,
                         "4096 x 4096",
                         {operations, run},
                         limit,
                         line.aim});
        }
});

} // namespace
} // namespace vorn::peak
