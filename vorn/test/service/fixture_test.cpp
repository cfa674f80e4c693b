// What the tests of all other areas rely on.

#include "service/buffer_cache.h"
#include "service/threads.h"
#include "support/process.h"

#include <gmock/gmock.h>
#include <gtest/gtest-spi.h>

#include <cmath>

namespace vorn::test {
namespace {

// That path and target are the setup's is checked by force.
using Setups = OnPath;

TEST_P(Setups, AllowTheExtensionsThatTheyName) {
    const std::string name = GetParam().name;
    EXPECT_EQ(vorn_serv_cpu_is_avx512_e1(), name == "avx512_vnni" || name == "avx512_tiles");
    EXPECT_EQ(vorn_serv_cpu_amx_info(nullptr), name == "avx512_tiles");
    EXPECT_EQ(vorn_serv_cpu_is_avx2_e1(), name == "avx2_vnni");
    EXPECT_EQ(vorn_serv_cpu_is_avx512_zep_e1(), name == "avx512_zep_4vnniw");
}

INSTANTIATE_TEST_SUITE_P(Running, Setups, testing::ValuesIn(setup::RUNNING), SetupName());
INSTANTIATE_TEST_SUITE_P(Claimed, Setups, testing::ValuesIn(setup::CLAIMED), SetupName());

TEST(Fixture, FailsOnceThePathIsFixed) {
    vorn_serv_cpu_detect();
    EXPECT_FATAL_FAILURE(start_afresh(), "a process of its own");
}

TEST(Fixture, OffersThreadsBeyondThisMachine) {
    VORN_FORCE(setup::NATIVE, {{"VORN_NUM_THREADS", "300"}});
    set_cores(200, 4);
    EXPECT_EQ(vorn_serv_get_max_threads(), 200);
    EXPECT_EQ(vorn_serv_get_cores_per_package(), 50);
    offer_threads(400);
    EXPECT_EQ(vorn_serv_domain_get_max_threads(domain::BLAS), 400);
}

TEST(Fixture, WatchesAndRefusesWorkBuffers) {
    start_afresh();
    const MemoryWatch watch(refuse_nth(2));
    {
        const Buffer first(8192, 4096), second(20, 64), third(30, 64);
        EXPECT_FALSE(second);
        EXPECT_EQ(watch.outstanding(), 2);
        EXPECT_TRUE(std::isnan(first.as<double>()[1023]));
        EXPECT_DEATH(first.as<char>()[8192] = 0, "");
    }
    EXPECT_THAT(watch.sizes(), testing::ElementsAre(8192, 20, 30));
    EXPECT_EQ(watch.refused(), 1);
    EXPECT_EQ(watch.outstanding(), 0);
}

} // namespace
} // namespace vorn::test
