#include "service/cpu.h"

#include "service/cap.h"
#include "service/cpu_lock.h"
#include "service/exit.h"
#include "service/output.h"
#include "service/repro.h"

#include <initializer_list>
#include <mutex>
#include <optional>

namespace vorn {
namespace {

using namespace raw_type;

constexpr int UNKNOWN = -1;

// A raw type up to 7: the code path, but COMPATIBLE is still apart from GENERIC.
std::atomic<int> folded_type = UNKNOWN;

std::optional<int> first_usable(std::initializer_list<int> types) {
    for (const int type : types)
        if (may_use(type))
            return type;
    return std::nullopt;
}

std::optional<int> wide_type() {
    if (!processor().has(feature::AVX | feature::AVX2_SET))
        return std::nullopt;
    if (may_use(AVX512))
        return first_usable({AVX512_E4, AVX512_E3, AVX512_E2, AVX512_E1, AVX512});
    if (may_use(AVX512_ZEP))
        return first_usable({AVX512_ZEP_E1, AVX512_ZEP});
    return first_usable({AVX2_E1, AVX2});
}

int fold(int type) {
    switch (type) {
    case AVX512_ZEP_E1:
        return AVX512_ZEP;
    case AVX512_E1:
    case AVX512_E2:
    case AVX512_E3:
    case AVX512_E4:
        return AVX512;
    case AVX2_E1:
        return AVX2;
    default:
        return type;
    }
}

// Under the lock. A fixed branch was checked against processor and cap when it was stored.
int choose_type() {
    const int branch = vorn_serv_repro_get_nolock(branch::NUMBER);
    if (branch > branch::AUTO) {
        if (const int target = branch_target(branch); target != branch::NONE)
            return target;
        vorn_serv_print(0, message::WRONG_BRANCH, 0);
    }
    int error = 0;
    return vorn_serv_cpu_detect_raw(&error);
}

int fixed_type() {
    if (folded_type == UNKNOWN) {
        const std::lock_guard lock(cpu_lock);
        if (folded_type == UNKNOWN)
            folded_type = fold(choose_type());
    }
    if (folded_type == UNKNOWN)
        fatal_exit(1);
    return folded_type;
}

int path_of(int folded) {
    return folded == COMPATIBLE ? path::GENERIC : folded;
}

} // namespace
} // namespace vorn

using namespace vorn;

int vorn_serv_cpu_detect_raw(int* error) {
    if (const auto type = wide_type())
        return *type;
    if (const auto type = first_usable({AVX, SSE4_2}))
        return *type;
    if (processor().has(feature::SSSE3))
        return SSSE3;
    if (processor().has(feature::SSE2))
        return GENERIC;
    vorn_serv_print(0, message::SYSTEM_TOO_OLD, 0);
    vorn_serv_print(0, message::NEEDS_SSE2, 0);
    *error = 1;
    return UNKNOWN;
}

int vorn_serv_cpu_raw_type(int query) {
    if (query == 0)
        return path_of(folded_type);
    int error = 0;
    const int type = vorn_serv_cpu_detect_raw(&error);
    if (error)
        fatal_exit(error);
    return type;
}

int vorn_serv_cpu_detect() {
    return path_of(fixed_type());
}

int vorn_serv_cpu_level() {
    const int type = fixed_type();
    return type + (type >= SSSE3) + (type > SSSE3);
}
