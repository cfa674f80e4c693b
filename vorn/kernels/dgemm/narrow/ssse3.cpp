// The packed products of code path 2. That for processors with SSE4.1 uses nothing of it.
#include "kernels/dgemm/narrow/by_columns.h"
#include "kernels/dgemm/narrow/planes.h"

using namespace vorn;
using enum PlaceOfB;

namespace {

struct Path2 : ByColumns {
    using StripsOfA = Ssse3StripsOfA;
    using KernelStrips = Whole<StripsOfA, 4>;
};

struct Ssse3 : Path2 {
    using StripsOfB = Ssse3StripsOfB;
    static constexpr CopySchedule copying{.source = {256, Fetch::non_temporal}};
    static constexpr CopySchedule doubling{.source = {512, Fetch::non_temporal}, .panel = {1152}};

    static constexpr bool doubles(int) { return true; }
    static constexpr Schedule schedule(int cols) {
        return {.a = cols == 4 ? Stream{1536} : Stream{}, .c_before = {40}};
    }
};

struct Sse41 : Path2 {
    using StripsOfB = Sse41StripsOfB;
    static constexpr CopySchedule copying{.source = {128, Fetch::non_temporal}, .panel = {256}};
    static constexpr Stream fronts{4096};

    static constexpr Schedule schedule(int) {
        return {.a = {1536}, .c_before = {32, Fetch::non_temporal}};
    }
};

} // namespace

VORN_NARROW_COPY(vorn_blas_ssse3_dgemm_copy_scaled, copy_fours<Ssse3>)
VORN_NARROW_COPY(vorn_blas_ssse3_dgemm_copyan,
                 copy_fours_and_rest<Ssse3, vorn_blas_ssse3_dgemm_copy_scaled>)
VORN_NARROW_COPY(vorn_blas_ssse3_dgemm_copyat, copy_a<Ssse3, 'T'>)
VORN_NARROW_COPY(vorn_blas_ssse3_dgemm_copybn, copy_b<Ssse3, 'N'>)
VORN_NARROW_COPY(vorn_blas_ssse3_dgemm_copybt, copy_b<Ssse3, 'T'>)

VORN_PLANES_OF_A(vorn_blas_ssse3_dgemm_copya_planes, Ssse3::StripsOfA, Formats::both)
VORN_PLANES_OF_B(vorn_blas_ssse3_dgemm_copyb_planes, Ssse3::StripsOfB, Formats::both)

VORN_SPACED_KERNEL(vorn_blas_ssse3_dgemm_kernel_b0, Ssse3, in_place, Beta::zero)
VORN_SPACED_KERNEL(vorn_blas_ssse3_dgemm_kernel_b1, Ssse3, in_place, Beta::one)
VORN_SPACED_KERNEL(vorn_blas_ssse3_dgemm_kernel_mode2_b0, Ssse3, packed, Beta::zero)
VORN_SPACED_KERNEL(vorn_blas_ssse3_dgemm_kernel_mode2_b1, Ssse3, packed, Beta::one)

VORN_NARROW_COPY(vorn_blas_ssse3_dgemm_copy_scaled_sse41, copy_fours<Sse41>)
VORN_NARROW_COPY(vorn_blas_ssse3_dgemm_copyan_sse41,
                 copy_fours_and_rest<Sse41, vorn_blas_ssse3_dgemm_copy_scaled_sse41>)
VORN_NARROW_COPY(vorn_blas_ssse3_dgemm_copyat_sse41, copy_a<Ssse3, 'T'>)
VORN_NARROW_COPY(vorn_blas_ssse3_dgemm_copybn_sse41, copy_b<Sse41, 'N'>)
VORN_NARROW_COPY(vorn_blas_ssse3_dgemm_copybt_sse41, copy_b<Sse41, 'T'>)

VORN_PLANES_OF_A(vorn_blas_ssse3_dgemm_copya_planes_sse41, Sse41::StripsOfA,
                 Formats::real_by_complex)
VORN_PLANES_OF_B(vorn_blas_ssse3_dgemm_copyb_planes_sse41, Sse41::StripsOfB,
                 Formats::real_by_complex)

VORN_SPACED_KERNEL(vorn_blas_ssse3_dgemm_kernel_sse41_b0, Sse41, in_place, Beta::zero)
VORN_SPACED_KERNEL(vorn_blas_ssse3_dgemm_kernel_sse41_b1, Sse41, in_place, Beta::one)
VORN_SPACED_KERNEL(vorn_blas_ssse3_dgemm_kernel_sse41_b0_aligned, Sse41, in_place, Beta::zero)
VORN_SPACED_KERNEL(vorn_blas_ssse3_dgemm_kernel_sse41_b1_aligned, Sse41, in_place, Beta::one)
VORN_SPACED_KERNEL(vorn_blas_ssse3_dgemm_kernel_sse41_mode2_b0, Sse41, packed, Beta::zero)
VORN_SPACED_KERNEL(vorn_blas_ssse3_dgemm_kernel_sse41_mode2_b1, Sse41, packed, Beta::one)
VORN_SPACED_KERNEL(vorn_blas_ssse3_dgemm_kernel_sse41_mode2_b0_aligned, Sse41, packed, Beta::zero)
VORN_SPACED_KERNEL(vorn_blas_ssse3_dgemm_kernel_sse41_mode2_b1_aligned, Sse41, packed, Beta::one)
