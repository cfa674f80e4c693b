// A driver's own copy of a plan, with the buffer that the plan's `allocate` gave it.
//
//     const Workspace work(plan ? *plan : own_plan, "DGEMM");
//     if (!work)
//         return desc.fallback(params, a, b, c);
//
// What one of the library's routines obtained is released at the end, since nobody else sees it. A
// caller's own `allocate` hands out storage that stays the caller's.
#pragma once

#include "level3/wide/records.h"

namespace vorn::wide {

class Workspace {
public:
    Workspace(const Plan& plan, const char* operation);
    Workspace(const Workspace&) = delete;
    ~Workspace();

    explicit operator bool() const { return has_buffer_; }
    const Plan& plan() const { return plan_; }

private:
    Plan plan_;
    bool owns_buffer_, has_buffer_;
};

} // namespace vorn::wide
