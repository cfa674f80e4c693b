#include "vorn_rt/version.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

TEST(VornRt, TheProcessorTextFollowsTheReproducibilityMode) {
    unsetenv("VORN_ENABLE_INSTRUCTIONS");
    setenv("VORN_REPRO", "SSE2", 1);
    VORN_Get_Version(nullptr);
    vorn_version_record version;
    VORN_Get_Version(&version);
    EXPECT_STREQ(version.processor,
                 "Kavro(R) Streaming SIMD Extensions 2 (Kavro(R) SSE2) enabled processors");
}

} // namespace
