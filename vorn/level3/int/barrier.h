// How the threads of one team wait for each other. OpenMP's own barrier always takes a whole
// region.
#pragma once

#include "service/lock.h"

#include <emmintrin.h>

#include <atomic>
#include <cstdint>

// Both counts only grow, so a barrier can be passed again at once.
struct vorn_gemm_barrier {
    alignas(64) std::atomic<std::uint64_t> arrived = 0;
    alignas(64) std::atomic<std::uint64_t> released = 0;
};

// Returns when all `size` threads have called it; what each wrote before is then visible to all.
// `worker` is 0 for exactly one of them.
void vorn_serv_thread_barrier(vorn_gemm_barrier& barrier, int worker, int size);

namespace vorn {

// Spins at first. If that takes long, the awaited thread probably needs this core.
template <class Condition>
void wait_until(Condition holds) {
    constexpr int SPINS = 5000;
    for (int spin = 0; spin < SPINS; ++spin) {
        if (holds())
            return;
        _mm_pause();
    }
    do
        vorn_serv_yield();
    while (!holds());
}

} // namespace vorn
