#include "provider/interrupt_thread.h"

#include "trindle/classic_locale.h"

#include <czmq.h>
#include <pthread.h>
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
std::atomic<bool> has_thread = false;
sem_t arrived;

void handle_signal(int number) {
    const int error = errno;
    int none = 0;
    if (caught.compare_exchange_strong(none, number))
        sem_post(&arrived);
    errno = error;
}

// A process that the program forks has no such thread, and must not wait for it.
void begin_anew() {
    caught = 0;
    has_thread = false;
}

} // namespace

void on_interrupt(void (*action)(int)) {
    [[maybe_unused]] static const bool ready =
        pthread_atfork(nullptr, nullptr, begin_anew) == 0 && std::atexit(wait_if_interrupted) == 0;
    if (!has_thread.exchange(true)) {
        zsys_handler_set(nullptr); // or the first socket would bring handlers of its own
        sem_init(&arrived, 0, 0);
        std::thread([action] {
            const ClassicLocale locale;
            while (sem_wait(&arrived) != 0) {
            }
            action(caught);
        }).detach();
    }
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
