#include "service/cap.h"

#include "service/cpu.h"
#include "service/environment.h"
#include "service/lock.h"
#include "vorn/vorn.h"

#include <algorithm>
#include <mutex>
#include <string_view>

namespace vorn {
namespace {

using namespace raw_type;

// A set of raw types.
template <class... Types>
constexpr unsigned set_of(Types... types) {
    return (... | (1u << types));
}

constexpr unsigned TO_AVX2 = set_of(SSE4_2, AVX, AVX2), TO_ZEP = TO_AVX2 | set_of(AVX512_ZEP),
                   TO_E1 = TO_AVX2 | set_of(AVX512, AVX512_E1);
constexpr unsigned WITHOUT_CAP = TO_ZEP | TO_E1 | set_of(AVX512_ZEP_E1, AVX512_E2, AVX512_E3);

struct Cap {
    int number;
    std::string_view name;
    int raw_type;
    Features required;
    unsigned allowed;
};

constexpr Cap CAPS[] = {
    {VORN_ENABLE_SSE4_2, "SSE4_2", SSE4_2, feature::SSE4_2, set_of(SSE4_2)},
    {VORN_ENABLE_AVX, "AVX", AVX, feature::AVX, set_of(SSE4_2, AVX)},
    {VORN_ENABLE_AVX2, "AVX2", AVX2, feature::AVX2_SET, TO_AVX2},
    {VORN_ENABLE_AVX512_ZEP, "AVX512_ZEP", AVX512_ZEP, feature::ZEP_SET, TO_ZEP},
    {VORN_ENABLE_AVX512, "AVX512", AVX512, feature::AVX512_SET, TO_AVX2 | set_of(AVX512)},
    {VORN_ENABLE_AVX512_ZEP_E1, "AVX512_ZEP_E1", AVX512_ZEP_E1, feature::ZEP_E1_SET,
     TO_ZEP | set_of(AVX512_ZEP_E1)},
    {VORN_ENABLE_AVX512_E1, "AVX512_E1", AVX512_E1, feature::AVX512_VNNI, TO_E1},
    {VORN_ENABLE_AVX512_E2, "AVX512_E2", AVX512_E2, feature::E2_SET, TO_E1 | set_of(AVX512_E2)},
    {VORN_ENABLE_AVX512_E3, "AVX512_E3", AVX512_E3, feature::AVX512_BF16,
     TO_E1 | set_of(AVX512_E3)},
    {VORN_ENABLE_AVX512_E4, "AVX512_E4", AVX512_E4, feature::AMX_TILE,
     TO_E1 | set_of(AVX512_E2, AVX512_E3, AVX512_E4)},
    {VORN_ENABLE_AVX2_E1, "AVX2_E1", AVX2_E1, feature::AVX_VNNI, TO_AVX2 | set_of(AVX2_E1)},
};

constinit SpinLock cap_lock;
std::atomic<bool> applied = false;
std::atomic<unsigned> allowed = WITHOUT_CAP;

template <class Key, class Member>
const Cap* find_cap(const Key& key, Member Cap::*member) {
    const Cap* cap = std::ranges::find(CAPS, key, member);
    return cap == std::end(CAPS) ? nullptr : cap;
}

// Only under the cap that names them: the permission makes every signal frame larger.
bool tiles_are_usable() {
    if (!(processor().features & (feature::AMX_INT8 | feature::AMX_BF16)))
        return false;
    static const bool granted = processor().request_tiles();
    return granted;
}

bool is_present(const Cap& cap) {
    return processor().has(cap.required) && (cap.raw_type != AVX512_E4 || tiles_are_usable());
}

// Under the lock. A cap that is unknown or refused shuts out the variable all the same.
bool apply(const Cap* cap) {
    const bool accepted = cap && is_present(*cap);
    if (accepted)
        allowed = cap->allowed;
    applied = true;
    return accepted;
}

bool is_allowed(int raw_type) {
    if (!applied) {
        const std::lock_guard lock(cap_lock);
        if (!applied)
            apply(find_cap(variable("VORN_ENABLE_INSTRUCTIONS", 30), &Cap::name));
    }
    return allowed & set_of(raw_type);
}

} // namespace

bool may_use(int raw_type) {
    return is_allowed(raw_type) && is_present(*find_cap(raw_type, &Cap::raw_type));
}

} // namespace vorn

using namespace vorn;

int vorn_serv_enable_instructions(int cap) {
    const std::lock_guard lock(cap_lock);
    return apply(find_cap(cap, &Cap::number));
}

int vorn_serv_sse42_enabled() {
    return is_allowed(SSE4_2);
}

int vorn_serv_avx_enabled() {
    return is_allowed(AVX);
}

int vorn_serv_avx2_enabled() {
    return is_allowed(AVX2);
}

int vorn_serv_avx512_enabled() {
    return is_allowed(AVX512);
}

int vorn_serv_avx512_zep_enabled() {
    return is_allowed(AVX512_ZEP);
}
