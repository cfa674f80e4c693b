#include "own_address.h"

#include "trindle/hosts.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <sys/socket.h>
#include <unistd.h>

#include <memory>
#include <optional>

namespace gorv::collect {

namespace {

constexpr in_port_t ANY_PORT = 9;

std::optional<sockaddr_in> resolve(const std::string& name) {
    addrinfo hints{};
    hints.ai_family = AF_INET;
    hints.ai_socktype = SOCK_DGRAM;
    addrinfo* found = nullptr;
    if (getaddrinfo(name.c_str(), nullptr, &hints, &found) != 0)
        return {};
    const sockaddr_in address = *reinterpret_cast<const sockaddr_in*>(found->ai_addr);
    freeaddrinfo(found);
    return address;
}

bool is_loopback(const sockaddr_in& address) {
    return ntohl(address.sin_addr.s_addr) >> 24 == IN_LOOPBACKNET;
}

// The address that packets to the other one would carry; none is sent.
std::optional<sockaddr_in> sender_to(sockaddr_in target) {
    target.sin_port = htons(ANY_PORT);
    sockaddr_in own{};
    socklen_t size = sizeof own;
    const int socket = ::socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    const bool found =
        connect(socket, reinterpret_cast<const sockaddr*>(&target), sizeof target) == 0 &&
        getsockname(socket, reinterpret_cast<sockaddr*>(&own), &size) == 0;
    close(socket);
    return found ? std::optional(own) : std::nullopt;
}

} // namespace

std::string address_for_nodes(const std::vector<Node>& nodes) {
    const auto own = resolve(host_name());
    if (own && !is_loopback(*own))
        return {};
    std::string address;
    for (const Node& node : nodes) {
        const auto target = resolve(is_this_host(node.name) ? "127.0.0.1" : node.name);
        const auto sender = target ? sender_to(*target) : std::nullopt;
        if (sender)
            address = inet_ntoa(sender->sin_addr);
        if (sender && !is_loopback(*sender))
            break;
    }
    return address;
}

} // namespace gorv::collect
