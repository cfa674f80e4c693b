// One thread's stretch of rows, columns or depth.
#pragma once

#include "kernels/index.h"

namespace vorn {

struct Share {
    i64 first, count;

    i64 end() const { return first + count; }
    bool operator==(const Share&) const = default;
};

// Part `part` of `parts`, counted from 0, when all but the last have this size. The last takes
// whatever is left.
constexpr Share sized_share(i64 total, i64 size, i64 parts, i64 part) {
    return {part * size, part + 1 < parts ? size : total - part * size};
}

constexpr Share even_share(i64 total, i64 parts, i64 part) {
    return sized_share(total, total / parts, parts, part);
}

} // namespace vorn
