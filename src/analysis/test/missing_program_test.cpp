#include "wessel/missing_program.h"

#include <gtest/gtest.h>

using gorv::analysis::missing_program;

TEST(MissingProgram, OnlyAScriptsWordCounts) {
    const std::string modules = "/home/a/.bashrc: line 3: module: command not found\n";
    const struct {
        int status;
        std::string output, errors;
        std::optional<std::string> program;
    } cases[] = {
        {0, "", "", std::nullopt},
        {0, "", "mpirun: GORV_LOCATION_NOT_FOUND\n", "mpirun"},
        {1, "taskset: \n", "a warning\n/opt/my tools/x: GORV_LOCATION_NOT_FOUND\nmore\n",
         "/opt/my tools/x"},
        {0, "", "GORV_LOCATION_NOT_FOUND", ""},
        // older versions, and shells
        {0, "", "systemctl: command not found\n", "systemctl"},
        {127, "", "a warning\nbash: line 1: osu_bw: command not found\n", "osu_bw"},
        {0, "", "command not found", ""},
        {0, "", "mpirun failed, or missing Velloc runtime environment\n", "mpirun"},
        // what a launcher passes on
        {0, "# Size\n1 5.0\n", modules, std::nullopt},
        {124, "", modules, std::nullopt},
        {127, "", modules + "mpirun: error while loading shared libraries\n", std::nullopt},
    };
    for (const auto& test : cases) {
        gorv::datastore::Row row;
        row.exit_status = test.status;
        row.stdout = test.output;
        row.stderr = test.errors;
        EXPECT_EQ(missing_program(row), test.program) << test.errors;
    }
}
