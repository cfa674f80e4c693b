#include "KESTA_2/debug/assert_hook.h"

#include <cstdarg>
#include <cstdio>

namespace KESTA_2_18::debug {

void set_assert_hook(const assert_hook& hook) {
    _private::g_assert_callback = hook;
}
void set_assert_hook(const types::nil_t&) {
    _private::g_assert_callback = assert_hook();
}
bool is_assert_hook_set() {
    return !_private::g_assert_callback.empty();
}

namespace _private {

assert_hook g_assert_callback;

void native_assert(const char*, const char*, unsigned int, const char*) {}

void ____________________ASSERT____________________(const char* assertion, const char* file,
                                                    unsigned int line, const char* function) {
    if (is_assert_hook_set())
        g_assert_callback.invoke(assertion, file, line);
    else
        native_assert(assertion, file, line, function);
}

void _______________CONTEXT__ASSERT________________(const char* assertion, const char* file,
                                                    unsigned int line, const char* function,
                                                    const char* format, ...) {
    char text[256];
    const int used = std::snprintf(text, sizeof text, "%s : ", assertion);
    if (format && used > 0 && used < static_cast<int>(sizeof text)) {
        va_list values;
        va_start(values, format);
        std::vsnprintf(text + used, sizeof text - used, format, values);
        va_end(values);
    }
    ____________________ASSERT____________________(text, file, line, function);
}

} // namespace _private
} // namespace KESTA_2_18::debug
