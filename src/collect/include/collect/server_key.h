// Keeps the results of a run to its own runners. The accumulate server makes a new pair of
// keys for each run and leaves the public one in the run's directory, which only the user
// can read. A sender has to know it for its first message, and it never travels.
#pragma once

#include <string>

namespace gorv::collect {

// Both take a CZMQ socket that isn't bound or connected yet. False, after an error record,
// when the key can't be written or used.
bool protect_server(void* socket, const std::string& run_dir);
// Without a key in the directory the socket stays as it is, for a server without keys.
bool protect_sender(void* socket, const std::string& run_dir);

} // namespace gorv::collect
