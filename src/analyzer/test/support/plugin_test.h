// Runs a plug-in as the engine does, over given rows and nodes, with the classes of
// share/kb, and shows the facts that came out:
//
//     TEST_F(PluginTest, LimitIsRead) {
//         add_node("node1");
//         add_row("fesker", "node1", "max locked memory (kbytes, -l) 64\n");
//         EXPECT_TRUE(run("fesker"));
//         EXPECT_EQ(facts("FESKER_CONFIG").at(0)["memlock"], "64");
//     }
#pragma once

#include "model/row.h"
#include "wessel/environment.h"
#include "wessel/extension.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <map>
#include <string>
#include <vector>

class PluginTest : public testing::Test {
protected:
    using Fact = std::map<std::string, std::string>;

    PluginTest();

    // A compute node with architecture x86_64; change it as the test needs.
    gorv::Node& add_node(const std::string& name);

    // Row ids count from 1; timestamps from 1001, unique timestamps from 2001. The
    // database is "db".
    gorv::datastore::Row& add_row(const std::string& provider, const std::string& host,
                                  const std::string& stdout_text,
                                  const std::string& stderr_text = "");

    // For the next case of a table.
    void clear_rows() { rows_->clear(); }

    // Adds what an installed provider prints on this machine.
    gorv::datastore::Row& run_provider(const std::string& provider, const std::string& host);
    // The same with the command given, for a provider whose description the build makes.
    gorv::datastore::Row& run_provider(const std::string& provider, const std::string& host,
                                       const std::string& command);

    // What parse() of NAME.so returned. A record with a class or slot that share/kb doesn't
    // define fails the test.
    bool run(const std::string& name);

    // The slots of each fact of a class, as CLIPS prints them: node1, "a text", 64, (a b c).
    std::vector<Fact> facts(const std::string& class_name) const;

    // One slot of each fact.
    std::vector<std::string> values(const std::string& class_name, const std::string& slot) const;

    bool has_cluster = true;
    std::string provider_scripts = GORV_SOURCE_DIR "/share/provider/share";
    // What the plug-in logged, down to debug records.
    std::string log;
    // The hosts whose results it couldn't read.
    std::vector<std::string> unreadable;
    gorv::analysis::Environment environment;
    std::shared_ptr<Extension::ExpectedData> expected_data;
    std::shared_ptr<Extension::TypeMap> type_map, element_types;

private:
    std::vector<std::shared_ptr<gorv::Node>> nodes_;
    std::shared_ptr<Extension::ProviderData> rows_ = std::make_shared<Extension::ProviderData>();
    int last_row_ = 0;
};
