#include "pimmet/tags.h"
#include "pimmet/xml.h"

#include "temporary_directory.h"

#include <gmock/gmock.h>

#include <fstream>

using namespace gorv;
using testing::ElementsAre;

namespace {

const std::string schema = R"(<xs:schema xmlns:xs="http://www.w3.org/2001/XMLSchema">
  <xs:element name="configuration"><xs:complexType mixed="true">
    <xs:sequence><xs:any processContents="skip" minOccurs="0" maxOccurs="unbounded"/></xs:sequence>
  </xs:complexType></xs:element>
</xs:schema>)";

struct Xml : testing::Test {
    std::string write(const std::string& name, const std::string& text) {
        std::ofstream(directory / name) << text;
        return directory / name;
    }

    // A good file with this content.
    xml::File file(const std::string& content) {
        return {write("file.xml", "<configuration>" + content + "</configuration>"),
                write("schema.xsd", schema)};
    }

    TemporaryDirectory directory;
};

} // namespace

TEST_F(Xml, OnlyValidFilesOpen) {
    const std::string xsd = write("schema.xsd", schema), good = write("a.xml", "<configuration/>");
    const std::tuple<std::string, std::string, bool> cases[] = {
        {good, xsd, true},
        {good, "", false},
        {good, directory / "missing.xsd", false},
        {good, write("broken.xsd", "<xs:schema>"), false},
        {good, write("no_schema.xsd", "<a/>"), false},
        {directory / "missing.xml", xsd, false},
        {write("broken.xml", "<configuration>"), xsd, false},
        {write("other.xml", "<other/>"), xsd, false},
    };
    testing::internal::CaptureStderr();
    for (const auto& [name, schema_name, expected] : cases) {
        xmlDoc* doc = nullptr;
        EXPECT_EQ(xml::open_and_validate(name, schema_name, doc), expected) << name << schema_name;
        xmlFreeDoc(doc);
        EXPECT_EQ(xml::File(name, schema_name).root() != nullptr, expected);
    }
    const std::string errors = testing::internal::GetCapturedStderr();
    EXPECT_THAT(errors, testing::HasSubstr("/broken.xml:1: Premature end of data"));
    EXPECT_THAT(errors, testing::Not(testing::HasSubstr(good)));
}

TEST_F(Xml, OtherFilesAreNotReadIn) {
    const std::string secret = write("secret", "secret");
    const xml::File file(
        write("a.xml", "<!DOCTYPE a [<!ENTITY s SYSTEM \"" + secret + "\">]><a><b>&s;</b></a>"));
    ASSERT_TRUE(file);
    EXPECT_EQ(xml::get_str(file.root(), "b", "none"), "");
}

TEST(XmlText, IsReadLikeAFile) {
    EXPECT_EQ(xml::get_content(xml::File::from_text("<a>1 &lt; 2</a>\n").root()), "1 < 2");
    for (const char* text : {"", "lister: not found\n", "<a>", "<a/><b/>"})
        EXPECT_FALSE(xml::File::from_text(text)) << text;
}

TEST_F(Xml, TextsAndAttributes) {
    const auto good = file("<a x='1'>first</a><!-- a --><a> </a><a/><b>own<c>inner</c> too</b>"
                           "<d><e>1 &lt; 2</e></d>");
    const xmlNode* root = good.root();
    ASSERT_TRUE(root);
    EXPECT_THAT(xml::get_str_list(root, "a"), ElementsAre("first", " ", ""));
    EXPECT_EQ(xml::get_str(root, "a", "none"), "first");
    EXPECT_EQ(xml::get_str(root, "missing", "none"), "none");
    EXPECT_EQ(xml::get_num_element_children(root), 5);
    EXPECT_EQ(xml::get_str(xml::get_child_node(root, "d"), "e", ""), "1 < 2");

    std::string text = "unchanged";
    EXPECT_FALSE(xml::get_txt(xml::get_child_node(root, "d"), text));
    EXPECT_FALSE(xml::get_attr(xml::get_child_node(root, "b"), "x", text));
    EXPECT_EQ(text, "unchanged");
    EXPECT_TRUE(xml::get_txt(xml::get_child_node(root, "b"), text));
    EXPECT_EQ(text, "own too");
    EXPECT_TRUE(xml::get_attr(xml::get_child_node(root, "a"), "x", text));
    EXPECT_EQ(text, "1");
}

TEST_F(Xml, ANullNodeHoldsNothing) {
    std::string text;
    EXPECT_EQ(xml::get_child_node(nullptr, "a"), nullptr);
    EXPECT_TRUE(xml::get_child_nodes(nullptr, "a").empty());
    EXPECT_TRUE(xml::get_str_list(nullptr, "a").empty());
    EXPECT_EQ(xml::get_str(nullptr, "a", "none"), "none");
    EXPECT_FALSE(xml::get_attr(nullptr, "a", text));
    EXPECT_FALSE(xml::get_txt(nullptr, text));
    EXPECT_EQ(xml::get_num_element_children(nullptr), 0);
}

TEST(TypeMap, NamesTheTypesOfSlots) {
    using namespace templates;
    EXPECT_EQ(xml::get_mapped_type("a", "long"), TYPE_LONG);
    EXPECT_EQ(xml::get_mapped_type("a", "SYMBOL"), TYPE_UNKNOWN);
    EXPECT_EQ(xml::get_mapped_type("a", "MULTI"), TYPE_MULTI);
    EXPECT_THROW(xml::get_mapped_type("a", "multi"), std::exception);
}

TEST_F(Xml, FileListsNameTheirFolderOrUseTheInstallations) {
    Config config;
    config.layer_config.install_path = "/root";
    Fwd fwd;
    const auto good = file("<list><entry>a</entry><entry/><entry> b </entry></list>"
                           "<list path='" +
                           directory.path +
                           "'><entry>c</entry>"
                           "<config_file>table.xml</config_file>"
                           "<config_file>/etc/own.xml</config_file>"
                           "<config_file>table.xml</config_file></list>"
                           "<list path='$(id)'/>");
    const auto lists = xml::get_child_nodes(good.root(), "list");
    ASSERT_EQ(lists.size(), 3u);

    for (xmlNode* list : {lists[0], lists[1]}) {
        EXPECT_TRUE(xml::parse_aExt_tag(list, fwd, config));
        EXPECT_TRUE(xml::parse_pproc_tag(list, fwd.postproc_extensions, config));
        EXPECT_TRUE(xml::parse_msg_tag(list, fwd, config));
        EXPECT_TRUE(xml::parse_msg_schema_tag(list, fwd, config));
        EXPECT_TRUE(xml::parse_msg_schema_tag(list, fwd, config));
    }
    EXPECT_FALSE(xml::parse_aExt_tag(lists[2], fwd, config));
    EXPECT_FALSE(xml::parse_pproc_tag(lists[2], fwd.postproc_extensions, config));

    ASSERT_EQ(fwd.AnalyzerExtension.size(), 3u);
    EXPECT_EQ(fwd.AnalyzerExtension.begin()->analyzer_extension_path,
              "/root/analyzer/kavro64/cpp/");
    ASSERT_EQ(fwd.postproc_extensions.size(), 2u);
    EXPECT_THAT(fwd.postproc_extensions[0].extensions, ElementsAre("a", "b"));
    EXPECT_EQ(fwd.postproc_extensions[0].postproc_path, "/root/postprocessor/kavro64/extensions/");
    EXPECT_EQ(fwd.postproc_extensions[1].postproc_path, directory.path + "/");
    EXPECT_THAT(config.post_opts.postproc_configs,
                ElementsAre("/root/etc/postprocessor/table.xml", "/etc/own.xml"));
    EXPECT_EQ(fwd.message_catalogs.at(0).msg_path, "/root/etc/messages/");
    EXPECT_THAT(fwd.message_catalogs.at(1).catalogs, ElementsAre("c"));
    EXPECT_THAT(config.post_opts.message_schema_configs,
                ElementsAre("/root/etc/a", "/root/etc/b", directory / "c"));
}
