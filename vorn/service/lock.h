// Spin locks, for what is held briefly. They need no set-up and are not re-entrant.
#pragma once

#include <atomic>
#include <cstdint>

// A lock word is 0 while free and 1 while held. The first gives 1 if it got the lock, the other two
// always 0. A waiter pauses at first, then yields between its tries.
int vorn_serv_try_lock(std::atomic<std::int32_t>* word);
int vorn_serv_lock(std::atomic<std::int32_t>* word);
int vorn_serv_unlock(std::atomic<std::int32_t>* word);

void vorn_serv_yield();

// Gives what the word held before; it was replaced if that is the expected value.
std::int64_t vorn_serv_atomic_cas64(std::atomic<std::int64_t>* word, const std::int64_t* expected,
                                    const std::int64_t* desired);

namespace vorn {

// For std::lock_guard.
class SpinLock {
public:
    bool try_lock() { return vorn_serv_try_lock(&word_); }
    void lock() { vorn_serv_lock(&word_); }
    void unlock() { vorn_serv_unlock(&word_); }

private:
    std::atomic<std::int32_t> word_ = 0;
};

} // namespace vorn
