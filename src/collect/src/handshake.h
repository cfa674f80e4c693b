#pragma once

// Whether the peer on a connection of the accumulate server has shown that it knows the key.
// ZeroMQ tells that a handshake has succeeded, but not on which connection.
bool has_passed_handshake(int connection);
