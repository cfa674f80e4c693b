#include "provider/socket_events.h"

#include "trindle/log.h"

#include <cerrno>
#include <cstring>
#include <string>

namespace gorv::collect {

czmq::Socket watch_events(zsock_t* watched, int events) {
    const std::string endpoint = "inproc://events-" + std::to_string(zsock_fd(watched));
    czmq::Socket socket(zsock_new(ZMQ_PAIR));
    if (socket && zmq_socket_monitor(zsock_resolve(watched), endpoint.c_str(), events) == 0 &&
        zsock_connect(socket.get(), "%s", endpoint.c_str()) == 0)
        return socket;
    const int error = errno;
    log::ErrorLog(log::ERROR) << "Error watching socket (" << error << "): " << zmq_strerror(error);
    return nullptr;
}

SocketEvent read_event(zsock_t* events) {
    const czmq::Message message(zmsg_recv(events));
    zframe_t* frame = message ? zmsg_first(message.get()) : nullptr;
    SocketEvent event;
    if (frame && zframe_size(frame) == sizeof event.type + sizeof event.value) {
        std::memcpy(&event.type, zframe_data(frame), sizeof event.type);
        std::memcpy(&event.value, zframe_data(frame) + sizeof event.type, sizeof event.value);
    }
    return event;
}

} // namespace gorv::collect
