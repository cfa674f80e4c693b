// DTRSM and DTRMM on code paths 7, 6 and 5, in their four variants.
#include "kernels/triangular/tile_kernels.h"
#include "level3/wide/paths.h"
#include "multiply_add.h"
#include "service/processor.h"

#include <algorithm>

namespace vorn::peak {
namespace {

using namespace wide;

constexpr i64 ORDER = 1000, CELLS = ORDER * ORDER;

template <class Path>
void operation(const char* path, Variant variant, bool unit, const Work& limit, int aim) {
    Array<double> a(CELLS, 1e-4), b(CELLS, 0);
    for (i64 i = 0; i < ORDER; ++i)
        a.data()[i * (ORDER + 1)] = 2;
    const bool upper = variant.number % 2;
    const auto run = [&] {
        Params params{.side = variant.left() ? "L" : "R",
                      .uplo = upper ? "U" : "L",
                      .diag = unit ? "U" : "N",
                      .transa = "N",
                      .alpha = 1,
                      .side_code = !variant.left(),
                      .uplo_code = !upper,
                      .diag_code = !unit,
                      .op = variant.solve ? Params::dtrsm : Params::dtrmm};
        Matrix triangle = describe("N", ORDER, ORDER, a.data(), sizeof(double), ORDER);
        triangle.flags |=
            (upper ? Matrix::upper : Matrix::lower) | (unit ? Matrix::unit_diagonal : 0);
        const Matrix result = describe("N", ORDER, ORDER, b.data(), sizeof(double), ORDER);
        Desc desc;
        Path::init_blocking(desc.blocking);
        Path::init_desc(params, triangle, result, nullptr, desc.blocking, desc);
        desc.driver(params, triangle, result, nullptr, nullptr, desc);
    };
    measure({path,
             (variant.solve ? "dtrsm " : "dtrmm ") + std::to_string(variant.number),
             shape(ORDER, ORDER, ORDER),
             {double(CELLS) * ORDER, run},
             limit,
             aim,
             [&] { std::fill_n(b.data(), CELLS, 0.5); }});
}

template <class Path>
void operations(const char* path, Features needs, bool unit, const Work& limit, int aim) {
    if (processor().has(needs))
        for (const bool solve : {true, false})
            for (int number = 1; number <= 4; ++number)
                operation<Path>(path, {solve, number}, unit, limit, aim);
}

// Path 6 gets a unit diagonal: few processors have the instruction for its reciprocals.
const Area area("triangular", [] {
    operations<Path7>("7", feature::AVX512_SET, false, fma_512(), 70);
    operations<Path6>("6", feature::AVX512F, true, fma_512(), 55);
    operations<Path5>("5", feature::AVX2_SET, false, fma_256(), 70);
});

} // namespace
} // namespace vorn::peak
