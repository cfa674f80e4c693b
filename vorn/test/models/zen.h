// The kernel for FMA4, built from the same template over a scalar model of that instruction. It
// needs AVX. Link `vorn_zen_model`.
#pragma once

#include "kernels/dgemm/narrow/routines.h"

namespace vorn::test {

narrow::ZenKernel model_kernel_zen_fma4;

} // namespace vorn::test
