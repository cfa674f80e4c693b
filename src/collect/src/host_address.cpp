#include "collect/host_address.h"

#include "trindle/log.h"

#include <netdb.h>

using namespace gorv;

std::string hostname_to_ip(const char* host) {
    const auto failed = [](const std::string& what, int error) {
        log::ErrorLog(log::ERROR) << "Error getting " << what << " (" << error
                                  << "): " << gai_strerror(error);
        return std::string();
    };
    if (!host) {
        log::ErrorLog(log::ERROR)
            << "Error getting address information: Host name is not resolvable.";
        return {};
    }
    addrinfo hints{};
    hints.ai_family = AF_INET;
    hints.ai_socktype = SOCK_STREAM;
    addrinfo* found = nullptr;
    if (const int error = getaddrinfo(host, nullptr, &hints, &found))
        return failed(std::string("address information for ") + host, error);
    char address[NI_MAXHOST] = {};
    const int error = getnameinfo(found->ai_addr, found->ai_addrlen, address, sizeof address,
                                  nullptr, 0, NI_NUMERICHOST);
    freeaddrinfo(found);
    if (error)
        return failed(std::string("name information for ") + host, error);
    return address;
}
