#include "handshake.h"

#include <linux/tcp.h> // the fields of tcp_info that libc lacks
#include <netinet/in.h>
#include <sys/socket.h>

// The server greets everybody, but says more only after a message that was made with the key.
bool has_passed_handshake(int connection) {
    constexpr unsigned greeting = 64 + 1; // bytes; TCP may count its own opening as one
    tcp_info info{};
    socklen_t size = sizeof info;
    return getsockopt(connection, IPPROTO_TCP, TCP_INFO, &info, &size) == 0 &&
           info.tcpi_bytes_acked > greeting;
}
