// The largest tiles of the kernels on dense panels, and their prefetches. A tile goes through the
// depth in passes. Distances are bytes.
#pragma once

#include "kernels/prefetch.h"

namespace vorn {
namespace {

struct Shape {
    int rows, cols;
    int pass;             // bytes of depth
    int a_ahead, b_ahead; // each pass asks for as much as it reads, this far ahead

    // Meanwhile a later strip of A is fetched, one address a pass.
    struct {
        Fetch fetch;
        int strips, ahead, step;
    } far_a;

    // From `lead` passes before the end, each asks for one column of C, `rounds` times round.
    struct {
        Fetch fetch;
        int lead, rounds;
    } c;
};

// clang-format off
constexpr Shape
    bytes_48x8{48, 8, 16, 320, 256, {Fetch::first_level,  2, 320, 64}, {Fetch::write,       16, 2}},
    words_48x8{48, 8, 16, 320, 256, {Fetch::first_level,  1, 320, 64}, {Fetch::write,       16, 2}},
    any_24x4  {24, 4, 16, 704, 384, {Fetch::second_level, 1, 704,  8}, {Fetch::write,       36, 1}},
    bytes_16x4{16, 4, 16, 704, 384, {Fetch::second_level, 1, 704,  8}, {Fetch::write,       20, 1}},
    words_16x4{16, 4, 16, 704, 384, {Fetch::second_level, 1, 704,  8}, {Fetch::write,       36, 1}},
    any_16x2  {16, 2,  8, 512, 128, {Fetch::second_level, 1, 512,  4}, {Fetch::first_level,  8, 1}};
// clang-format on

} // namespace
} // namespace vorn
