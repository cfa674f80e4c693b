// Ends the run on this node when the collection is gone, as after a crash of its host. Results
// would wait for it for ever, and the providers work for nothing.
#pragma once

#include <czmq.h>

#include <string>
#include <thread>

class ServerWatch {
public:
    // Before the socket is connected to the endpoint.
    void start(zsock_t* results, const std::string& endpoint);

    // Waits until the socket, which must be destroyed by now, has delivered everything.
    ~ServerWatch();

private:
    std::thread thread_;
};
