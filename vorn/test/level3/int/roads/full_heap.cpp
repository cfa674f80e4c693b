// These operators replace the program's. They hand on to the sanitizer's, which keep their checks.

#include "full_heap.h"

#include <dlfcn.h>

#include <atomic>
#include <new>

namespace {

std::atomic<bool> is_full = false;

template <class... Arguments>
void* hand_on(void* next, Arguments... arguments) {
    if (is_full)
        throw std::bad_alloc();
    return reinterpret_cast<void* (*)(Arguments...)>(next)(arguments...);
}

} // namespace

void* operator new(std::size_t size) {
    static void* const next = dlsym(RTLD_NEXT, "_Znwm");
    return hand_on(next, size);
}

void* operator new[](std::size_t size) {
    static void* const next = dlsym(RTLD_NEXT, "_Znam");
    return hand_on(next, size);
}

void* operator new(std::size_t size, std::align_val_t alignment) {
    static void* const next = dlsym(RTLD_NEXT, "_ZnwmSt11align_val_t");
    return hand_on(next, size, alignment);
}

vorn::test::FullHeap::FullHeap() {
    is_full = true;
}

vorn::test::FullHeap::~FullHeap() {
    is_full = false;
}
