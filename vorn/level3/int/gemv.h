// The 8-bit matrix-vector product on the calling thread, for every code path that has one.
#pragma once

#include "kernels/int/gemv_kernels.h"
#include "level3/int/scaling.h"

namespace vorn {

struct GemvPath {
    DotKernelA* signed_matrix;
    DotKernelB* unsigned_matrix;
    Rounding rounding;
};

// The arguments of an Xgemv (level3/int/paths.h) that are read. beta is 0 or 1. A strided y that
// gets no contiguous copy is computed without the kernels: no pair is clamped then, and the results
// saturate.
void gemv(const GemvPath& path, i64 m, i64 n, float alpha, const void* a, i64 lda, const void* x,
          float beta, std::int32_t* y, i64 incy, i64 shape);

} // namespace vorn
