// DGEMM on code paths 7, 6 and 5: two shapes that run in place, and one that is packed.
#include "level3/xdgemm.h"
#include "multiply_add.h"
#include "service/processor.h"

namespace vorn::peak {
namespace {

void product(const char* path, Dgemm* xdgemm, const Work& limit, i64 m, i64 n, i64 k, int aim) {
    Array<double> a(m * k, 0.5), b(k * n, 0.25), c(m * n, 0);
    const double alpha = 1, beta = 0;
    const auto run = [&] {
        xdgemm("N", "N", &m, &n, &k, &alpha, a.data(), &m, b.data(), &k, &beta, c.data(), &m);
    };
    measure({path, "xdgemm", shape(m, n, k), {2.0 * m * n * k, run}, limit, aim});
}

void products(const char* path, Features needs, Dgemm* xdgemm, const Work& limit, int packed_aim) {
    if ((processor().features & needs) != needs)
        return;
    product(path, xdgemm, limit, 240, 48, 384, 80);
    product(path, xdgemm, limit, 2000, 64, 2000, 80);
    product(path, xdgemm, limit, 2000, 2000, 2000, packed_aim);
}

const Area area("wide", [] {
    products("7", feature::AVX512_SET, vorn_blas_avx512_xdgemm, fma_512(), 80);
    products("6", feature::AVX512F, vorn_blas_avx512_zep_xdgemm, fma_512(), 70);
    products("5", feature::AVX2_SET, vorn_blas_avx2_xdgemm, fma_256(), 80);
});

} // namespace
} // namespace vorn::peak
