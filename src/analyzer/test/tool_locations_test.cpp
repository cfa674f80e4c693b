#include "common/tool_locations.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

TEST(ToolLocations, OnlyToolsThatWereFoundAreNamed) {
    EXPECT_THAT(gorv::analyzer::found_tools("\n  bash: /bin/bash\n"
                                            "zsh: GORV_LOCATION_NOT_FOUND\n"
                                            "ksh /bin/ksh\n"
                                            "fish:  /bin/fish\n"
                                            "dash: /bin/dash and more\n"
                                            "sh:\n"
                                            " /bin/sh\n"
                                            "\n"
                                            "csh:x:y /bin/csh\n"),
                ElementsAre("bash", "ksh", "csh"));
    EXPECT_THAT(gorv::analyzer::found_tools(""), ElementsAre());
}
