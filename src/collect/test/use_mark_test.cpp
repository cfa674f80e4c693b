#include "use_mark.h"

#include "temporary_directory.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <optional>

using namespace gorv::collect;

TEST(UseMark, EndsWithItsOwner) {
    const TemporaryDirectory directory;
    EXPECT_FALSE(UseMark::is_abandoned(directory.path, geteuid()))
        << "it may be about to be marked";
    std::optional<UseMark> mark(directory.path);
    EXPECT_FALSE(UseMark::is_abandoned(directory.path, geteuid()));
    mark.reset();
    EXPECT_TRUE(UseMark::is_abandoned(directory.path, geteuid()));
}
