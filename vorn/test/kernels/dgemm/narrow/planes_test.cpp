#include "kernels/dgemm/narrow/routines.h"
#include "layouts.h"
#include "support/routine.h"

namespace vorn::test {
namespace {

using namespace layout;
using narrow::REAL_BY_COMPLEX;
using narrow::THREE_PLANES;

struct PlaneCopies : Routine<narrow::PlaneCopyOfA> {
    narrow::PlaneCopyOfB* copy_b;
    const Layout &a, &b;
    bool has_three_planes = false;
};

// clang-format off
const PlaneCopies PLANE_COPIES[] = {
    {{"avx", vorn_blas_avx_dgemm_pack_a, feature::AVX},
     vorn_blas_avx_dgemm_pack_b_complex, FILLED_FOURS, AVX_COMPLEX_B},
    {{"sse42", vorn_blas_sse42_dgemm_pack_a, feature::SSE4_2},
     vorn_blas_sse42_dgemm_pack_b_complex, SSE42_A, SSE42_B},
    {{"ssse3", vorn_blas_ssse3_dgemm_copya_planes, feature::SSSE3},
     vorn_blas_ssse3_dgemm_copyb_planes, FILLED_FOURS, EXACT_FOURS, true},
    {{"sse41", vorn_blas_ssse3_dgemm_copya_planes_sse41, feature::SSSE3},
     vorn_blas_ssse3_dgemm_copyb_planes_sse41, FILLED_FOURS, EVEN_FOURS}};
// clang-format on

struct Call {
    std::int32_t format;
    bool of_b;
    const double* alpha = nullptr;

    bool is_complex() const { return of_b || format == THREE_PLANES; }
    int planes() const { return format == THREE_PLANES ? 3 : of_b ? 2 : 1; }

    double value(int plane, double re, double im, bool conjugate) const {
        if (alpha && !(alpha[0] == 1 && alpha[1] == 0)) {
            const double ar = alpha[0], ai = alpha[1];
            if (conjugate)
                return plane == 0 ? ar * re + ai * im : ai * re - ar * im;
            return plane == 0 ? ar * re - ai * im : re * ai + im * ar;
        }
        return plane == 0   ? re
               : plane == 1 ? (conjugate ? -im : im)
               : conjugate  ? re - im
                            : re + im;
    }
};

class NarrowPlanes : public OnRoutine<PlaneCopies> {
protected:
    std::int32_t copy(const Call& call, char letter, i64 lines, i64 depth, const Stored& x,
                      double* const* planes, i64 stride) const {
        if (call.of_b)
            return routine.copy_b(call.format, &letter, nullptr, nullptr, nullptr, &depth, &lines,
                                  x.data(), &x.ld, planes, &stride, call.alpha);
        return routine.call(call.format, &letter, nullptr, nullptr, nullptr, &lines, &depth,
                            x.data(), &x.ld, planes, &stride);
    }

    void expect_planes(const Call& call, char letter, i64 lines, i64 depth) const {
        const Layout& layout = call.of_b ? routine.b : routine.a;
        const bool along_depth = (letter == 'n') == call.of_b;
        const i64 size = call.is_complex() ? 2 : 1;
        Stored x('N', size * (along_depth ? depth : lines), along_depth ? lines : depth, {2});
        x.fill(random_reals);
        if (lines > 0) // only a plain copy keeps the other part of an infinity
            x.set(0, 0, std::numeric_limits<double>::infinity());

        std::vector<Stored> expected, planes;
        double* addresses[3] = {};
        planes.reserve(3);
        for (int plane = 0; plane < call.planes(); ++plane) {
            expected.push_back(layout.panel(lines, depth, [&](i64 line, i64 step) {
                const i64 i = size * (along_depth ? step : line), j = along_depth ? line : step;
                return call.value(plane, x(i, j), x(i + size - 1, j), letter == 'C');
            }));
            addresses[plane] = planes.emplace_back('N', expected.back().rows, 1).data();
        }
        ASSERT_EQ(copy(call, letter, lines, depth, x, addresses, layout.stride(depth)), 0);
        for (int plane = 0; plane < call.planes(); ++plane)
            ASSERT_TRUE(same_bits(planes[plane], expected[plane]))
                << "plane " << plane << " of " << call.planes() << ", " << letter << ", " << lines
                << " lines, depth " << depth;
    }
};

TEST_P(NarrowPlanes, HoldThePartsInTheirLayout) {
    const double one[] = {1, -0.0}, other[] = {0.3, -1.7};
    std::vector<Call> calls{
        {REAL_BY_COMPLEX, false}, {REAL_BY_COMPLEX, true, one}, {REAL_BY_COMPLEX, true, other}};
    if (routine.has_three_planes)
        calls.insert(calls.end(), {{THREE_PLANES, false}, {THREE_PLANES, true}});
    for (const Call& call : calls)
        for (const char letter : {'n', 't', 'C'})
            for (const i64 lines : {0, 1, 5, 6, 7, 9, 12, 23})
                for (const i64 depth : {4, 5})
                    ASSERT_NO_FATAL_FAILURE(expect_planes(call, letter, lines, depth));
}

TEST_P(NarrowPlanes, RefuseOtherFormats) {
    const Stored x('N', 2, 1);
    for (const bool of_b : {false, true})
        for (const std::int32_t format : {0, 4095, 4352, routine.has_three_planes ? 257 : 256})
            EXPECT_EQ(copy({format, of_b}, 'N', 1, 1, x, nullptr, 16), 1) << format;
}

INSTANTIATE_TEST_SUITE_P(All, NarrowPlanes, testing::ValuesIn(PLANE_COPIES),
                         testing::PrintToStringParamName());

} // namespace
} // namespace vorn::test
