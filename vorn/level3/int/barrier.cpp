#include "level3/int/barrier.h"

void vorn_serv_thread_barrier(vorn_gemm_barrier& barrier, int worker, int size) {
    if (size == 1)
        return;
    // `released` can't move before this thread has arrived.
    const std::uint64_t target = barrier.released + size - 1;
    if (worker) {
        ++barrier.arrived;
        vorn::wait_until([&] { return barrier.released >= target; });
    } else {
        vorn::wait_until([&] { return barrier.arrived >= target; });
        barrier.released.store(target, std::memory_order_release);
    }
}
