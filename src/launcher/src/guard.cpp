#include "guard.h"

#include "collect/collect_extension.h"
#include "start_program.h"
#include "trindle/hosts.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>

namespace gorv::launcher {

Guard::Guard()
    : mark_("GORV_STARTED_BY=" + gorv::host_name() + "." + std::to_string(getpid()) + "." +
            std::to_string(std::chrono::steady_clock::now().time_since_epoch().count())) {
    const OpenFile nowhere(open("/dev/null", O_WRONLY | O_CLOEXEC));
    if (nowhere.number() < 0 || !life_.open())
        return; // nothing else can start either
    // Without a time of its own it would wait for $TMOUT seconds, if that is set.
    const std::string script = "read -r -t 99999999; " + collect::get_end_cmd({mark_});
    if (start_program(id_, {"bash", "--norc", "-c", script}, {},
                      {life_.reading.number(), nowhere.number(), nowhere.number()}) != 0)
        id_ = 0;
    life_.reading.reset();
}

Guard::~Guard() {
    if (id_ == 0)
        return;
    kill(id_, SIGKILL);
    while (waitpid(id_, nullptr, 0) < 0 && errno == EINTR) {
    }
}

} // namespace gorv::launcher
