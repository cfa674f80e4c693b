#include "installation.h"
#include "preprocessor/preprocessor.h"
#include "trindle/strings.h"

#include <cerrno>

using namespace gorv;
using preproc::Preprocessor;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class ProviderDescription : public Installation {
protected:
    int parse(const std::string& content) {
        provider = provider_config();
        return parse_file(write("mem_check.xml", "<configuration>" + content + "</configuration>"));
    }

    int parse_file(const std::string& path) {
        return run([&] {
            return Preprocessor::parse_provider_config_xml(provider, path, config, "/aux");
        });
    }

    const std::string file = root + "/mem_check.xml";
    provider_config provider;
};

const std::string command = "<command>free</command>";

} // namespace

TEST_F(ProviderDescription, EveryElementSetsWhatItIsFor) {
    log::LOG_LEVEL = log::WARNING;
    const std::string long_command(3000, 'x');
    ASSERT_EQ(parse("<command>" + long_command + R"(</command>
        <encoding>base64</encoding><min_nodes>2</min_nodes><max_nodes> 16 </max_nodes>
        <success_codes><entry>3</entry><entry> 4</entry></success_codes>
        <version>7</version><role>compute</role><role/>
        <timeout scale="linear">90.7</timeout><nodelist method="round_robin" number="all"/>
        <architecture cluster="uniform">x86_64</architecture>)"),
              0);
    EXPECT_EQ(errors, "");
    EXPECT_EQ(provider.baseinfo.provider_name, "mem_check");
    EXPECT_EQ(provider.baseinfo.provider_cfg_file, file);
    EXPECT_EQ(provider.baseinfo.provider_aux_path, "/aux");
    EXPECT_EQ(provider.command, long_command);
    EXPECT_EQ(provider.encoding, provider::ENCODING_BASE64);
    EXPECT_EQ(provider.min_nodes, 2);
    EXPECT_EQ(provider.max_nodes, 16);
    EXPECT_THAT(provider.success_codes, ElementsAre(0, 3, 4));
    EXPECT_EQ(provider.version, 7);
    EXPECT_THAT(provider.roles_to_run_on, ElementsAre("compute"));
    EXPECT_EQ(provider.timeout, 90);
    EXPECT_EQ(provider.scale, SCALE_LINEAR);
    EXPECT_EQ(provider.nodelist_method, ROUND_ROBIN);
    EXPECT_EQ(provider.number_permutations, 0);
    EXPECT_EQ(provider.target_arch, ARCH_X86_64);
    EXPECT_EQ(provider.target_cluster_arch, CLUSTER_UNIFORM);
}

TEST_F(ProviderDescription, SettingsStandInAnyConfigurationElementButSuccessCodesInTheRoot) {
    ASSERT_EQ(parse_file(write("mem_check.xml", R"(<site>
        <command>no setting</command><success_codes><entry>3</entry></success_codes>
        <a><configuration><command>free</command><role>head</role></configuration></a>
        <configuration><role> own </role><success_codes><entry>4</entry></success_codes>
        </configuration></site>)")),
              0);
    EXPECT_EQ(provider.command, "free");
    EXPECT_THAT(provider.roles_to_run_on, ElementsAre("head", "own"));
    EXPECT_THAT(provider.success_codes, ElementsAre(0, 3));
}

TEST_F(ProviderDescription, WithoutATimeOutTheCollectorsCounts) {
    config.collect_config.timeout = 33;
    config.collect_config.scale = SCALE_SQUARED;
    ASSERT_EQ(parse(command), 0);
    EXPECT_EQ(provider.timeout, 33);
    EXPECT_EQ(provider.scale, SCALE_SQUARED);
    EXPECT_TRUE(provider.roles_to_run_on.contains("storage"));

    ASSERT_EQ(parse(command + "<timeout>120</timeout>"), 0);
    EXPECT_EQ(provider.timeout, 120);
    EXPECT_EQ(provider.scale, SCALE_CONSTANT);
}

TEST_F(ProviderDescription, OddSettingsAreNamedAndLeftOut) {
    log::LOG_LEVEL = log::WARNING;
    const std::pair<std::string, std::string> cases[] = {
        {"<encoding>BASE64</encoding>", "Unknown encoding element in 'FILE'. Using the default"},
        {"<architecture>arm</architecture>", "Unknown architecture element in 'FILE'."},
        {"<architecture cluster='no'>any</architecture>", "Unknown cluster attribute in 'FILE'."},
        {"<timeout>soon</timeout>", "The timeout in 'FILE' is no number of seconds."},
        {"<timeout scale='cubic'>9</timeout>", "Timeout scaling option 'cubic' did not match"},
        {"<nodelist method='Random'/>", "Invalid value for method attribute in 'FILE'."},
        {"<nodelist number='-3'/>", " in FILE. Valid values are positive integers,"},
        {"<success_codes><entry>abc</entry></success_codes>",
         "Invalid value abc for succesfull exit code in FILE, ignoring"},
        {"<success_codes><entry>5x</entry></success_codes>", "Invalid value 5x for succesfull"},
        {"<success_codes>3</success_codes>",
         "FILE:1: Each of the success_codes wants an <entry>. \"3\" has no effect.\n"},
        {"<command>other</command>", "Multiple command elements in 'FILE'. Using first one."},
        {"<version>abc</version>", "version in 'FILE' can't be \"abc\", which counts as 0.\n"},
        {"<version>1.5</version>", "version in 'FILE' can't be \"1.5\", which counts as 1.\n"},
        {"<min_nodes>abc</min_nodes>", "min_nodes in 'FILE' can't be \"abc\", which counts as 0."},
        {"<timout>90</timout>", "FILE:1: Unknown element <timout>. It has no effect.\n"},
        {"<timeout scal='linear'>90</timeout>", "FILE:1: Unknown attribute scal of <timeout>."},
    };
    for (const auto& [content, warning] : cases) {
        EXPECT_EQ(parse(command + content), 0);
        EXPECT_THAT(errors, HasSubstr(str::replace(warning, "FILE", file)));
        EXPECT_EQ(provider.command, "free");
        EXPECT_EQ(provider.encoding, provider::ENCODING_NONE);
        EXPECT_EQ(provider.nodelist_method, NONE);
        EXPECT_EQ(provider.number_permutations, 1);
    }
}

TEST_F(ProviderDescription, ABadOneIsRefusedWithAReason) {
    const std::pair<std::string, std::string> cases[] = {
        {"<min_nodes>1</min_nodes>", "No command element in"},
        {command + "<max_nodes>none</max_nodes>", "a minimum of 1 and maximum of 0 nodes"},
        {command + "<min_nodes>2</min_nodes><max_nodes>2</max_nodes>"
                   "<architecture>x86_64</architecture>",
         "Can not set a specific target architecture for a cluster provider when there are no"},
        {"<command>", "xml parse error: '"},
    };
    errno = ENOSPC; // of something else
    for (const auto& [content, reason] : cases) {
        EXPECT_EQ(parse(content), 1) << content;
        EXPECT_THAT(errors, HasSubstr(reason));
        EXPECT_THAT(errors, HasSubstr("Error reading provider configuration '" + file + "'\n"));
    }
    EXPECT_EQ(parse_file("/missing.xml"), -ENOENT);
    EXPECT_EQ(errors, "Error reading provider configuration '/missing.xml' (2): "
                      "No such file or directory\n");
}
