// The loop nests of code paths 4, 3 and 2. All that depends on the processor is in the descriptor.
#include "level3/narrow/driver.h"
#include "service/xerbla.h"

#include <memory>

namespace vorn::narrow {
namespace {

using Desc = vorn_dgemm_block_desc;

void pack_a(const Desc& desc, const Product& block, double* panel) {
    (block.a_is_plain() ? desc.copy_a_n : desc.copy_a_t)(
        &block.m, &block.k, block.a, &block.lda, panel, &desc.a_layout.sliver_len, &block.alpha);
}

void pack_b(const Desc& desc, const Product& block) {
    (block.b_is_plain() ? desc.copy_b_n : desc.copy_b_t)(
        &block.k, &block.n, block.b, &block.ldb, desc.b_panel, &desc.b_layout.sliver_len, nullptr);
}

void run_kernel(const Desc& desc, Product block, const double* a_panel, std::int32_t mode) {
    block.alpha = 1;
    block.a = a_panel, block.lda = desc.a_layout.sliver_len;
    if (mode == kernel_mode::PACKED) {
        block.b = desc.b_panel, block.ldb = desc.b_layout.sliver_len;
        block.k = round_up(block.k, desc.k_r);
    }
    block.give_to(desc.kernel, desc.work_panel, mode);
}

void columns_outside(const Desc& desc, const Product& whole, std::int32_t mode) {
    for (i64 j = 0; j < whole.n; j += desc.n_block)
        for (i64 p = 0; p < whole.k; p += desc.k_block) {
            const Product all_rows = whole.columns(j, desc.n_block).steps(p, desc.k_block);
            if (mode == kernel_mode::PACKED)
                pack_b(desc, all_rows);
            for (i64 i = 0; i < whole.m; i += desc.m_block) {
                const Product block = all_rows.rows(i, desc.m_block);
                pack_a(desc, block, desc.a_panel);
                run_kernel(desc, block, desc.a_panel, mode);
            }
        }
}

// Each strip of A meets the first block of B while it is still in the cache. If there is no other,
// all strips can take the same place.
void pack_a_on_the_way(const Desc& desc, const Product& first_block, bool keep) {
    for (i64 i = 0; i < first_block.m; i += desc.m_r) {
        const Product strip = first_block.rows(i, desc.m_r);
        double* place = desc.a_panel + (keep ? i * strip.k : 0);
        pack_a(desc, strip, place);
        run_kernel(desc, strip, place, kernel_mode::PACKED);
    }
}

void rows_outside(const Desc& desc, const Product& whole) {
    for (i64 i = 0; i < whole.m; i += desc.m_block)
        for (i64 p = 0; p < whole.k; p += desc.k_block) {
            const Product all_columns = whole.rows(i, desc.m_block).steps(p, desc.k_block);
            for (i64 j = 0; j < whole.n; j += desc.n_block) {
                const Product block = all_columns.columns(j, desc.n_block);
                pack_b(desc, block);
                if (j == 0)
                    pack_a_on_the_way(desc, block, block.n < whole.n);
                else
                    run_kernel(desc, block, desc.a_panel, kernel_mode::PACKED);
            }
        }
}

// False if there was no memory; C is then untouched.
bool run_packed(const Path& path, const Product& product, std::int32_t code, Desc& desc) {
    const bool in_place = code == strategy::B_IN_PLACE;
    const std::int32_t wanted = in_place ? command::A_AND_WORK : command::ALL;
    void* block = nullptr;
    desc.plan_buffers(wanted, size_mode::CLIPPED, &product.m, &product.n, &product.k, &desc);
    desc.alloc_buffers(wanted, &block, &desc);
    if (vorn_serv_alloc_failed(block, "DGEMM"))
        return false;
    const std::unique_ptr<void, Release*> owner(block, path.release);
    if (code == strategy::KEEP_A)
        rows_outside(desc, product);
    else
        columns_outside(desc, product, in_place ? kernel_mode::IN_PLACE : kernel_mode::PACKED);
    return true;
}

} // namespace

std::int32_t multiply_blocks(const Path& path, Product product, std::int32_t code, Desc& desc) {
    using namespace strategy;
    if (product.is_empty())
        return 0;
    if (desc.m_block == 0 || desc.n_block == 0 || desc.k_block == 0)
        desc.block_sizes(&product.m, &product.n, &product.k, &desc);
    if (code == CHOOSE)
        code = product.give_to(path.strategy, &desc);
    // The mask counts: B in place needs kernels for it, and keeping A needs dense strips.
    if ((code != PACK_B && code != B_IN_PLACE && code != KEEP_A) || !(code & desc.code_mask))
        return 1;

    product.apply_beta(path.scale_c, code != B_IN_PLACE);
    if (product.alpha == 0)
        return 0;
    const bool is_small =
        product.m < desc.m_min || product.n < desc.n_min || product.k < desc.k_min;
    if (is_small || !run_packed(path, product, code, desc))
        product.give_to(path.small);
    return 0;
}

} // namespace vorn::narrow
