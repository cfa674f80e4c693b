// An application can have the library's failed assertions reported to it. Without
// a hook they have no effect. Change the hook only while no thread can report.
//
// No program here uses it.

#pragma once

#include "KESTA_2/functor/delegate.h"
#include "KESTA_2/types/nil.h"

namespace KESTA_2_18::debug {

// Receives the assertion's text, its file and its line.
using assert_hook = functor::delegate_t<void(const char*, const char*, unsigned int&)>;

// Installs a copy of the hook; an empty one, or nil, removes the hook that was there.
void set_assert_hook(const assert_hook& hook);
void set_assert_hook(const types::nil_t&);
bool is_assert_hook_set();

namespace _private {

extern assert_hook g_assert_callback;

// What happens to a failed assertion without a hook: nothing.
void native_assert(const char* assertion, const char* file, unsigned int line,
                   const char* function);

// Reports a failed assertion.
void ____________________ASSERT____________________(const char* assertion, const char* file,
                                                    unsigned int line, const char* function);

// Reports a failed assertion as "assertion : context", at most 255 characters.
[[gnu::format(printf, 5, 6)]] void
_______________CONTEXT__ASSERT________________(const char* assertion, const char* file,
                                               unsigned int line, const char* function,
                                               const char* format, ...);

} // namespace _private
} // namespace KESTA_2_18::debug
