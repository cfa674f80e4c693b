#include "KESTA_2/i18n/message_catalogs.h"

#include <algorithm>
#include <filesystem>

#include <gmock/gmock.h>

#include "KESTA_2/system/files.h"
#include "scratch_directory.h"

using namespace KESTA_2_18;
using namespace KESTA_2_18::i18n;
using strings::ustring8;
using testing::ElementsAre;

namespace {

ustring8 xmc(const ustring8& content) {
    return "<?xml version=\"1.0\"?>\n<xmc version=\"1.0\">" + content + "</xmc>\n";
}

// A file whose one message "m" reads `text`.
ustring8 one_message(const ustring8& language, const ustring8& text, const ustring8& name = "") {
    return xmc("<catalog name=\"" + name + "\" lang=\"" + language + "\"><msg name=\"m\">" + text +
               "</msg></catalog>");
}

class message_catalogs_test : public scratch_directory {
protected:
    ustring8 text(const ustring8& catalog = "", const ustring8& name = "m") const {
        return m_catalogs.message(catalog, name).as_string({});
    }
    // The text of the one message of a document.
    static ustring8 read(const ustring8& message) {
        system::store_file("read.xmc", one_message("en", message));
        message_catalogs catalogs;
        const auto result = catalogs.load("read.xmc", "en");
        const generic::varg_list arguments(generic::argument("a", 1536));
        return result.code ? result.text : catalogs.message("", "m").as_utf8(arguments);
    }

    message_catalogs m_catalogs;
};

TEST_F(message_catalogs_test, white_space_folds_as_in_a_paragraph) {
    const std::pair<const char*, const char*> cases[] = {
        {"\n   Two  words\n   more   ", "Two words more "},
        {"one\nbreak", "one\nbreak"},
        {"a<br/>  b<br></br>c", "a\n b\nc"},
        {"size: <arg name=\"a\"/>\n   bytes", "size: 1536 bytes"},
        {"<arg name=\"a\"/><!-- nothing -->.", "1536."},
        {"a &lt; b &amp; c", "a < b & c"},
        {"", ""},
    };
    for (const auto& [message, expected] : cases)
        EXPECT_EQ(read(message), expected) << message;
}

TEST_F(message_catalogs_test, arguments_have_types_and_options) {
    const std::pair<const char*, const char*> cases[] = {
        {"<arg name='a' type='MEM' precision='2'/> <arg name='a' type='mem_unit'/>", "1.54 KB"},
        {"<arg type='mem' precision='2' name='a'/>", "1"}, // options before the name are lost
        {"<argument name='a' type='bytes'>ignored</argument>", "1536"},
        {"<arg name='a' type='double' precision='1'/>", "1536.0"},
        {"<arg name='b'/>", "?invalid?"},
    };
    for (const auto& [message, expected] : cases)
        EXPECT_EQ(read(message), expected) << message;
}

TEST_F(message_catalogs_test, the_closest_language_wins_in_every_order) {
    std::vector<ustring8> languages{".", "en", "pt", "pt_BR"};
    for (const ustring8& language : languages)
        system::store_file(language + ".xmc", one_message(language, language));
    do {
        message_catalogs from_files;
        ustring8 together;
        for (const ustring8& language : languages) {
            EXPECT_EQ(from_files.load(language + ".xmc", "pt-BR").code, 0);
            together += "<include file=\"" + language + ".xmc\"/>";
        }
        EXPECT_EQ(from_files.message("", "m").as_string({}), "pt_BR");
        EXPECT_TRUE(from_files.has_catalog("", "pt-BR"));
        EXPECT_FALSE(from_files.has_catalog("", "pt"));

        system::store_file("all.xmc", xmc(together));
        message_catalogs from_one;
        EXPECT_EQ(from_one.load("all.xmc", "pt.BR").code, 0);
        EXPECT_EQ(from_one.message("", "m").as_string({}), "pt_BR");
    } while (std::next_permutation(languages.begin(), languages.end()));

    EXPECT_EQ(m_catalogs.load("pt.xmc", "en").code, message_catalogs::no_catalog_loaded);
}

TEST_F(message_catalogs_test, of_equal_texts_the_first_in_a_file_and_the_last_file_win) {
    const ustring8 catalog = "<catalog lang='en'><msg name='m'>";
    system::store_file("a.xmc",
                       xmc(catalog + "a1</msg></catalog>" + catalog + "a2</msg></catalog>"));
    system::store_file("b.xmc", one_message("en", "b"));
    EXPECT_EQ(m_catalogs.load("a.xmc", "en").code, 0);
    EXPECT_EQ(text(), "a1");
    EXPECT_EQ(m_catalogs.load("b.xmc", "en").code, 0);
    EXPECT_EQ(text(), "b");
}

TEST_F(message_catalogs_test, directories_are_read_with_all_below_them) {
    std::filesystem::create_directories("dir/sub");
    system::store_file("dir/1.XMC", one_message("en", "1", "one"));
    system::store_file("dir/2.Xml", one_message("en", "2", "two"));
    system::store_file("dir/sub/3.xmc", one_message("en", "3", "three"));
    system::store_file("dir/4.txt", "no catalogue");
    std::filesystem::create_directory_symlink("..", "dir/sub/up");
    EXPECT_EQ(m_catalogs.load("dir", "en").code, 0);
    EXPECT_EQ(m_catalogs.size(), 3u);
    EXPECT_EQ(text("three"), "3");

    message_catalogs two;
    EXPECT_EQ(two.load("dir", "en", "two").code, 0);
    ASSERT_EQ(two.size(), 1u);
    EXPECT_EQ(two.begin()->first, "two");
}

TEST_F(message_catalogs_test, a_list_of_paths_stops_at_the_first_failure) {
    system::store_file("a.xmc", one_message("en", "a", "a"));
    system::store_file("b.xmc", one_message("en", "b", "b"));
    const std::vector<std::wstring> paths{L"a.xmc", L"missing", L"b.xmc"};
    const auto result = m_catalogs.load(paths, "en");
    EXPECT_EQ(result.code, message_catalogs::entity_not_found);
    EXPECT_EQ(result.text, "message_catalogs::result_type - Entity (file or directory) \"missing\" "
                           "was not found on disk");
    EXPECT_TRUE(m_catalogs.has_catalog("a"));
    EXPECT_FALSE(m_catalogs.has_catalog("b"));
    EXPECT_EQ(m_catalogs.load(std::vector<ustring8>(), "en").code, 0);
}

TEST_F(message_catalogs_test, codes_for_what_cant_be_loaded) {
    std::filesystem::create_directory("empty");
    system::store_file("a.xmc", one_message("en", "a"));
    EXPECT_EQ(m_catalogs.load("empty", "en").code, message_catalogs::no_catalog_loaded);
    EXPECT_EQ(m_catalogs.load("a.xmc", "").code, message_catalogs::no_language);
    EXPECT_EQ(m_catalogs.load_directory("missing", "en").code,
              message_catalogs::directory_not_found);
    EXPECT_EQ(m_catalogs.load_directory("missing", "en", "x").code,
              message_catalogs::directory_not_found);
    EXPECT_EQ(m_catalogs.load_file("missing", "en").code, message_catalogs::file_not_found);
    EXPECT_TRUE(m_catalogs == types::nil);
    EXPECT_EQ(m_catalogs.load("a.xmc", "", "").code, 0);
    EXPECT_EQ(m_catalogs.load("empty", "en").code, 0);
}

TEST_F(message_catalogs_test, faults_in_a_file_are_told_with_their_place) {
    using enum message_catalogs::error_type;
    const ustring8 invalid = "message_catalogs::result_type - XMC file is not valid\n "
                             "xmc_file_loader::load_error - ";
    const ustring8 in_c = "\n in catalog element: \"c\"\n in file: \"f\"";
    const auto in_catalog = [](const ustring8& content) {
        return xmc("<catalog name='c' lang='en'>" + content + "</catalog>");
    };
    const std::tuple<ustring8, int, ustring8> cases[] = {
        {in_catalog("<msg name='m' lang='en'/>"), xmc_not_valid,
         invalid + "Invalid attibute \"lang\"" + in_c},
        {in_catalog("<msg name='m'><b>x</b></msg>"), xmc_not_valid,
         invalid + "Invalid element \"b\"" + in_c},
        {in_catalog("<msg name='m'><arg name='a'><!-- c --></arg></msg>"), xmc_not_valid,
         invalid + "Invalid attibute \" c \"\n in message element: \"m\"" + in_c},
        {in_catalog("<msg>a<br>b</br></msg>"), xmc_not_valid,
         invalid + "Expected BR end tag not found" + in_c},
        {in_catalog("<note/>"), xmc_not_valid,
         invalid + "Expected catalog end tag not found for catalog \"c\"\n in file: \"f\""},
        {xmc("<note/>"), xmc_not_valid, invalid + "Invalid element \"note\"\n in file: \"f\""},
        {xmc("<include file='x'> </include>"), file_not_found,
         "message_catalogs::result_type - File was not found on disk\n "
         "xmc_file_loader::load_error - File \"./x\" was not found on disk\n in file: \"f\""},
        {xmc("<include> </include>"), xmc_not_valid,
         invalid + "Expected \"include\" end tag not found\n in file: \"f\""},
        {xmc(" <!-- empty --> "), no_catalog_loaded,
         "message_catalogs::result_type - No catalog was loaded\n "
         "xmc_file_loader::load_error - No catalog was loaded in file: \"f\""},
        {"<?xml version='1.0'?><xmcx/>", xmc_not_valid,
         invalid + "Not XMC file, root element is not XMC but \"xmcx\"\n in file: \"f\""},
        {"<?xml version='1.0'?><xmc/>", xmc_not_valid,
         invalid + "Invalid attibute \"\"\n in file: \"f\""},
        {"<?xml version='1.0'?><xmc version='2.0'/>", xmc_not_valid,
         invalid + "XMC version \"2.0\" is not supported\n in file: \"f\""},
        {"<?xml version='1.0'?><xmc version='1.0' x='y'/>", xmc_not_valid,
         invalid + "Invalid element \"y\"\n in file: \"f\""},
        {xmc("\n<a></b>"), xml_not_well_formed,
         "message_catalogs::result_type - XML parse error, XML file not well formed\n "
         "xmc_file_loader::load_error - Mismatched end element \"b\" was found\n at line: \"2\""
         "\n in file: \"f\""},
    };
    for (const auto& [content, code, expected] : cases) {
        system::store_file("f", content);
        const auto result = m_catalogs.load("f", "en");
        EXPECT_EQ(result.code, code) << content;
        EXPECT_EQ(result.text, expected);
    }
    EXPECT_TRUE(m_catalogs == types::nil);
}

TEST_F(message_catalogs_test, catalogues_in_other_languages_may_hold_anything) {
    system::store_file("f", xmc("<catalog lang='fr'><b/><msg lang='x'/></catalog>"
                                "<catalog><c/></catalog>"
                                "<catalog lang='en'><msg name='m'>x</msg></catalog>"));
    EXPECT_EQ(m_catalogs.load("f", "en").code, 0);
    EXPECT_EQ(text(), "x");
}

TEST_F(message_catalogs_test, includes_never_go_round_in_a_circle) {
    std::filesystem::create_directory("sub");
    system::store_file("leaf.xmc", one_message("en", "leaf"));
    system::store_file("sub/twice.xmc",
                       xmc("<include file='../leaf.xmc'/><include file='../leaf.xmc'/>"));
    system::store_file("a.xmc", xmc("<include file='sub/twice.xmc'/>"));
    EXPECT_EQ(m_catalogs.load("a.xmc", "en").code, 0);
    EXPECT_EQ(text(), "leaf");

    system::store_file("leaf.xmc", xmc("<include file='a.xmc'/>"));
    const auto result = m_catalogs.load("a.xmc", "en");
    EXPECT_EQ(result.code, message_catalogs::xmc_not_valid);
    EXPECT_THAT(result.text, testing::HasSubstr("Invalid element \"./sub/../a.xmc\"\n in file: "
                                                "\"./sub/../leaf.xmc\"\n in file: "
                                                "\"./sub/twice.xmc\"\n in file: \"a.xmc\""));
}

TEST_F(message_catalogs_test, many_includes_neither_take_the_stack_nor_for_ever) {
    const std::pair<int, int> cases[] = {{90, 0}, {200, message_catalogs::xmc_not_valid}};
    for (const auto& [files, code] : cases) { // each includes the next one twice
        for (int i = 0; i < files; ++i) {
            const ustring8 next = "<include file='" + std::to_string(i + 1) + "'/>";
            system::store_file(std::to_string(i), xmc(next + next));
        }
        system::store_file(std::to_string(files), one_message("en", "last"));
        EXPECT_EQ(m_catalogs.load("0", "en").code, code);
        EXPECT_EQ(text(), "last");
    }
}

TEST_F(message_catalogs_test, copies_share_their_catalogues) {
    system::store_file("a.xmc", one_message("en", "a", "shared"));
    system::store_file("b.xmc", one_message("en", "b", "shared"));
    system::store_file("c.xmc", one_message("en", "c", "new"));
    m_catalogs.load("a.xmc", "en");
    catalog_t kept;
    {
        message_catalogs copy(m_catalogs);
        copy.load(std::vector<ustring8>{"b.xmc", "c.xmc"}, "en");
        EXPECT_EQ(text("shared"), "b");
        EXPECT_FALSE(m_catalogs.has_catalog("new"));
        kept = copy.catalog("new");
    }
    EXPECT_EQ(kept.message("m").as_string({}), "c");
    m_catalogs = types::nil;
    EXPECT_TRUE(m_catalogs == types::nil);
}

TEST_F(message_catalogs_test, what_is_unknown_is_empty) {
    EXPECT_TRUE(m_catalogs.message("unknown", "x") == types::nil);
    EXPECT_TRUE(m_catalogs.catalog("unknown") == types::nil);
    EXPECT_EQ(m_catalogs.count("unknown"), 0u);
    EXPECT_TRUE(m_catalogs.begin("unknown") == m_catalogs.end("unknown"));
    EXPECT_FALSE(m_catalogs.has_catalog("unknown", ""));
}

TEST(catalog, lists_each_language_once) {
    catalog_t catalog;
    message_t message("m", {{"text"}});
    for (const char* language : {"pt_BR", "en", "en", "pt-PT"}) {
        message._orginal_locale(language);
        catalog.message(std::to_string(catalog.size()), message);
        catalog.languages_begin(); // must not go stale
    }
    EXPECT_THAT(std::vector<ustring8>(catalog.languages_begin(), catalog.languages_end()),
                ElementsAre("en", "pt-PT", "pt_BR"));
    EXPECT_TRUE(catalog.is_language_loaded("pt-BR"));
    EXPECT_FALSE(catalog.is_language_loaded("pt-PT"));
}

} // namespace
