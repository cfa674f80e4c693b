// What the cap on the instructions means for detection. Its own routines stand in cpu.h.
#pragma once

namespace vorn {

// Whether the cap allows this raw type, from SSE4_2 up, and the processor has what the type adds.
// Reads VORN_ENABLE_INSTRUCTIONS if no cap was applied yet.
bool may_use(int raw_type);

} // namespace vorn
