#include "KESTA_2/system/date_time/timer.h"

namespace KESTA_2_18::system::date_time {

std::uint64_t timer::m_overheadMicroseconds = [] {
    timer watch;
    const auto measure = [&watch] {
        watch.reset();
        watch.start();
        watch.stop();
        return watch.result();
    };
    measure(); // warms up
    return (measure() + measure()) / 2;
}();

} // namespace KESTA_2_18::system::date_time
