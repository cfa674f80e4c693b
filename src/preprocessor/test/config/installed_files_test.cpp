#include "KESTA_2/i18n/message_catalogs.h"
#include "installation.h"
#include "keeve/datastore.h"
#include "pimmet/xml.h"
#include "preprocessor/config_parser.h"
#include "preprocessor/preprocessor.h"

#include <filesystem>

using namespace gorv;
using testing::ElementsAre;

namespace {

// By where a file lies in share/etc; the first that fits counts.
const std::pair<std::string, std::string> schemas[] = {
    {"gorv.xml", "gorv.xsd"}, {"CLIPS_type_map.xml", "type_map.xsd"},
    {"fwd/", "fwd.xsd"},      {"postprocessor/", "postprocessor/table.xsd"},
    {"", "schema_map.xsd"},
};

} // namespace

TEST_F(Installation, EveryInstalledFileIsValid) {
    log::LOG_LEVEL = log::DEBUG; // to see why it isn't
    int files = 0;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(root + "/etc/")) {
        if (entry.path().extension() != ".xml")
            continue;
        ++files;
        const std::string name = entry.path().lexically_relative(root + "/etc/");
        if (name.starts_with("providers/")) {
            provider_config provider;
            EXPECT_EQ(preproc::Preprocessor::parse_provider_config_xml(provider, entry.path(),
                                                                       config, ""),
                      0);
            continue;
        }
        const auto schema = std::ranges::find_if(
            schemas, [&](const auto& place) { return name.starts_with(place.first); });
        EXPECT_TRUE(xml::File(entry.path(), root + "/etc/" + schema->second)) << name;
    }
    EXPECT_GT(files, 4);
}

// A single bad one fails every report.
TEST_F(Installation, EveryInstalledCatalogueCanBeRead) {
    using KESTA_2_18::i18n::message_catalogs;
    std::vector<std::string> files;
    for (const auto& entry : std::filesystem::directory_iterator(root + "/etc/messages/"))
        files.push_back(entry.path());
    message_catalogs catalogues;
    const auto result = catalogues.load(files, "en");
    EXPECT_EQ(result.code, message_catalogs::no_error) << result.text;
    for (const auto& [name, messages] : catalogues)
        EXPECT_EQ(name, "");
    EXPECT_GT(catalogues.catalog("").message("provider-error-code").size(), 0u);
}

TEST_F(Installation, TheInstalledConfigurationRunsTheUsualChecks) {
    write("datastore/kavro64/extensions/sqlite.so", "");
    datastore::DataStoreParseUtility::set_default_install_path(root);
    config.common_opts.configfile = root + "/etc/gorv.xml";
    config.common_opts.configxsd = root + "/etc/gorv.xsd";
    ASSERT_EQ(run([&] { return preproc::ConfigParser::parse_configuration_xml(config); }), 0)
        << errors;
    EXPECT_EQ(errors, "");
    EXPECT_THAT(config.common_opts.fwd_attributes->fwd_file_list, ElementsAre("health_base"));
    EXPECT_EQ(config.common_opts.log_level, "error");
    EXPECT_EQ(config.a_opts.data_age_threshold, 7 * 86400);
    EXPECT_THAT(config.post_opts.postproc_extensions.at(0).extensions,
                ElementsAre("fennimar", "tamsel", "gorv_output_log", "gorv_execution_warnings",
                            "gorv_json"));
}
