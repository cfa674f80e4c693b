// How a code path with native kernels sets a product up: first the blocking record, which says
// which form of kernel runs, then the descriptor with that form's routines.
#pragma once

#include "level3/int/paths.h"

#include <optional>

namespace vorn {

using InitBlocking = void(Blocking& blocking);
using FinishBlocking = std::int32_t(Blocking* blocking);

struct RegisterBlock {
    i64 m_r, n_r, k_granule = 1;
};

// A record that isn't finished yet.
Blocking raw_blocking(RegisterBlock block, FinishBlocking* finish);

// The body of every `blocking_finish`. The second block is for the copy mode `unpacked`, which no
// plan asks for and no kernel has.
std::int32_t settle_blocking(Blocking& blocking, RegisterBlock block,
                             std::optional<RegisterBlock> if_unpacked = {});

// The body of every `set_blocking`. Only path 6 follows the plan's `wide16_flag`.
std::int32_t set_blocking(InitBlocking* init, bool may_widen, const Plan& plan, Blocking& blocking);

// What a descriptor holds for every form of one path and width.
struct Drivers {
    i64 blocks[3]; // no integer routine reads them
    const char* name;
    IntFamily::Slot3* update_c;
    IntFamily::Driver *compute, *compute_packed_a;
    IntFamily::Fallback* fallback;
};

// What it holds for one form.
struct KernelForm {
    IntFamily::Copy *a_n, *a_t, *b_n, *b_t;
    IntFamily::Kernel* kernel_call;
};

// The body of every `init_kernel_desc`.
void bind_descriptor(const Drivers& drivers, const KernelForm& form, const Params& params,
                     const Matrix& a, const Matrix& b, const Blocking& blocking, IntDesc& desc);

// A whole product on the calling thread.
void serial_product(InitBlocking* init_blocking, InitKernelDesc* init_kernel_desc,
                    const Operands& operands);

} // namespace vorn
