#include "collect/collect_extension.h"

#include "trindle/log.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Pair;

TEST(Precheck, TellsWhatIsWrongWithWhichNodes) {
    const std::string good = "GORV_PRECHECK_OK\n", inode = "#####SHAREDDIR_INODE ";
    const std::string fine_a = "a1: " + good + "a1: " + inode + "7#####\n";
    const std::string fine_b = "a2: " + good + "a2: " + inode + "7#####\n";
    const struct {
        const char* name;
        std::string output;
        bool result;
        std::vector<std::string> messages; // each part of a message of its own
    } cases[] = {
        {"all is well", fine_a + fine_b, true, {}},
        {"no answer",
         fine_a,
         false,
         {"nodes: a2 using SSH.", "key-based", "passwordless", "Otherwise", "Take them out",
          "-l debug"}},
        {"an answer that isn't one",
         fine_a + "a2: bash: stat: not found\n",
         false,
         {"on the nodes: a2.", "nodes: a2 using SSH.", "key-based", "passwordless", "Otherwise",
          "Take them out", "-l debug"}},
        {"no directory",
         fine_a + "a2: GORV_PRECHECK_ND\n",
         false,
         {"The shared directory /s does not exist on certain nodes. Make the directory shared, "
          "readable and writable on nodes : a2."}},
        {"no permission",
         fine_a + "a2: GORV_PRECHECK_NON_RW\na2: " + inode + "7#####\n",
         false,
         {"not having right permissions. Make the directory shared, readable and writable on nodes "
          ": a2."}},
        {"a directory of its own",
         fine_a + "a2: GORV_PRECHECK_SEPARATE\na2: " + inode + "7#####\n",
         false,
         {"The shared directory /s is not shared with the nodes a2: "}},
        {"two directories",
         fine_a + "a2: " + good + "a2: " + inode + "9#####\n",
         true,
         {"across the nodes, meaning that it is not shared across all nodes.\nMake the directory "
          "/s shared"}},
        {"two directories on three nodes",
         fine_a + fine_b + "a3:" + good + "a3:" + inode + "5#####\n",
         true,
         {"nodes. The following groups have the same inode values: [a3],[a[1-2]]\nMake"}},
        {"no stat", fine_a + "a2: " + good, true, {"requirements on the nodes: a2.\n"}},
        {"a long line",
         fine_a + fine_b + "a2: " + inode + std::string(2'000'000, '1') + "\n",
         true,
         {}},
    };
    for (const auto& test : cases) {
        std::map<std::string, std::string> labels = {{"old", "old"}};
        testing::internal::CaptureStderr();
        EXPECT_EQ(process_extension_output(test.output, {"a1", "a2"}, labels, "/s", LAUNCHER_SSH),
                  test.result)
            << test.name;
        std::string records = testing::internal::GetCapturedStderr();
        EXPECT_THAT(labels, IsEmpty());
        for (const std::string& message : test.messages) {
            const std::size_t found = records.find(message);
            ASSERT_NE(found, std::string::npos) << test.name << ": " << message << "\n" << records;
            records.erase(0, found + message.size());
        }
        EXPECT_EQ(records.empty(), test.messages.empty()) << test.name << records;
    }
}

TEST(Precheck, FindsNodesThatAnswerUnderAnotherName) {
    std::map<std::string, std::string> labels;
    const std::string output = "[0]: #####GORV_HOSTNAME a1#####\n[0]: GORV_PRECHECK_OK\n"
                               "[0]: #####SHAREDDIR_INODE 7#####\n";
    EXPECT_TRUE(process_extension_output(output, {"a1"}, labels, "/s", LAUNCHER_MPI));
    EXPECT_THAT(labels, ElementsAre(Pair("[0]", "a1")));

    EXPECT_FALSE(process_extension_output(output, {}, labels, "/s", LAUNCHER_MPI));
    EXPECT_THAT(labels, IsEmpty());
}
