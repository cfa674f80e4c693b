// The roundings of the operations without a buffer, one element at a time.
#pragma once

#include "support/structured.h"

namespace vorn::test {

// What code path 7, 6 or 5 makes of the operands as they stand. Alpha is not 0.
Stored small_model(int path, const Operation& operation);

} // namespace vorn::test
