#include "service/exit.h"

#include "service/lock.h"

#include <array>
#include <cstdlib>
#include <mutex>
#include <optional>

namespace {

constexpr int REGISTRY_IS_FULL = 3;

std::atomic<int (*)(int)> exit_handler = nullptr;

struct CleanUp {
    void (*routine)(void*);
    void* argument;
};

template <int PLACES>
class Registry {
public:
    int push(CleanUp clean_up) {
        if (!try_push(clean_up))
            vorn_serv_exit(REGISTRY_IS_FULL);
        return 0;
    }

    // The stack isn't locked while a routine runs, which may push.
    void run() {
        const std::lock_guard running(run_lock_);
        while (const auto top = pop())
            top->routine(top->argument);
    }

private:
    bool try_push(CleanUp clean_up) {
        const std::lock_guard lock(stack_lock_);
        if (count_ == PLACES)
            return false;
        stack_[count_++] = clean_up;
        return true;
    }

    std::optional<CleanUp> pop() {
        const std::lock_guard lock(stack_lock_);
        return count_ > 0 ? std::optional(stack_[--count_]) : std::nullopt;
    }

    std::array<CleanUp, PLACES> stack_ = {};
    int count_ = 0;
    vorn::SpinLock stack_lock_, run_lock_;
};

constinit Registry<32> general;
constinit Registry<8> threading;

} // namespace

int vorn_serv_exit(int status) {
    if (const auto handler = exit_handler.load())
        return handler(status);
    std::exit(status);
}

void vorn::fatal_exit(int status) {
    vorn_serv_exit(status);
    std::exit(status);
}

void vorn_serv_set_exit_handler(int (*handler)(int)) {
    exit_handler = handler;
}

int vorn_serv_exit_handler_push(void (*routine)(void*), void* argument) {
    return general.push({routine, argument});
}

int vorn_serv_thr_exit_handler_push(void (*routine)(void*), void* argument) {
    return threading.push({routine, argument});
}

void vorn_serv_exit_handlers_run() {
    general.run();
}

void vorn_serv_thr_exit_handlers_run() {
    threading.run();
}
