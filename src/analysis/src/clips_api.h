// CLIPS as C++ can include it. Include it last, and in sources only: it defines macros
// with common names.
#pragma once

extern "C" {
#include <clips/clips.h>
#include <clips/objrtmch.h>
#include <clips/prcdrfun.h>
}

namespace gorv::analysis {

// One unknown class or slot makes CLIPS fire no rule at all until its flags are reset.
inline void forget_errors(void* env) {
    SetEvaluationError(env, FALSE);
    SetHaltExecution(env, FALSE);
}

} // namespace gorv::analysis
