// Notices when nothing happens any more.
#pragma once

#include <chrono>
#include <functional>
#include <thread>

namespace gorv::collect {

// Calls the action, once, when the count has stayed the same for so long. The watch ends with the
// thread. Time in which this process is stopped, as by Ctrl-Z, doesn't count.
std::jthread on_silence(std::chrono::milliseconds limit, std::function<unsigned()> count,
                        std::function<void()> action);

} // namespace gorv::collect
