// Whoever starts the checker may be bound to few processors, as in a batch job, or have a low
// priority or other limits. Commands on other nodes know nothing of that, and those on this host
// are compared with them.
#pragma once

#include <string>
#include <vector>

// Gives the calling thread, and so all that it starts, the processors and the priority of a new
// session. Returns what it wasn't allowed to change, as "niceness 10"; usually nothing.
std::vector<std::string> start_afresh();

// What a thread can't have for itself: the limits, umask and folder of a new session.
struct FreshShell {
    std::string commands;          // that set them, for bash
    std::vector<std::string> kept; // limits that can't be lifted, as "ulimit -l 64"
    std::string foreign_options;   // those, and limits that may not be this host's own: "ln"
};

// Counts what this process has now.
FreshShell fresh_shell();
