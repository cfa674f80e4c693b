#pragma once

#include "keeve/schema.h"
#include "temporary_directory.h"

#include <gtest/gtest.h>
#include <sqlite3.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

// An installation of its own, in use while it lives. Its database results.db knows two
// nodes, and its framework definition "site" finds a warning on both.
struct SiteInstallation : TemporaryDirectory {
    SiteInstallation() {
        const std::filesystem::path root = path;
        std::filesystem::create_directories(root / "datastore/kavro64/extensions");
        std::filesystem::create_symlink(SQLITE_EXTENSION,
                                        root / "datastore/kavro64/extensions/sqlite.so");
        std::filesystem::create_directories(root / "postprocessor/kavro64");
        std::filesystem::create_symlink(REPORT_EXTENSION_DIR,
                                        root / "postprocessor/kavro64/extensions");
        std::filesystem::copy(GORV_SOURCE_DIR "/share", root,
                              std::filesystem::copy_options::recursive);
        write("kb/always.clp", "(defrule always =>\n"
                               "  (make-instance of SIGN\n"
                               "    (id \"always\")\n"
                               "    (severity 30) (message-args 7)))\n");
        write("etc/messages/site.xmc",
              "<?xml version=\"1.0\"?><xmc version=\"1.0\"><catalog lang=\"en\">"
              "<msg name=\"always\">Wrong <arg name=\"0\"/> times.</msg></catalog></xmc>");
        write("etc/fwd/site.xml",
              "<configuration><framework_definition>"
              "<providers><provider>cpuinfo</provider></providers><kb_mods><mod>always.clp</mod>"
              "</kb_mods><message_catalogs><entry>site.xmc</entry></message_catalogs>"
              "</framework_definition></configuration>");
        setenv("GORV_TEST_INSTALL_ROOT", path.c_str(), 1);
        store({"node1", "node2"});
        std::filesystem::current_path(root); // reports are written there
    }
    ~SiteInstallation() {
        std::filesystem::current_path("/");
        unsetenv("GORV_TEST_INSTALL_ROOT");
    }

    void write(const std::string& file, const std::string& text) const {
        std::ofstream(*this / file) << text;
    }
    void store(const std::vector<std::string>& hosts, int run = 100) const {
        sqlite3* database = nullptr;
        sqlite3_open((*this / "results.db").c_str(), &database);
        std::string sql = gorv::datastore::default_create_table_query +
                          gorv::datastore::default_create_view_query;
        for (const std::string& host : hosts)
            sql += "INSERT INTO provider_datastore(Provider,Hostname,num_nodes,node_names,"
                   "Exit_status,Timestamp,Duration,Encoding,STDOUT,STDERR,OptionID,version,"
                   "Username,Unique_timestamp) VALUES('cpuinfo','" +
                   host + "',1,'" + host + "',0,100,1,0,'','','',1,'root'," + std::to_string(run) +
                   ");";
        EXPECT_EQ(sqlite3_exec(database, sql.c_str(), nullptr, nullptr, nullptr), SQLITE_OK);
        sqlite3_close(database);
    }
};
