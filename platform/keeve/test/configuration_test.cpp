#include "keeve/datastore.h"
#include "keeve/schema.h"

#include <gtest/gtest.h>
#include <libxml/parser.h>

#include <memory>

namespace gorv::datastore {

using Utility = DataStoreParseUtility;

TEST(SqliteParameters, ReadsAllForms) {
    struct {
        const char* text;
        bool accepted;
        const char* source;
        bool read_only;
    } const cases[] = {
        {R"(read_only=false|source="$HOME/my run.db")", true, "$HOME/my run.db", false},
        {"source=a.db|read_only=false", true, "a.db", false},
        {"source=a.db", true, "a.db", true},
        {R"(source="a.db"|read_only=false)", true, "a.db", false},
        {R"(source="x|read_only=false")", true, "x|read_only=false", true},
        {"read_only=true|source=x|read_only=false", true, "x|read_only=false", true},
        {"source=", true, "", true},
        {"read_only=yes|source=a.db", false, "before", false},
        {"a.db", false, "before", false},
        {"", false, "before", false},
    };
    for (const auto& c : cases) {
        std::string source = "before";
        bool read_only = false;
        EXPECT_EQ(parse_sqlite_params(c.text, source, read_only), c.accepted) << c.text;
        EXPECT_EQ(source, c.source) << c.text;
        EXPECT_EQ(read_only, c.read_only) << c.text;
    }
}

std::vector<DataStoreConfig> parse(const std::string& xml, const DataStoreConfig& dflt) {
    const std::unique_ptr<xmlDoc, decltype(&xmlFreeDoc)> document(
        xmlReadMemory(xml.data(), static_cast<int>(xml.size()), "test", nullptr, 0), xmlFreeDoc);
    return Utility::parse_db_configs(xmlDocGetRootElement(document.get()), dflt);
}

TEST(DatastoreConfiguration, ComesFromTheFileOrIsTheDefault) {
    const DataStoreConfig dflt(DatabaseType::SQLITE, "gorv_default", "sqlite", "",
                               R"(read_only=false|source="d.db")");
    for (const auto& configs :
         {Utility::parse_db_configs(nullptr, dflt), parse("<datastore_extensions/>", dflt)}) {
        ASSERT_EQ(configs.size(), 1u);
        EXPECT_EQ(configs[0].source_parameters, dflt.source_parameters);
    }

    const auto configs = parse(R"(<datastore_extensions>
        <datastore><instance_name> lab </instance_name><source_parameters>source=lab.db</source_parameters></datastore>
        <datastore><source_parameters>read_only=true|source=old.db</source_parameters></datastore>
        <datastore><type>odbc</type><extension_path>/x/odbc.so</extension_path>
            <source_parameters>DSN=a</source_parameters></datastore>
        <datastore/></datastore_extensions>)",
                               dflt);
    ASSERT_EQ(configs.size(), 4u);
    EXPECT_EQ(configs[0].instance_name, "lab");
    EXPECT_EQ(configs[0].source_parameters, R"(read_only=false|source="lab.db")");
    EXPECT_EQ(configs[1].source_parameters, R"(read_only=true|source="old.db")");
    EXPECT_EQ(configs[2].type, DatabaseType::ODBC);
    EXPECT_EQ(configs[2].datastoreExtensionPath, "/x/odbc.so");
    EXPECT_EQ(configs[2].source_parameters, "DSN=a");
    EXPECT_EQ(configs[3].source_parameters, dflt.source_parameters);

    EXPECT_THROW(parse("<a><datastore><type>paper</type></datastore></a>", dflt),
                 std::runtime_error);
    EXPECT_THROW(
        parse("<a><datastore><source_parameters>x.db</source_parameters></datastore></a>", dflt),
        std::runtime_error);
}

TEST(DatastoreConfiguration, IsCompleted) {
    std::vector<DataStoreConfig> configs(2);
    configs[0].source_parameters = "source=a.db|read_only=true";
    configs[1].datastoreExtensionPath = "/x/own.so";
    Utility::fillInVacantFields(configs);
    EXPECT_EQ(configs[0].instance_name, "a.db");
    EXPECT_EQ(configs[0].datastoreExtensionName, "sqlite");
    EXPECT_EQ(configs[1].instance_name, DEFAULT_DATA_SOURCE);
    EXPECT_EQ(configs[1].datastoreExtensionPath, "/x/own.so");

    const auto matching = [&](std::vector<DatabaseType> types) {
        return Utility::get_configurations_by_type({{}, configs}, 1, std::move(types), false)
            .datastore_configs.size();
    };
    EXPECT_EQ(matching({}), 2u);
    EXPECT_EQ(matching({DatabaseType::SQLITE}), 2u);
    EXPECT_EQ(matching({DatabaseType::ODBC}), 0u);
    configs[0].source_types.reset();
    EXPECT_EQ(matching({}), 1u);
}

TEST(UniqueTimestamp, TellsTwoRunsWithinOneSecondApart) {
    Utility::set_unique_timestamp(5'000'000'000);
    EXPECT_EQ(Utility::get_unique_timestamp(), 5'000'000'000);
    Utility::set_unique_timestamp(5'000'000'000);
    EXPECT_EQ(Utility::get_unique_timestamp(), 5'000'000'001);
}

} // namespace gorv::datastore
