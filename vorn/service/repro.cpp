#include "service/repro.h"

#include "service/cpu.h"
#include "service/cpu_lock.h"
#include "service/environment.h"

#include <algorithm>
#include <mutex>
#include <string_view>

namespace vorn {
namespace {

using namespace branch;

constexpr int UNREAD = -1, NUMBER_BITS = STRICT - 1;

struct Branch {
    int number;
    const char* name;
    int raw_type;
};

// The first row of a number gives its name, and that of a raw type its native branch.
constexpr Branch BRANCHES[] = {
    {AUTO, "AUTO", NONE},
    {COMPATIBLE, "COMPATIBLE", raw_type::COMPATIBLE},
    {SSE2, "SSE2", raw_type::GENERIC},
    {SSE2, "SSE3", raw_type::GENERIC},
    {SSE3, nullptr, raw_type::GENERIC},
    {SSSE3, "SSSE3", raw_type::SSSE3},
    {SSE4_1, "SSE4_1", raw_type::SSSE3},
    {SSE4_2, "SSE4_2", raw_type::SSE4_2},
    {AVX, "AVX", raw_type::AVX},
    {AVX2, "AVX2", raw_type::AVX2},
    {AVX512_ZEP, "AVX512_ZEP", raw_type::AVX512_ZEP},
    {AVX512, "AVX512", raw_type::AVX512},
    {AVX512_ZEP_E1, "AVX512_ZEP_E1", raw_type::AVX512_ZEP_E1},
    {AVX512_E1, "AVX512_E1", raw_type::AVX512_E1},
};

std::atomic<int> stored = UNREAD;

template <class Test>
const Branch* find_branch(Test test) {
    const Branch* row = std::ranges::find_if(BRANCHES, test);
    return row == std::end(BRANCHES) ? nullptr : row;
}

const Branch* numbered(int number) {
    return find_branch([&](const Branch& row) { return row.number == number; });
}

// The two kinds of AVX-512 alternate among the numbers, and neither runs the other's code.
bool can_run(int number) {
    const auto many_core = [](int n) { return n == AVX512_ZEP || n == AVX512_ZEP_E1; };
    const int native = vorn_serv_repro_native_branch();
    return number <= native && (number <= AVX2 || many_core(number) == many_core(native));
}

// "[BRANCH=]name[,STRICT]"; blanks may stand before STRICT.
int word_of(std::string_view text) {
    constexpr std::string_view PREFIX = "BRANCH=", SUFFIX = "STRICT";
    if (text.empty())
        return OFF;

    int flag = 0;
    if (text.ends_with(SUFFIX)) {
        const std::string_view before = text.substr(0, text.size() - SUFFIX.size());
        // With nothing else before them, npos + 1 is the beginning.
        const auto comma = before.find(',', before.find_last_not_of(", ") + 1);
        if (comma != std::string_view::npos) {
            text = text.substr(0, comma);
            flag = STRICT;
        }
    }
    if (text.starts_with(PREFIX))
        text.remove_prefix(PREFIX.size());

    const Branch* named =
        find_branch([&](const Branch& row) { return row.name && row.name == text; });
    if (!named)
        return AUTO;
    return (can_run(named->number) ? named->number : AUTO) | flag;
}

} // namespace

int repro_branch() {
    return vorn_serv_repro_get(NUMBER);
}

bool repro_is_strict() {
    return vorn_serv_repro_get(WHOLE_WORD) & STRICT;
}

bool repro_is_fixed() {
    return repro_branch() > AUTO;
}

const char* branch_name(int branch) {
    if (branch == OFF)
        return "OFF"; // the variable doesn't know this one
    const Branch* row = numbered(branch);
    return row ? row->name : nullptr;
}

int branch_target(int branch) {
    const Branch* row = numbered(branch);
    return row ? row->raw_type : NONE;
}

} // namespace vorn

using namespace vorn;

int vorn_serv_repro_get_nolock(int selector) {
    if (stored == UNREAD)
        stored = word_of(variable("VORN_REPRO", 128));
    return selector == NUMBER ? stored & NUMBER_BITS : selector == WHOLE_WORD ? +stored : INVALID;
}

int vorn_serv_repro_get(int selector) {
    std::unique_lock lock(cpu_lock, std::defer_lock);
    if (stored == UNREAD)
        lock.lock();
    return vorn_serv_repro_get_nolock(selector);
}

int vorn_serv_repro_set(int word) {
    const std::lock_guard lock(cpu_lock);
    if (vorn_serv_cpu_raw_type(0) >= 0)
        return word == stored ? 0 : TOO_LATE;
    if (word < 0 || word > AUTO) {
        const int number = word & NUMBER_BITS;
        if (!numbered(number))
            return INVALID;
        if ((word & ~STRICT) != number || !can_run(number))
            return UNRUNNABLE;
    }
    stored = std::max(word, OFF);
    return 0;
}

int vorn_serv_repro_native_branch() {
    const int type = vorn_serv_cpu_raw_type(1);
    if (type == raw_type::SSSE3 && vorn_serv_cpu_feature_sse41())
        return SSE4_1;
    if (type == raw_type::AVX512_E2 || type == raw_type::AVX512_E3)
        return AVX512_E1;
    const Branch* row = find_branch([&](const Branch& row) { return row.raw_type == type; });
    return row ? row->number : NONE;
}
