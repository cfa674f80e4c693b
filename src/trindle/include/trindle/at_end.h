// Does something when a scope ends, also by an exception. The action must not throw.
//
//     const AtEnd stop([&] { server.running = false; });
#pragma once

#include <utility>

namespace gorv {

template <class Action>
class [[nodiscard]] AtEnd {
public:
    explicit AtEnd(Action action) : action_(std::move(action)) {}
    AtEnd(const AtEnd&) = delete;
    AtEnd& operator=(const AtEnd&) = delete;
    ~AtEnd() { action_(); }

private:
    Action action_;
};

} // namespace gorv
