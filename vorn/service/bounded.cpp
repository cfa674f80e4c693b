#include "service/bounded.h"

#include <atomic>
#include <cstdint>
#include <cstdio>
#include <cstring>

namespace vorn {
namespace {

using namespace violation;

std::atomic<ConstraintHandler*> memory_handler = vorn_serv_ignore_constraint;
std::atomic<ConstraintHandler*> string_handler = vorn_serv_ignore_constraint;

struct Fault {
    int code = 0;
    const char* text = nullptr;

    explicit operator bool() const { return code != 0; }
};

constexpr Fault OVERLAPPING{OVERLAP, "overlapping objects"};

int report(ConstraintHandler* family, const char* routine, Fault fault) {
    if (fault) {
        char message[64];
        std::snprintf(message, sizeof message, "%s: %s", routine, fault.text);
        family(message, nullptr, fault.code);
    }
    return fault.code;
}

Fault check_dmax(std::size_t dmax, std::size_t most) {
    if (dmax == 0)
        return {ZERO_SIZE, "dmax is 0"};
    if (dmax > most)
        return {TOO_LARGE, "dmax exceeds max"};
    return {};
}

// What sets the memory routines apart.
struct MemoryRules {
    const char *routine, *null_dest, *null_src, *large_smax;
    bool may_overlap;
};
constexpr MemoryRules COPY{"memcpy_s", "dest is NULL", "src is NULL", "smax exceeds dmax", false};
constexpr MemoryRules MOVE{"memmove_s", "dest is null", "src is null", "smax exceeds max", true};

Fault check_source(const MemoryRules& rules, void* dest, std::size_t dmax, const void* src,
                   std::size_t smax) {
    if (smax == 0)
        return {ZERO_SIZE, "smax is 0"};
    if (smax > dmax)
        return {TOO_LARGE, rules.large_smax};
    if (!src)
        return {NULL_POINTER, rules.null_src};
    const auto to = std::uintptr_t(dest), from = std::uintptr_t(src);
    if (!rules.may_overlap && from != to && (from > to ? from - to < dmax : to - from < smax))
        return {OVERLAP, "overlap undefined"};
    return {};
}

enum class Bounded { no, yes };

int copy_memory(const MemoryRules& rules, Bounded bounded, void* dest, std::size_t dmax,
                const void* src, std::size_t smax) {
    Fault fault = dest ? check_dmax(dmax, bounded == Bounded::yes ? MEMORY_MAX : SIZE_MAX)
                       : Fault{NULL_POINTER, rules.null_dest};
    if (!fault) {
        fault = check_source(rules, dest, dmax, src, smax);
        if (!fault)
            std::memmove(dest, src, smax);
        else if (bounded == Bounded::yes)
            vorn_serv_mem_fill(dest, int(dmax), 0);
    }
    return report(vorn_serv_mem_constraint, rules.routine, fault);
}

// Writes from dest[end] on.
Fault copy_text(char* dest, std::size_t dmax, std::size_t end, const char* src, std::size_t slen) {
    for (std::size_t i = 0; end + i < dmax; ++i) {
        char* out = dest + end + i;
        if (out == src || src + i == dest)
            return OVERLAPPING;
        *out = i < slen ? src[i] : 0;
        if (*out == 0)
            return {};
    }
    return {NO_ROOM, "not enough space for src"};
}

Fault append_text(char* dest, std::size_t dmax, const char* src, std::size_t slen) {
    std::size_t end = 0;
    for (; dest[end] != 0; ++end) {
        if (dest + end == src)
            return OVERLAPPING;
        if (end + 1 == dmax)
            return {UNTERMINATED, "dest unterminated"};
    }
    return copy_text(dest, dmax, end, src, slen);
}

} // namespace

int memcpy_s(void* dest, std::size_t dmax, const void* src, std::size_t smax) {
    return copy_memory(COPY, Bounded::yes, dest, dmax, src, smax);
}

int memcpy_s_unbounded(void* dest, std::size_t dmax, const void* src, std::size_t smax) {
    return copy_memory(COPY, Bounded::no, dest, dmax, src, smax);
}

int memmove_s(void* dest, std::size_t dmax, const void* src, std::size_t smax) {
    return copy_memory(MOVE, Bounded::no, dest, dmax, src, smax);
}

std::size_t strnlen_s(const char* text, std::size_t dmax) {
    if (!text || report(vorn_serv_str_constraint, "strnlen_s", check_dmax(dmax, STRING_MAX)))
        return 0;
    return strnlen(text, dmax);
}

int strncpy_s(char* dest, std::size_t dmax, const char* src, std::size_t slen) {
    Fault fault = dest ? check_dmax(dmax, STRING_MAX) : Fault{NULL_POINTER, "dest is null"};
    if (!fault) {
        fault = !src                ? Fault{NULL_POINTER, "src is null"}
                : slen == 0         ? Fault{ZERO_SIZE, "slen is zero"}
                : slen > STRING_MAX ? Fault{TOO_LARGE, "slen exceeds max"}
                                    : copy_text(dest, dmax, 0, src, slen);
        if (fault)
            *dest = 0;
    }
    return report(vorn_serv_str_constraint, "strncpy_s", fault);
}

int strncat_s(char* dest, std::size_t dmax, const char* src, std::size_t slen) {
    Fault fault = !dest               ? Fault{NULL_POINTER, "dest is null"}
                  : !src              ? Fault{NULL_POINTER, "src is null"}
                  : slen > STRING_MAX ? Fault{TOO_LARGE, "slen exceeds max"}
                                      : check_dmax(dmax, STRING_MAX);
    if (!fault) {
        fault = append_text(dest, dmax, src, slen);
        if (fault)
            *dest = 0;
    }
    return report(vorn_serv_str_constraint, "strncat_s", fault);
}

} // namespace vorn

using namespace vorn;

ConstraintHandler* vorn_serv_set_mem_constraint_handler(ConstraintHandler* handler) {
    return memory_handler.exchange(handler ? handler : vorn_serv_ignore_constraint);
}

ConstraintHandler* vorn_serv_set_str_constraint_handler(ConstraintHandler* handler) {
    return string_handler.exchange(handler ? handler : vorn_serv_ignore_constraint);
}

void vorn_serv_mem_constraint(const char* message, void* pointer, int code) {
    memory_handler.load()(message, pointer, code);
}

void vorn_serv_str_constraint(const char* message, void* pointer, int code) {
    string_handler.load()(message, pointer, code);
}

void vorn_serv_ignore_constraint(const char*, void*, int) {}

void vorn_serv_mem_fill(void* dest, int length, unsigned char value) {
    if (length > 0)
        std::memset(dest, value, length);
}
