#include "level3/dispatch.h"

#include "service/cpu.h"
#include "service/exit.h"
#include "service/output.h"
#include "service/repro.h"

namespace vorn {

std::optional<Target> target_of(int path, int branch) {
    constexpr std::array BY_PATH{Target::generic,    Target::generic, Target::ssse3,
                                 Target::sse42,      Target::avx,     Target::avx2,
                                 Target::avx512_zep, Target::avx512};
    if (path < 0 || path >= std::ssize(BY_PATH))
        return std::nullopt;
    return path <= path::SSSE3 && branch != branch::OFF ? Target::repro : BY_PATH[path];
}

Target current_target() {
    const int path = vorn_serv_cpu_detect();
    if (const auto target = target_of(path, repro_branch()))
        return *target;
    vorn_serv_print(0, message::UNKNOWN_PATH, 1, path);
    fatal_exit(1);
}

} // namespace vorn
