#include "service/lock.h"

#include <sched.h>
#include <xmmintrin.h>

namespace {

constexpr int TRIES_BEFORE_YIELDING = 5000;

} // namespace

int vorn_serv_try_lock(std::atomic<std::int32_t>* word) {
    // Looking first keeps waiters from pulling the cache line away from the holder.
    std::int32_t free = 0;
    return word->load(std::memory_order_relaxed) == 0 && word->compare_exchange_strong(free, 1);
}

int vorn_serv_lock(std::atomic<std::int32_t>* word) {
    for (int tries = 0; !vorn_serv_try_lock(word);) {
        if (tries < TRIES_BEFORE_YIELDING) {
            ++tries;
            _mm_pause();
        } else {
            vorn_serv_yield();
        }
    }
    return 0;
}

int vorn_serv_unlock(std::atomic<std::int32_t>* word) {
    word->store(0, std::memory_order_release);
    return 0;
}

void vorn_serv_yield() {
    sched_yield();
}

std::int64_t vorn_serv_atomic_cas64(std::atomic<std::int64_t>* word, const std::int64_t* expected,
                                    const std::int64_t* desired) {
    std::int64_t before = *expected;
    word->compare_exchange_strong(before, *desired);
    return before;
}
