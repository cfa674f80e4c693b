// The two block drivers of an integer descriptor. They reach packers and kernels only through its
// slots, and turn to its fallback when they get no memory.
#pragma once

#include "level3/int/blocks.h"
#include "level3/int/paths.h"
#include "level3/int/scaling.h"

namespace vorn {

// What the drivers know of a code path and a width beyond the descriptor.
struct DriverPath {
    const char* name;
    InitCopy* init_copy;
    Submatrix* submatrix;
    Rounding rounding;
};

// Packs A and B into buffers of its own. A work record that is handed in gives the block sizes, and
// is left as it is.
std::int32_t compute(const DriverPath& path, const Params& params, const Matrix& a, const Matrix& b,
                     const Matrix& c, const Work* work, const IntDesc& desc);

// For one k block whose A is in the work record's panel already, with alpha 1 and beta 0 or 1. The
// record's buffer holds the panel for B.
std::int32_t compute_packed_a(const DriverPath& path, const Params& params, const Matrix& a,
                              const Matrix& b, const Matrix& c, const Work* work,
                              const IntDesc& desc);

// The three calls through a descriptor that a product is made of.
void pack_a(const IntDesc& desc, const Params& params, const Matrix& block, Matrix panel,
            i64 diagonal = 0);
void pack_b(const IntDesc& desc, const Params& params, const Matrix& block, Matrix panel,
            i64 diagonal = 0);
void multiply_panels(const IntDesc& desc, const Matrix& a_panel, const Matrix& b_panel, float beta,
                     const Matrix& c, std::int32_t offset_kind);

} // namespace vorn
