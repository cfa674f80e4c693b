#include "level3/int/framework.h"

namespace vorn {
namespace {

constexpr i64 VECTOR_WIDTH = 16;

// No planner gives the work modes 3 and 5. The others leave the choice to the finishing routine.
std::int32_t copy_mode_for(std::int32_t work_mode) {
    return work_mode == Plan::own_panels ? Blocking::pack_both
           : work_mode == Plan::shared_a ? Blocking::a_is_packed
           : work_mode == 3              ? 32
           : work_mode == 5              ? Blocking::unpacked
                                         : 0;
}

} // namespace

Blocking raw_blocking(RegisterBlock block, FinishBlocking* finish) {
    return {.m_r = block.m_r,
            .n_r = block.n_r,
            .k_granule = block.k_granule,
            .vector_width = VECTOR_WIDTH,
            .finish = finish};
}

std::int32_t settle_blocking(Blocking& blocking, RegisterBlock block,
                             std::optional<RegisterBlock> if_unpacked) {
    if (if_unpacked && blocking.copy_mode == Blocking::unpacked) {
        block = *if_unpacked;
        blocking.kernel_variant = 4;
    }
    return finish_blocking(blocking, block.m_r, block.n_r, block.k_granule, VECTOR_WIDTH);
}

std::int32_t set_blocking(InitBlocking* init, bool may_widen, const Plan& plan,
                          Blocking& blocking) {
    init(blocking);
    if (const std::int32_t mode = copy_mode_for(plan.work_mode))
        blocking.copy_mode = mode;
    if (may_widen && plan.wide16_flag && blocking.copy_mode != Blocking::unpacked)
        blocking.wide16_flag = 1;
    return blocking.finish(&blocking);
}

void bind_descriptor(const Drivers& drivers, const KernelForm& form, const Params& params,
                     const Matrix& a, const Matrix& b, const Blocking& blocking, IntDesc& desc) {
    desc.blocking = blocking;
    desc.blocking.finish(&desc.blocking);
    desc.block0 = drivers.blocks[0];
    desc.block1 = drivers.blocks[1];
    desc.block2 = drivers.blocks[2];
    if (params.op == Params::serial)
        desc.name = drivers.name;
    desc.slot1 = a.is_transposed() ? form.a_t : form.a_n;
    desc.slot2 = b.is_transposed() ? form.b_t : form.b_n;
    desc.slot3 = drivers.update_c;
    desc.aux1 = desc.aux2 = nullptr;
    desc.kernel = form.kernel_call;
    desc.driver = desc.blocking.copy_mode == Blocking::a_is_packed ? drivers.compute_packed_a
                                                                   : drivers.compute;
    desc.fallback = drivers.fallback;
}

void serial_product(InitBlocking* init_blocking, InitKernelDesc* init_kernel_desc,
                    const Operands& operands) {
    const auto& [params, a, b, c] = operands;
    if (c.rows <= 0 || c.cols <= 0)
        return;
    IntDesc desc;
    init_blocking(desc.blocking);
    init_kernel_desc(params, a, b, c, desc.blocking, desc);
    if (params.alpha == 0)
        desc.slot3(c, &params.beta, params.offsetc_code);
    else
        desc.driver(params, a, b, c, nullptr, desc);
}

} // namespace vorn
