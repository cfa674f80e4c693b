#include "installation.h"
#include "preprocessor/config_parser.h"

#include <stdexcept>

using namespace gorv;
using preproc::ConfigParser;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

class MainConfiguration : public Installation {
protected:
    MainConfiguration() {
        config.layer_config.install_path = "/opt/gorv";
        config.common_opts.configxsd = root + "/etc/gorv.xsd";
    }

    int parse(const std::string& content) {
        config.common_opts.configfile =
            write("gorv.xml", "<configuration>" + content + "</configuration>");
        return run([&] { return ConfigParser::parse_configuration_xml(config); });
    }

    std::vector<std::string> datastores() const {
        std::vector<std::string> parameters;
        for (const auto& datastore : config.common_opts.datastore_cfg_list)
            parameters.push_back(datastore.source_parameters);
        return parameters;
    }

    const std::vector<std::string>& fwds() const {
        return config.common_opts.fwd_attributes->fwd_file_list;
    }
};

const std::string all_sections = R"(
    <plugins><framework_definitions>
      <framework_definition>a</framework_definition>
      <framework_definition>b.xml</framework_definition>
    </framework_definitions></plugins>
    <analyzer>
      <log_level>warning</log_level>
      <node_group_configuration_file>groups.xml</node_group_configuration_file>
    </analyzer>
    <collector>
      <extension>other.so</extension>
      <re-collect>on</re-collect>
      <turn-off-environment-propagation>on</turn-off-environment-propagation>
    </collector>
    <postprocessor><postproc_extensions><entry>summary</entry></postproc_extensions></postprocessor>)";

} // namespace

TEST_F(MainConfiguration, EverySectionIsRead) {
    ASSERT_EQ(parse(all_sections), 0) << errors;
    EXPECT_TRUE(config.common_opts.config_parsed);
    EXPECT_THAT(fwds(), ElementsAre("a", "b.xml"));
    EXPECT_EQ(config.common_opts.log_level, "warning");
    EXPECT_EQ(log::LOG_LEVEL, log::WARNING);
    EXPECT_EQ(config.common_opts.node_group_path, "groups.xml");
    EXPECT_EQ(config.collect_config.extension, "/opt/gorv/collect/kavro64/other.so");
    EXPECT_TRUE(config.c_opts.is_recollect);
    EXPECT_FALSE(config.c_opts.env_propagation);
    ASSERT_EQ(config.post_opts.postproc_extensions.size(), 1);
    EXPECT_THAT(config.post_opts.postproc_extensions[0].extensions, ElementsAre("summary"));
}

TEST_F(MainConfiguration, TheCommandLineComesFirst) {
    config.common_opts.option_flags.set(CommonOptions::FWD_CHOSEN);
    config.common_opts.log_level = "notice";
    config.common_opts.node_group_path = "mine.xml";
    ASSERT_EQ(parse(all_sections), 0) << errors;
    EXPECT_THAT(fwds(), IsEmpty());
    EXPECT_EQ(log::LOG_LEVEL, log::NOTICE);
    EXPECT_EQ(config.common_opts.node_group_path, "mine.xml");
}

TEST_F(MainConfiguration, AnEmptyFileMeansTheDefaults) {
    ASSERT_EQ(parse(""), 0) << errors;
    EXPECT_EQ(config.collect_config.extension, "/opt/gorv/collect/kavro64/pdsh.so");
    EXPECT_TRUE(config.c_opts.env_propagation);
    EXPECT_FALSE(config.common_opts.option_flags[CommonOptions::FWD_CHOSEN]);
}

TEST_F(MainConfiguration, ABadFileIsRefusedWithAReason) {
    const std::pair<std::string, std::string> cases[] = {
        {"<colector/>", "Could not validate the xml file:" + root + "/gorv.xml"},
        {"\n<colector/>", "/gorv.xml:2: Element 'colector': This element is not expected."},
        {"<analyzer/><plugins/><analyzer/>", "Could not validate the xml file:" + root},
        {"<analyzer><log_level>loud</log_level></analyzer>",
         "Invalid value specified for log-level': loud"},
        {"<datastore_extensions><datastore><type>tape</type></datastore></datastore_extensions>",
         "Unknown datastore type 'tape'"},
        {"<postprocessor><postproc_extensions path='$('/></postprocessor>",
         "word expansion failed"},
    };
    for (const auto& [content, reason] : cases) {
        config.common_opts.log_level.clear();
        EXPECT_EQ(parse(content), 1) << content;
        EXPECT_THAT(errors, HasSubstr(reason));
        EXPECT_FALSE(config.common_opts.config_parsed);
    }
}

TEST_F(MainConfiguration, ParametersAndSuppressions) {
    config.layer_config.config_params = {{"", "", "", "data-age-threshold", {"3"}}};
    ASSERT_EQ(parse(R"(<analyzer>
        <config>
          <key>text</key>
          <list><entry>a</entry><entry/><entry>c</entry></list>
          <module><x>1</x><y><entry>2</entry></y><z/></module>
          <nothing/>
          <data-age-threshold> 4days </data-age-threshold>
        </config>
        <suppressions>
          <suppress><id>i</id><node_id>n</node_id><severity>25</severity></suppress>
          <suppress><severity>informational</severity><confidence>50</confidence></suppress>
          <suppress><id>j</id></suppress>
        </suppressions></analyzer>)"),
              0);
    std::vector<std::string> parameters;
    for (const ConfigParam& parameter : config.layer_config.config_params) {
        std::string& text = parameters.emplace_back(parameter.module + "/" + parameter.key + ":");
        for (const std::string& value : parameter.values)
            text += value + ";";
    }
    EXPECT_THAT(parameters,
                ElementsAre("/data-age-threshold:259200;", "/key:text;", "/list:a;;c;",
                            "module/x:1;", "module/y:2;", "/data-age-threshold:345600;"));
    EXPECT_EQ(config.a_opts.data_age_threshold, 4 * 86400);

    const auto& suppressions = config.a_opts.suppressions;
    ASSERT_EQ(suppressions.size(), 3);
    EXPECT_EQ(suppressions[0].id + suppressions[0].node, "in");
    EXPECT_EQ(suppressions[0].severity, 25);
    EXPECT_EQ(suppressions[1].severity, 0);
    EXPECT_EQ(suppressions[1].confidence, 50);
    EXPECT_EQ(suppressions[2].severity, -1);
    EXPECT_EQ(suppressions[2].confidence, 0);
}

TEST_F(MainConfiguration, NamesWhatItLacks) {
    const std::string suppressions = "<suppressions><suppress><id>a</id></suppress></suppressions>";
    EXPECT_EQ(parse("<analyzer><config/>" + suppressions + "</analyzer>"), 0);
    EXPECT_THAT(errors, Not(HasSubstr("suppressions")));
    EXPECT_EQ(parse("<analyzer>" + suppressions + "</analyzer>"), 0);
    EXPECT_THAT(errors, HasSubstr("gorv.xml:1: The suppressions don't count without a <config>"));
    config.common_opts.configxsd = "/none.xsd";
    EXPECT_EQ(parse(""), 1);
    EXPECT_THAT(errors, HasSubstr("No schema can be read from /none.xsd\n"));
}

// One that was understood as "any" would hide critical findings.
TEST_F(MainConfiguration, AMisspeltSuppressionHidesNothing) {
    for (const char* wrong :
         {"<severity>high</severity>", "<severity>101</severity>", "<severity>2 5</severity>",
          "<confidence>half</confidence>", "<node_id>n[001-020]</node_id>"}) {
        EXPECT_EQ(parse("<analyzer><config/><suppressions><suppress>" + std::string(wrong) +
                        "</suppress>\n<suppress><node_id>n1.site</node_id></suppress>"
                        "</suppressions></analyzer>"),
                  0);
        EXPECT_THAT(errors, testing::AllOf(testing::StartsWith(root + "/gorv.xml:1: "),
                                           HasSubstr("So this <suppress> hides nothing.\n")));
        ASSERT_EQ(config.a_opts.suppressions.size(), 1);
        EXPECT_EQ(config.a_opts.suppressions[0].node, "n1.site");
        config.a_opts.suppressions.clear();
    }
}

TEST_F(MainConfiguration, TheAgeOfDataIsANumberOfDays) {
    const auto age = [](const std::string& text) {
        return "<analyzer><config><data-age-threshold>" + text +
               "</data-age-threshold></config></analyzer>";
    };
    ASSERT_EQ(parse(age("99999")), 0);
    EXPECT_EQ(config.a_opts.data_age_threshold, 4294967295); // as many seconds as there can be
    config.common_opts.api_ctrl_enabled = true;
    config.layer_config.config_params = {{"", "", "", "data-age-threshold", {"3"}}};
    ASSERT_EQ(parse(age("4")), 0);
    EXPECT_EQ(config.a_opts.data_age_threshold, 3 * 86400); // an embedding program beats the file
    config.layer_config.config_params = {{"", "", "", "data-age-threshold", {"40000"}}};
    ASSERT_EQ(parse(""), 0);
    EXPECT_EQ(config.a_opts.data_age_threshold, 40000u * 86400); // also without that section
    for (const char* text : {"old", "-5"}) {
        write("gorv.xml", "<configuration>" + age(text) + "</configuration>");
        EXPECT_THROW(ConfigParser::parse_configuration_xml(config), std::invalid_argument);
    }
}

TEST_F(MainConfiguration, DatabasesOpenForWhatTheRunDoes) {
    const std::string other = "<datastore_extensions><datastore><source_parameters>source=x.db"
                              "</source_parameters></datastore></datastore_extensions>";
    config.operation_list = 1 << Config::COLLECT;
    ASSERT_EQ(parse(""), 0);
    EXPECT_THAT(datastores(), ElementsAre(testing::StartsWith("read_only=false|source=\"$HOME/")));
    ASSERT_EQ(parse(other), 0);
    EXPECT_THAT(datastores(), ElementsAre("read_only=false|source=\"x.db\""));

    config.common_opts.datastore_cfg_list.clear();
    config.common_opts.db_files = {"a.db"};
    config.operation_list = 1 << Config::ANALYZE;
    ASSERT_EQ(parse(other), 0);
    EXPECT_THAT(datastores(), ElementsAre("source=a.db|read_only=true"));
    // The next run of the same process finds that record.
    config.common_opts.db_files = {"a.db", "b.db"};
    config.operation_list = 1 << Config::COLLECT;
    ASSERT_EQ(parse(other), 0);
    EXPECT_THAT(datastores(),
                ElementsAre("source=a.db|read_only=false", "source=b.db|read_only=false"));
}

TEST_F(MainConfiguration, ResultsAreOnlyWrittenToSqlite) {
    const std::string odbc = "<datastore_extensions><datastore><type>odbc</type></datastore>"
                             "</datastore_extensions>";
    EXPECT_EQ(parse(odbc), 0);
    config.operation_list.set(Config::COLLECT);
    EXPECT_EQ(parse(odbc), 1);
    EXPECT_EQ(errors, "Cannot find any data source of type SQlite 'DATA'.\n\n");
}

TEST_F(MainConfiguration, AnAnalysisAloneHasNoDefaultDefinition) {
    // Bits: collect, analyze, report.
    for (const auto& [operations, expected] :
         {std::pair(1, 0), {7, 0}, {3, 0}, {6, 1}, {2, 1}, {4, 0}}) {
        config.common_opts.fwd_attributes->fwd_file_list.clear();
        config.operation_list = operations;
        EXPECT_EQ(run([&] { return ConfigParser::load_default_fwds(config); }), expected)
            << operations;
        if (expected == 0)
            EXPECT_THAT(fwds(), ElementsAre("/opt/gorv/etc/fwd/health_base.xml"));
        else
            EXPECT_THAT(errors, HasSubstr("Please use the -F command line option"));
    }
    config.operation_list = 6;
    config.common_opts.option_flags.set(CommonOptions::FWD_CHOSEN);
    EXPECT_EQ(run([&] { return ConfigParser::load_default_fwds(config); }), 0);
}
