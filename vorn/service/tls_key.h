// An int for each thread, under a key of the thread library that is made when it is first set.
#pragma once

#include "service/lock.h"

#include <pthread.h>

// Deletes the key of a vorn_tls_key_record, if it has one. A clean-up routine.
void vorn_serv_tls_key_release(void* record);

class vorn_tls_key_record {
public:
    using Routine = void(void*);

    // The key's release is pushed through `registry`. The destructor runs at the end of a thread
    // whose value isn't 0.
    constexpr explicit vorn_tls_key_record(int (*registry)(Routine*, void*),
                                           Routine* destructor = nullptr)
        : registry_(registry), destructor_(destructor) {}

    // 0 until this thread has set it.
    int get() const;
    void set(int value);

    // Of a destructor's argument.
    static int value_of(void* stored);

private:
    friend void vorn_serv_tls_key_release(void* record);

    int (*registry_)(Routine*, void*);
    Routine* destructor_;
    pthread_key_t key_ = {};
    vorn::SpinLock creation_;
    std::atomic<bool> created_ = false;
};
