// The kernels whose instructions few processors have, built from the same templates over scalar
// models of those instructions. They run on any x86-64 processor. Link `vorn_int_models`.
#pragma once

#include "kernels/int/kernels.h"

namespace vorn::test {

// In place of `kernels_4vnniw_16x28`.
extern const KernelSet<WordKernel> model_4vnniw_16x28;

// In place of the two tile kernels. Where the processor would refuse an instruction, they abort.
ByteKernel model_amx_32x32_b0, model_amx_32x32_b1;

// The model's tiles on the calling thread.
int tile_configurations_loaded(); // since the thread began
bool tiles_are_released();

} // namespace vorn::test
