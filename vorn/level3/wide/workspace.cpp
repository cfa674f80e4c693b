#include "level3/wide/workspace.h"

#include "level3/wide/paths.h"
#include "service/xerbla.h"

namespace vorn::wide {
namespace {

template <class... Path>
bool belongs_to(Plan::Allocate* allocate) {
    return ((allocate == Path::buffer_alloc || allocate == Path::buffer_alloc_sized) || ...);
}

} // namespace

Workspace::Workspace(const Plan& plan, const char* operation)
    : plan_(plan), owns_buffer_(belongs_to<Path7, Path6, Path5>(plan.allocate)) {
    // For some layouts the library's routines obtain nothing. A buffer that the plan came with
    // would then pass for ours.
    if (owns_buffer_)
        plan_.buffer = nullptr;
    plan_.allocate(plan_);
    has_buffer_ = !vorn_serv_alloc_failed(plan_.buffer, operation);
}

Workspace::~Workspace() {
    if (owns_buffer_ && has_buffer_)
        plan_.release(plan_);
}

} // namespace vorn::wide
