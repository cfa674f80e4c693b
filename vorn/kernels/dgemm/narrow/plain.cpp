// The packed product of the generic path. No address shows in its results, so the reproducible
// twin has the same routines.
#include "kernels/dgemm/narrow/by_columns.h"

using namespace vorn;

namespace {

struct Generic : ByColumns {
    using StripsOfA = Whole<DenseStrips<2>, 2>;
    using StripsOfB = Whole<DenseStrips<12>, 4>;
    static constexpr CopySchedule doubling{.source = {128, Fetch::non_temporal}};

    static constexpr bool doubles(int) { return true; }
    static constexpr Schedule schedule(int) { return {.a = {128}, .c_before = {0}}; }
};

} // namespace

#define VORN_GENERIC_COPY_OF_B(name, letter)                                                       \
    void name(const i64* depth, const i64* cols, const double* x, const i64* ld, double* panel) {  \
        copy_b<Generic, letter>({*depth, *cols, x, *ld, panel});                                   \
    }

#define VORN_GENERIC_KERNEL(name)                                                                  \
    void name(const i64* m, const i64* n, const i64* k, const double* a, const double* b,          \
              const i64*, double* c, const i64* ldc, double* work, const double*) {                \
        ColumnKernel<Generic, Generic::StripsOfA, Store>{{},  *m, *k, a, c, *ldc, {.add = true},   \
                                                         work}                                     \
            .with_panel(*n, b);                                                                    \
    }

VORN_DENSE_COPY(vorn_blas_generic_dgemm_copyan, copy_a<Generic, 'N'>)
VORN_DENSE_COPY(vorn_blas_generic_dgemm_copyat, copy_a<Generic, 'T'>)
VORN_DENSE_COPY(vorn_blas_repro_dgemm_copyat, copy_a<Generic, 'T'>)

VORN_GENERIC_COPY_OF_B(vorn_blas_generic_dgemm_copybn, 'N')
VORN_GENERIC_COPY_OF_B(vorn_blas_repro_dgemm_copybn, 'N')
VORN_GENERIC_COPY_OF_B(vorn_blas_generic_dgemm_copybt, 'T')

VORN_GENERIC_KERNEL(vorn_blas_generic_dgemm_kernel)
VORN_GENERIC_KERNEL(vorn_blas_generic_dgemm_kernel_ktail)
