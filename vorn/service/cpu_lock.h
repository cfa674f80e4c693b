#pragma once

#include "service/lock.h"

namespace vorn {

// Held while the code path or the branch is being fixed, so that the two agree.
inline constinit SpinLock cpu_lock;

} // namespace vorn
