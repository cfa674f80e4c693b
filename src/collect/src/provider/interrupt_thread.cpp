#include "provider/interrupt_thread.h"

#include "trindle/classic_locale.h"

#include <czmq.h>
#include <semaphore.h>
#include <signal.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <cstdlib>
#include <thread>

namespace gorv::collect {

namespace {

std::atomic<int> caught = 0;
sem_t arrived;

void handle_signal(int number) {
    const int error = errno;
    int none = 0;
    if (caught.compare_exchange_strong(none, number))
        sem_post(&arrived);
    errno = error;
}

} // namespace

void on_interrupt(void (*action)(int)) {
    [[maybe_unused]] static const bool ready = [action] {
        zsys_handler_set(nullptr); // or the first socket would bring handlers of its own
        sem_init(&arrived, 0, 0);
        std::thread([action] {
            const ClassicLocale locale;
            while (sem_wait(&arrived) != 0) {
            }
            action(caught);
        }).detach();
        return std::atexit(wait_if_interrupted) == 0;
    }();
    signal(SIGINT, handle_signal);
    signal(SIGTERM, handle_signal);
    for (const int number : {SIGHUP, SIGQUIT})
        if (struct sigaction before{};
            sigaction(number, nullptr, &before) == 0 && before.sa_handler == SIG_DFL)
            signal(number, handle_signal);
}

void wait_if_interrupted() {
    while (caught)
        pause();
}

} // namespace gorv::collect
