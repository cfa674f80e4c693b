// Whoever starts the checker may be bound to few processors, as in a batch job, or have a low
// priority or small limits. Commands on other nodes know nothing of that, and those on this host
// are compared with them.
#pragma once

#include <string>

// Gives the calling thread, and so all that it starts, the processors and the priority of a new
// session. Returns what it wasn't allowed to change, as "niceness 10"; usually nothing.
std::string start_afresh();

// Commands for bash that put its limits right, which a thread can't have for itself. They count
// what this process has now.
std::string fresh_limits();
