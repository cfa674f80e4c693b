#include "preprocessor/provider_options.h"

#include "installation.h"
#include "pimmet/xml.h"

using namespace gorv;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

class ProviderOptions : public Installation {
protected:
    static std::string configuration(const std::string& collector) {
        return "<configuration><collector>" + collector + "</collector></configuration>";
    }
    // The option sets of the provider "cpu-x" as "ID SECONDS SCALE VARIABLES".
    std::vector<std::string> sets(const std::string& elements) {
        const xml::File file(write("options.xml", configuration("<provider><cpu-x>" + elements +
                                                                "</cpu-x></provider>")),
                             root + "/provider/provider.xsd");
        EXPECT_TRUE(file);
        run([&] { return preproc::update_provider_options(config, file.document()), 0; });
        std::vector<std::string> result;
        for (const auto& set : preproc::populate_option_vars_map(config, "CPU-X"))
            result.push_back(set.id + " " + std::to_string(set.base_timeout) + " " +
                             std::to_string(set.scale) + " " + set.env_string);
        return result;
    }
    int read(const std::string& collector) {
        config.common_opts.configxsd = root + "/etc/gorv.xsd";
        const std::string path = write("gorv.xml", configuration(collector));
        return run([&] { return preproc::read_config(config, path); });
    }
};

} // namespace

TEST_F(ProviderOptions, SetsTakeWhatTheyDoNotSayFromTheProvider) {
    EXPECT_THAT(sets("<level>3</level><timeout scale='linear'> 300 </timeout>"
                     "<optionset id='a'><my-opt> fast </my-opt></optionset>"
                     "<optionset id='b'><level>4</level><timeout>60</timeout></optionset>"),
                ElementsAre("a 300 1 GORV_PROVIDER_CPU_X_LEVEL=\"3\" "
                            "GORV_PROVIDER_CPU_X_MY_OPT=\"fast\" ",
                            "b 60 0 GORV_PROVIDER_CPU_X_LEVEL=\"4\" "));
    EXPECT_THAT(sets("<level>3</level>"), ElementsAre("None 0 0 GORV_PROVIDER_CPU_X_LEVEL=\"3\" "));
    EXPECT_THAT(sets(""), ElementsAre("None 0 0 "));
    EXPECT_THAT(preproc::populate_option_vars_map(config, "cpu-x"), IsEmpty());
}

TEST_F(ProviderOptions, ValuesStayValuesInTheShell) {
    const auto set = sets("<a>$(id) `id` \\</a>");
    const std::string command = set.at(0).substr(std::string("None 0 0 ").size()) +
                                "sh -c 'printf %s \"$GORV_PROVIDER_CPU_X_A\"' > " + root + "/out";
    ASSERT_EQ(std::system(command.c_str()), 0);
    std::ifstream file(root + "/out");
    std::string line;
    std::getline(file, line);
    EXPECT_EQ(line, "$(id) `id` \\");
}

TEST_F(ProviderOptions, BadOnesAreLeftOutWithAWarning) {
    const struct {
        const char* elements;
        const char* expected;
        const char* set;
    } cases[] = {
        {"<a>\"x\"</a>", "should not contain double quotes. The value <\"x\"> will be ignored.\n",
         "None 0 0 "},
        {"<optionset><a>1</a></optionset>",
         "Unable to find ID for optionset. Options will be ignored for provider CPU-X\n",
         "None 0 0 "},
        {"<optionset id='i'><timeout>1</timeout></optionset>",
         "Timeout specification for provider cpu-x, with option set i is invalid, with the given "
         "value of, 1 and will be ignored\n",
         "i 0 0 "},
        {"<timeout>45s</timeout>", "Timeout specification is invalid, with the given value of, 45s",
         "None 0 0 "},
        {"<timeout>99999999999999999999</timeout>", "Timeout specification is invalid",
         "None 0 0 "},
        {"<timeout/>", "Timeout specification is invalid", "None 0 0 "},
        {"<timeout scale='Linear'>45</timeout>",
         "Timeout scaling option 'Linear' did not match known options, using default scaling "
         "value\n",
         "None 45 0 "},
    };
    log::LOG_LEVEL = log::WARNING;
    for (const auto& [elements, expected, set] : cases) {
        EXPECT_THAT(sets(elements), ElementsAre(set)) << elements;
        EXPECT_THAT(errors, HasSubstr(expected));
    }
}

TEST_F(ProviderOptions, CollectorSettingsKeepWhatTheFileDoesNotSay) {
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

// An embedding program sets them before a run.
TEST_F(ProviderOptions, PathsAndInterfaceThatAreSetBeatTheFile) {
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

TEST_F(ProviderOptions, CollectorSettingsAreRefusedWithAClearRecord) {
    const struct {
        const char* collector;
        const char* expected;
    } cases[] = {
        {"<timeout>", "Could not validate the xml file: "},
        {"<async_output_dir>$(id)</async_output_dir>", "word expansion failed with error 4: "},
        {"<standard_providers><provider>none</provider></standard_providers>", ""},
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
