// The services read most settings once, so each row of a table needs a process of its own.
#pragma once

#include "support/process.h"

#include <gmock/gmock.h>

#include <sys/wait.h>
#include <unistd.h>

#include <functional>

namespace vorn::test {

// Runs the checks in a forked child that starts afresh. The caller must not have used OpenMP.
inline void apart(const Variables& variables, const std::function<void()>& checks) {
    SCOPED_TRACE(testing::PrintToString(variables));
    std::fflush(nullptr);
    const pid_t child = fork();
    if (child == 0) {
        start_afresh(variables);
        checks();
        std::fflush(nullptr);
        _exit(testing::Test::HasFailure());
    }
    int status = -1;
    waitpid(child, &status, 0);
    EXPECT_EQ(status, 0);
}

inline std::string stdout_of(const std::function<void()>& action) {
    testing::internal::CaptureStdout();
    action();
    return testing::internal::GetCapturedStdout();
}

inline std::string stderr_of(const std::function<void()>& action) {
    testing::internal::CaptureStderr();
    action();
    return testing::internal::GetCapturedStderr();
}

// A death test sees only standard error.
inline void show_stdout() {
    std::fflush(stdout);
    dup2(STDERR_FILENO, STDOUT_FILENO);
}

} // namespace vorn::test
