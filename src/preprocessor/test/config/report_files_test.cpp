#include "installation.h"
#include "preprocessor/config_parser.h"

using namespace gorv;
using preproc::ConfigParser;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Pair;

namespace {

class ReportFiles : public Installation {
protected:
    int read_tables() {
        return run([&] {
            return ConfigParser::parse_postproc_table_config(config,
                                                             root + "/etc/postprocessor/table.xsd");
        });
    }

    int read_reports() {
        return run([&] {
            return ConfigParser::parse_postproc_reports_config(
                config, root + "/etc/postprocessor/postproc.xsd");
        });
    }

    PostprocessorOptions& options = config.post_opts;
};

} // namespace

TEST_F(ReportFiles, TablesHaveColumns) {
    log::LOG_LEVEL = log::WARNING;
    options.postproc_configs = {write("reports.xml", "<reports/>"), write("tables.xml", R"(<tables>
            <table id="a"><column name="Disk" msg-id="m1"/><column name="Rate"/></table>
            <table><column name="x" msg-id="y"/></table>
            <table id="b"/>
          </tables>)")};
    EXPECT_EQ(read_tables(), 0);
    EXPECT_EQ(errors, root +
                          "/tables.xml:2: Postprocessor table config parse fail for col nameRate "
                          "col message-id\n" +
                          root + "/tables.xml:3: A table without an id has no effect.\n");
    EXPECT_THAT(options.tables,
                ElementsAre(Pair("a", ElementsAre(Pair("Disk", "m1"))), Pair("b", IsEmpty())));
}

TEST_F(ReportFiles, ABrokenTableIsNoReport) {
    for (const char* content : {"<tables><tabel/></tables>", "<tables>"}) {
        options.postproc_configs = {write("broken.xml", content)};
        EXPECT_THROW(ConfigParser::parse_postproc_table_config(
                         config, root + "/etc/postprocessor/table.xsd"),
                     log::AlreadyLogged)
            << content;
        options.postproc_configs.push_back(write("good.xml", "<tables/>"));
        EXPECT_EQ(read_tables(), 0);
        EXPECT_THAT(errors, HasSubstr("Failed to open and validate xml " + root + "/broken.xml\n"));
    }
}

TEST_F(ReportFiles, WithoutAFileTheInstalledTablesAreRead) {
    EXPECT_EQ(read_tables(), 0) << errors;
    EXPECT_THAT(options.postproc_configs, ElementsAre(root + "/etc/postprocessor/table.xml"));
}

TEST_F(ReportFiles, AClassHasAReportForEachOfItsConditions) {
    options.postproc_configs = {write("first.xml", "<reports><GONE/></reports>"),
                                write("second.xml", R"(<reports>
            <PLAIN><a/><b/><message_id>M1</message_id></PLAIN>
            <CASES>
              <constraints p="1" none="" b="2"><message_id>C1</message_id><y/></constraints>
              <constraints q="2"><z/></constraints>
              <constraints q="3"/>
              <x/><message_id>M</message_id>
            </CASES>
          </reports>)")};
    EXPECT_EQ(read_tables(), 1);
    ASSERT_EQ(read_reports(), 0) << errors;

    std::vector<std::string> reports;
    for (const auto& [name, record_class] : options.reports)
        for (const auto& [values, conditions] : record_class.reports) {
            std::string& report = reports.emplace_back(name + " " + values.second + ":");
            for (const std::string& slot : values.first)
                report += " " + slot;
            for (const auto& [attribute, value] : conditions)
                report += " " + attribute + "=" + std::get<0>(value);
        }
    EXPECT_THAT(reports, ElementsAre("CASES C1: y x b=2 p=1", "CASES M: z x q=2", "PLAIN M1: a b"));

    options.postproc_configs = {write("broken.xml", "<reports><A><message_id/></A></reports>")};
    EXPECT_EQ(read_reports(), 1);
    EXPECT_EQ(errors, "XML validation failed: <message_id> tag cannot be empty\n");
    EXPECT_EQ(options.reports.size(), 2);
    options.postproc_configs = {root + "/missing.xml"};
    EXPECT_EQ(read_reports(), 1);
    EXPECT_EQ(errors, "Failed to open and validate xml " + root + "/missing.xml" + "\n");
}

TEST_F(ReportFiles, ExpectedValuesMayDependOnAnotherSlot) {
    const std::string path = root + "/kb.xml";
    config.a_opts.kb_configs = {path};
    const auto read_values = [&](const std::string& content) {
        write("kb.xml", "<kb_config>" + content + "</kb_config>");
        return run([&] {
            return ConfigParser::parse_kb_config(config, root + "/etc/postprocessor/postproc.xsd");
        });
    };
    ASSERT_EQ(read_values("<CPU><freq model='X'>2.5</freq><freq model='Y' site=''>3.0</freq>"
                          "<cores> 8\n</cores><none q=''>1</none></CPU>"),
              0)
        << errors;
    const Solution& cpu = options.expected_data["CPU"];
    EXPECT_EQ(cpu.name, "CPU");
    EXPECT_THAT(
        cpu.slots,
        ElementsAre(
            Pair("expected-cores", ElementsAre(Pair("default", ElementsAre(Pair("default", "8"))))),
            Pair("expected-freq",
                 ElementsAre(Pair("model", ElementsAre(Pair("X", "2.5"), Pair("Y", "3.0")))))));

    // A rule passes over what it can't compare.
    log::LOG_LEVEL = log::WARNING;
    options.CLIPS_type_map = {{"freq", templates::DataPt_TYPES::TYPE_DOUBLE},
                              {"cores", templates::DataPt_TYPES::TYPE_MULTI},
                              {"label", templates::DataPt_TYPES::TYPE_STRING}};
    options.CLIPS_data_type_map = {{"cores", templates::DataPt_TYPES::TYPE_LONG}};
    const std::pair<const char*, const char*> cases[] = {
        {"<freq>2.5</freq><cores> 8 </cores><label>7</label><other>x</other>", ""},
        {"<freq>fast</freq>", "The expected freq is no number: fast\n"},
        {"<cores>10 000</cores>", "The expected cores is no whole number: 10 000\n"},
        {"<other>7</other>", "The expected other is no number for the rules, as CLIPS_type_map.xml "
                             "has no type for it.\n"},
        {"</DISK><DISK>", "The class DISK stands here again. Only the last one counts.\n"},
    };
    for (const auto& [slots, warning] : cases) {
        EXPECT_EQ(read_values("<DISK>" + std::string(slots) + "</DISK>"), 0);
        EXPECT_EQ(errors, *warning ? path + ":1: " + warning : "");
    }
    log::LOG_LEVEL = log::ERROR;

    EXPECT_EQ(read_values("<A/><CPU><freq/></CPU>"), 1);
    EXPECT_EQ(errors, "XML validation failed: <freq> tag cannot be empty in:" + path + "\n");
    EXPECT_EQ(cpu.slots.size(), 2);
    EXPECT_EQ(read_values("<"), 1);
    EXPECT_THAT(errors, testing::EndsWith("Failed to open and validate xml " + path + "\n"));
}

TEST_F(ReportFiles, SlotsHaveTypes) {
    const std::string path = root + "/types.xml";
    const auto read_types = [&](const std::string& content) {
        write("types.xml", "<configuration>" + content + "</configuration>");
        return run(
            [&] { return ConfigParser::parse_type_map(config, path, root + "/etc/type_map.xsd"); });
    };
    ASSERT_EQ(read_types("<any type='LONG'>n</any><any type='MULTI' data_type='STRING'>l</any>"),
              0);
    EXPECT_THAT(options.CLIPS_type_map,
                ElementsAre(Pair("l", templates::TYPE_MULTI), Pair("n", templates::TYPE_LONG)));
    EXPECT_THAT(options.CLIPS_data_type_map, ElementsAre(Pair("l", templates::TYPE_STRING)));

    log::LOG_LEVEL = log::DEBUG;
    const std::pair<std::string, std::string> cases[] = {
        {"<any type='MULTI'>x</any>", "Please define the data_type attribute for: x\n"},
        {"<any type='MULTI' data_type='MULTI'>x</any>", "MULTI is not allowed as a data_type."},
        {"<any type='multi'>x</any>", "'multi' is no type for x."},
        {"<other/>", "Could not validate the xml file:" + path + "\n"},
    };
    for (const auto& [content, reason] : cases) {
        EXPECT_EQ(read_types(content), 1) << content;
        EXPECT_THAT(errors, testing::HasSubstr(reason));
    }
    EXPECT_EQ(options.CLIPS_type_map.size(), 2);
}

TEST_F(ReportFiles, MessagesHaveCategories) {
    const auto read_categories = [&] {
        return run([&] {
            return ConfigParser::parse_tag_message_schema(config, root + "/etc/schema_map.xsd");
        });
    };
    options.message_schema_configs = {write("a.xml", R"(<configuration>
        <category name="  Hardware "><message_id>A</message_id><message_id>B</message_id></category>
        <category name=" "><message_id>B</message_id></category>
        <category name="empty"/>
      </configuration>)")};
    ASSERT_EQ(read_categories(), 0) << errors;
    EXPECT_THAT(options.message_categories, ElementsAre("EMPTY", "FUNCTIONALITY", "HARDWARE"));
    EXPECT_THAT(config.a_opts.message_category_map,
                testing::UnorderedElementsAre(Pair("A", "HARDWARE"), Pair("B", "FUNCTIONALITY")));

    options.message_schema_configs = {write("b.xml", "<configuration><x/></configuration>")};
    EXPECT_EQ(read_categories(), 1);
    EXPECT_EQ(errors,
              root +
                  "/b.xml:1: Element 'x': This element is not expected. Expected is ( category ).\n"
                  "Could not validate the xml file:" +
                  root + "/b.xml\n");
}
