#pragma once

#include <gtest/gtest.h>
#include <omp.h>

#include <cstdlib>

namespace vorn::test {

// Runs the checks in a new process, whose parallel regions get two threads however many they ask
// for.
inline void with_two_threads_at_most(const auto& checks) {
    setenv("OMP_THREAD_LIMIT", "2", 1);
    EXPECT_EXIT((checks(), std::exit(testing::Test::HasFailure() || omp_get_thread_limit() != 2)),
                testing::ExitedWithCode(0), "");
}

} // namespace vorn::test
