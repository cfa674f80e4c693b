// The choice among the routines that the code paths have for one operation. A dispatcher chooses
// at its first call and keeps the routine for the life of the process:
//
//     static Function* const routine = dispatch<Function>({.avx512 = ..., ..., .repro = ...});
//     routine(arguments...);
#pragma once

#include <array>
#include <optional>

namespace vorn {

// In the order of Targets' members.
enum class Target { avx512, avx512_zep, avx2, avx, sse42, ssse3, generic, repro };

template <class Function>
struct Targets {
    Function *avx512, *avx512_zep, *avx2, *avx, *sse42, *ssse3, *generic, *repro;
};

// For a code path and a branch of the reproducibility mode; nothing for a path that doesn't exist.
std::optional<Target> target_of(int path, int branch);

// That of this process. On a path that doesn't exist it says so and ends the process.
Target current_target();

template <class Function>
Function* dispatch(const Targets<Function>& targets, Target target = current_target()) {
    const auto& [avx512, avx512_zep, avx2, avx, sse42, ssse3, generic, repro] = targets;
    return std::array{avx512, avx512_zep, avx2, avx, sse42, ssse3, generic, repro}[int(target)];
}

} // namespace vorn
