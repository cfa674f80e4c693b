#pragma once

namespace vorn::test {

// As long as it lives, operator new throws on every thread.
struct FullHeap {
    FullHeap();
    FullHeap(const FullHeap&) = delete;
    ~FullHeap();
};

} // namespace vorn::test
