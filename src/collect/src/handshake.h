// Who talks to the accumulate server. ZeroMQ tells that a handshake has succeeded, but not on which
// connection.
#pragma once

#include <set>

namespace gorv::collect {

// Whether the peer on a connection has shown that it knows the key.
bool has_passed_handshake(int connection);

// Ends the connections to the port whose peers have sent more than a handshake takes and not passed
// it: all that they send as one message would be kept in memory.
void end_floods(const std::set<int>& connections, int port);

} // namespace gorv::collect
