#include "kernels/dgemm/narrow/zen.h"

using namespace vorn;

void vorn_blas_generic_dgemm_kernel_zen_fma4(const narrow::ZenBlock* block) {
    zen_kernel<Fma4>(*block);
}
