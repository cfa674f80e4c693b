#include "level3/dgemv.h"
#include "level3/dger.h"
#include "support/process.h"

#include <unistd.h>

namespace vorn::test {
namespace {

TEST(Level2DeathTest, AnUnknownPathEndsTheProcess) {
    start_afresh();
    const i64 n = 1;
    double x = 1;
    const std::function<void()> calls[] = {
        [&] { vorn_blas_dgemv_kernel("N", &n, &n, &x, &x, &n, &x, &n, &x, &x, &n, 1); },
        [&] { vorn_blas_dger_kernel(&n, &n, &x, &x, &n, &x, &n, &x, &n); }};
    for (const auto& call : calls)
        EXPECT_EXIT(
            {
                pretend_path(8);
                dup2(STDERR_FILENO, STDOUT_FILENO); // a death test sees only the former
                call();
            },
            testing::ExitedWithCode(1), "ERROR: CPU 8 is not supported");
}

} // namespace
} // namespace vorn::test
