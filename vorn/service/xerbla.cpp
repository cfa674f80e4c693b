#include "service/xerbla.h"

#include "service/bounded.h"
#include "service/output.h"

#include <algorithm>
#include <atomic>

namespace {

using namespace vorn;

constexpr int LONGEST_NAME = 20;

// The messages that take only the routine's name.
constexpr struct {
    int code, message;
} BY_CODE[] = {{1000, message::NO_WORKSPACE},
               {1001, message::INCOMPATIBLE_PARAMETERS},
               {NO_WORK_MEMORY, message::NO_WORK_MEMORY},
               {1225, message::COPROCESSOR}};

std::atomic<vorn_error_handler*> installed = nullptr;

vorn_error_handler* or_default(vorn_error_handler* handler) {
    return handler ? handler : vorn_serv_xerbla_default;
}

} // namespace

vorn_error_handler* vorn_serv_set_xerbla(vorn_error_handler* handler) {
    return or_default(installed.exchange(handler));
}

void vorn_serv_set_xerbla_if_unset(vorn_error_handler* handler) {
    // Every product comes by here, and as a rule only reads.
    if (vorn_error_handler* current = installed; !current)
        installed.compare_exchange_strong(current, handler);
}

void vorn_serv_xerbla(const char* name, const int* code, int length) {
    if (name && code)
        or_default(installed)(name, code, length);
}

void vorn_serv_xerbla_default(const char* name, const int* code, int length) {
    if (!name || !code || length < 0)
        return;
    char routine[LONGEST_NAME + 1];
    strncpy_s(routine, sizeof routine, name, std::min(length, LONGEST_NAME));

    vorn_serv_print(0, message::EMPTY_LINE, 0);
    for (const auto& row : BY_CODE)
        if (row.code == *code)
            return vorn_serv_print(0, row.message, 1, routine);
    if (*code > 0)
        vorn_serv_print(0, message::WRONG_PARAMETER, 2, *code, routine);
    else
        vorn_serv_print(0, message::CONDITION, 2, int(-unsigned(*code)), routine);
}

int vorn_serv_check_alloc(const void* block, const char* name) {
    if (!block)
        vorn_serv_xerbla(name, &NO_WORK_MEMORY, int(strnlen_s(name, STRING_MAX)));
    return !block;
}

int vorn_serv_alloc_failed(const void* block, const char*) {
    return !block;
}
