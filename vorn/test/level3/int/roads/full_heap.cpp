// These operators replace the program's. They hand on to the sanitizer's, which keep their checks.

#include "full_heap.h"

#include <dlfcn.h>

#include <atomic>
#include <new>

namespace {

std::atomic<bool> is_full = false;

template <class... Arguments>
void* hand_on(const char* name, Arguments... arguments) {
    if (is_full)
        throw std::bad_alloc();
    static const auto next = reinterpret_cast<void* (*)(Arguments...)>(dlsym(RTLD_NEXT, name));
    return next(arguments...);
}

} // namespace

void* operator new(std::size_t size) {
    return hand_on("_Znwm", size);
}

void* operator new(std::size_t size, std::align_val_t alignment) {
    return hand_on("_ZnwmSt11align_val_t", size, alignment);
}

vorn::test::FullHeap::FullHeap() {
    is_full = true;
}

vorn::test::FullHeap::~FullHeap() {
    is_full = false;
}
