// Asks for a cache line ahead of its use. Such an address may lie outside every array, so it is
// formed as a number.
#pragma once

#include "kernels/index.h"

namespace vorn {
namespace {

// `write` is a first-level prefetch in a source built without -mprfchw.
enum class Fetch { first_level, second_level, third_level, non_temporal, write };

template <Fetch F = Fetch::first_level>
[[gnu::always_inline]] inline void prefetch(std::uintptr_t address) {
    constexpr int locality = F == Fetch::non_temporal   ? 0
                             : F == Fetch::third_level  ? 1
                             : F == Fetch::second_level ? 2
                                                        : 3;
    __builtin_prefetch(reinterpret_cast<const void*>(address), F == Fetch::write, locality);
}

template <Fetch F = Fetch::first_level>
[[gnu::always_inline]] inline void prefetch(const void* base, i64 bytes_ahead) {
    prefetch<F>(reinterpret_cast<std::uintptr_t>(base) + std::uintptr_t(bytes_ahead));
}

} // namespace
} // namespace vorn
