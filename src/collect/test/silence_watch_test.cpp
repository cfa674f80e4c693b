#include "silence_watch.h"

#include <gtest/gtest.h>

#include <future>

using namespace gorv::collect;
using namespace std::chrono_literals;

TEST(SilenceWatch, ActsOnlyWhenTheCountStands) {
    // It grows at every second look, up to the tenth.
    unsigned looks = 0;
    std::promise<unsigned> acted;
    const std::jthread watch = on_silence(
        300ms, [&] { return std::min(++looks, 10u) / 2; }, [&] { acted.set_value(looks); });
    EXPECT_EQ(acted.get_future().get(), 13u);
}

TEST(SilenceWatch, EndsWithItsThread) {
    on_silence(
        1h, [] { return 0u; }, [] { ADD_FAILURE(); });
}
