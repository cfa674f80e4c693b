#pragma once

#include <string>

// The host's first IPv4 address as numbers; empty, after an error record, when it has none.
std::string hostname_to_ip(const char* host);
