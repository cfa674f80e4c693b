#include "handshake.h"

#include <arpa/inet.h>
#include <linux/tcp.h> // the fields of tcp_info that libc lacks
#include <netinet/in.h>
#include <sys/socket.h>

namespace gorv::collect {

namespace {

// What the server sends to everybody. It says more only after a message that was made with the key.
constexpr unsigned GREETING = 64 + 1; // bytes; TCP may count its own opening as one

// More than a runner sends before the server has answered it.
constexpr unsigned HANDSHAKE = 4096;

tcp_info statistics(int connection) {
    tcp_info info{};
    socklen_t size = sizeof info;
    return getsockopt(connection, IPPROTO_TCP, TCP_INFO, &info, &size) == 0 ? info : tcp_info{};
}

// The number of a connection that has ended may be that of another file by now.
bool leads_to(int port, int connection) {
    sockaddr_in address{};
    socklen_t size = sizeof address;
    return getsockname(connection, reinterpret_cast<sockaddr*>(&address), &size) == 0 &&
           address.sin_family == AF_INET && ntohs(address.sin_port) == port;
}

} // namespace

bool has_passed_handshake(int connection) {
    return statistics(connection).tcpi_bytes_acked > GREETING;
}

void end_floods(const std::set<int>& connections, int port) {
    for (const int connection : connections) {
        const tcp_info info = statistics(connection);
        if (info.tcpi_bytes_received > HANDSHAKE && info.tcpi_bytes_acked <= GREETING &&
            leads_to(port, connection))
            shutdown(connection, SHUT_RDWR);
    }
}

} // namespace gorv::collect
