#include "preprocessor/collector_settings.h"

#include "installation.h"

using namespace gorv;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

std::string configuration(const std::string& collector) {
    return "<configuration><collector>" + collector + "</collector></configuration>";
}

class CollectorSettings : public Installation {
protected:
    int read(const std::string& collector) {
        config.common_opts.configxsd = root + "/etc/gorv.xsd";
        const std::string path = write("gorv.xml", configuration(collector));
        return run([&] { return preproc::read_config(config, path); });
    }
};

} // namespace

TEST_F(CollectorSettings, KeepWhatTheFileDoesNotSay) {
    ASSERT_EQ(read(""), 0) << errors;
    EXPECT_EQ(config.collect_config.timeout, 60);
    EXPECT_EQ(config.collect_config.gorv_collection_timeout, 604800);

    write("etc/providers/opts.xml", configuration("<provider><cpuinfo/></provider>"));
    ASSERT_EQ(read("<network_interface/><network_interface>ib0</network_interface>"
                   "<provider_config_dir>~/p</provider_config_dir>"
                   "<async_output_dir>" +
                   std::string(5000, 'x') +
                   "</async_output_dir>"
                   "<timeout scale='squared'> 120.9 </timeout>"
                   "<gorv_collection_timeout>soon</gorv_collection_timeout>"
                   "<standard_providers config_file='opts.xml'><provider>cpuinfo</provider>"
                   "</standard_providers>"),
              0)
        << errors;
    const CollectConfig& collect = config.collect_config;
    EXPECT_EQ(collect.network_interface, "");
    EXPECT_EQ(collect.provider_path, std::string(getenv("HOME")) + "/p");
    EXPECT_EQ(std::string(collect.provider_async_output_dir).size(), 4095u);
    EXPECT_EQ(collect.timeout, 120);
    EXPECT_EQ(collect.scale, SCALE_SQUARED);
    EXPECT_EQ(collect.gorv_collection_timeout, 604800);
    EXPECT_EQ(config.common_opts.p_configfile, root + "/etc/providers/opts.xml");
    EXPECT_TRUE(collect.provider_config_params.contains("CPUINFO"));
    EXPECT_EQ(config.common_opts.m_provider_configs.at("cpuinfo")->baseinfo.provider_cfg_file,
              root + "/etc/providers/cpuinfo.xml");
}

TEST_F(CollectorSettings, WhatHasNoEffectIsNamed) {
    log::LOG_LEVEL = log::WARNING;
    const std::pair<const char*, const char*> cases[] = {
        {"<timeout>soon</timeout>",
         "/gorv.xml:1: The timeout of the collector is no number of seconds: soon\n"},
        {"<timeout>90</timeout><timeout>80</timeout>",
         "This <timeout> has no effect, only the first one has.\n"},
        {"<re-collect>no</re-collect>", "/gorv.xml:1: re-collect can't be \"no\", only one of: "
                                        "off, on. This one has no effect.\n"},
        {"<turn-off-environment-propagation>yes</turn-off-environment-propagation>",
         "turn-off-environment-propagation can't be \"yes\""},
        {"<timeout scale='Linear'>60</timeout>",
         "The scale of the collector's timeout can't be \"Linear\", only one of: constant, linear"},
        {"<gorv_collection_timeout scale='linear'>60</gorv_collection_timeout>",
         "/gorv.xml:1: Unknown attribute scale of <gorv_collection_timeout>."},
        {"<provider/>", "This <provider> has no effect: options of providers stand in a file"},
    };
    for (const auto& [collector, expected] : cases) {
        EXPECT_EQ(read(collector), 0);
        EXPECT_THAT(errors, HasSubstr(expected));
        EXPECT_EQ(config.collect_config.scale, SCALE_CONSTANT);
    }
    ASSERT_EQ(read("<re-collect> on </re-collect><timeout scale='linear'>60</timeout>"
                   "<turn-off-environment-propagation/>"),
              0);
    EXPECT_EQ(errors, "");
}

TEST_F(CollectorSettings, AnAnalysisNeedsOnlyTheProviders) {
    config.common_opts.configxsd = root + "/etc/gorv.xsd";
    const std::string path = write(
        "gorv.xml", configuration("<async_output_dir>$(id)</async_output_dir><standard_providers>"
                                  "<provider>cpuinfo</provider></standard_providers>"));
    EXPECT_EQ(run([&] { return preproc::read_standard_providers(config, path); }), 0) << errors;
    EXPECT_TRUE(config.common_opts.m_provider_configs.contains("cpuinfo"));
}

// An embedding program sets them before a run.
TEST_F(CollectorSettings, PathsAndInterfaceThatAreSetBeatTheFile) {
    CollectConfig& collect = config.collect_config;
    collect.network_interface = "ib1";
    set_path(collect.provider_aux_path, "/mine");
    ASSERT_EQ(read("<network_interface>ib0</network_interface>"
                   "<provider_auxiliary_path>/theirs</provider_auxiliary_path>"),
              0)
        << errors;
    ASSERT_TRUE(preproc::set_default_provider_paths(collect, "/opt/gorv"));
    EXPECT_EQ(collect.network_interface, "ib1");
    EXPECT_STREQ(collect.provider_aux_path, "/mine");
    EXPECT_STREQ(collect.provider_path, "/opt/gorv/etc/providers");
    EXPECT_FALSE(preproc::set_default_provider_paths(collect, std::string(4085, 'x')));
}

TEST_F(CollectorSettings, AreRefusedWithAClearRecord) {
    const struct {
        const char* collector;
        const char* expected;
    } cases[] = {
        {"<timeout>", "Could not validate the xml file: "},
        {"<async_output_dir>$(id)</async_output_dir>", "word expansion failed with error 4: "},
        {"<standard_providers><provider>none</provider></standard_providers>",
         "Error reading provider configuration"},
        {"<standard_providers config_file='none.xml'/>", "Could not validate the xml file\n:"},
        // The file before has taken the only place.
        {"<standard_providers config_file='none.xml'/>",
         "Only one provider configuration file supported. Merge the custom provider configuration "
         "files into one file and re-run the analysis.\n"},
    };
    for (const auto& [collector, expected] : cases) {
        EXPECT_EQ(read(collector), 1) << collector;
        EXPECT_THAT(errors, HasSubstr(expected));
    }
    EXPECT_THAT(config.common_opts.m_provider_configs, IsEmpty());
}
