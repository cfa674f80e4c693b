#include "KESTA_2/parser/xml_parser.h"

#include <gtest/gtest.h>

using namespace KESTA_2_18;
using parser::xml_parser;
using strings::ustring8;
using parse_error = xml_parser::parse_error;

namespace {

// Writes every call of the parser's handlers as a short text.
class recorder {
public:
    recorder() {
        m_parser.m_element_start = functor::member_function_t(this, &recorder::element_start);
        m_parser.m_element_end = functor::member_function_t(this, &recorder::element_end);
        m_parser.m_attribute = functor::member_function_t(this, &recorder::attribute);
        m_parser.m_character = functor::member_function_t(this, &recorder::character);
        m_parser.m_space = functor::member_function_t(this, &recorder::space);
        m_parser.m_comment = functor::member_function_t(this, &recorder::comment);
    }

    parse_error parse(const ustring8& text) { return m_parser.parse(text); }

    std::string calls;

private:
    void element_start(const ustring8& name) { calls += "<" + name + ">"; }
    void element_end(const ustring8& name) { calls += "</" + name + ">"; }
    void attribute(const ustring8& name, const ustring8& value) {
        calls += name + "=" + value + ";";
    }
    void character(const ustring8& text) { calls += "[" + text + "]"; }
    void space(const ustring8& text) { calls += "_" + std::to_string(text.size()); }
    void comment(const ustring8& text) { calls += "!" + text + "!"; }

    xml_parser m_parser;
};

const ustring8 header = "<?xml version='1.0'?>";

TEST(xml_parser, tells_what_it_meets) {
    const struct {
        ustring8 text;
        std::string calls;
    } cases[] = {
        {"<r><a/><b x='1' y = \"it's\"/></r>", "<r><a></a><b>x=1;y=it's;</b></r>"},
        {"\n<r >\n <a></a ></r>\n", "<r>_2<a></a></r>_1"},
        {"<r>a  b</r>", "<r>[a]_2[b]</r>"},
        {"<r>a b </r>", "<r>[a b ]</r>"},
        {"<r> x>y/</r>", "<r>_1[x>y/]</r>"},
        {"<r>&lt;&#65;&#x41;&#0101;&nbsp;</r>", "<r>[<AAA ]</r>"},
        {"<r a='&amp;&apos;&gt;&quot;'>&#999;&#;</r>", std::string("<r>a=&'>\";[\xff\0]</r>", 18)},
        {"<r><![CDATA[ <a>&amp;  ]] ]]></r><!-- a--b -->", "<r>[ <a>&amp;  ]] ]</r>! a--b !"},
        {"<r/>tail", "<r></r>[tail]"},
        {"<!--no root-->", "!no root!"},
    };
    for (const auto& [text, calls] : cases) {
        recorder recorder;
        const parse_error error = recorder.parse(header + text);
        EXPECT_EQ(error.m_type, parse_error::no_error) << text;
        EXPECT_EQ(recorder.calls, calls) << text;
    }
}

TEST(xml_parser, stops_at_the_first_error) {
    const struct {
        ustring8 text;
        parse_error::error_type type;
        ustring8 error_text = "";
        unsigned int line = 0;
    } cases[] = {
        {"", parse_error::no_root_element},
        {" \n ", parse_error::no_root_element, "", 1},
        {"\n<r>", parse_error::unexpected_end},
        {"<r></r", parse_error::unexpected_end},
        {"<!--x--", parse_error::unexpected_end},
        {"<r><![CDATA[", parse_error::unexpected_end},
        {"<r></s>", parse_error::mismatched_end_element, "s"},
        {"</s>", parse_error::mismatched_end_element, "s"},
        {"<r></r/>", parse_error::mismatched_end_element},
        {"<r>></r>", parse_error::unexpected_character, ">"},
        {"<r <a/>", parse_error::unexpected_character, "<"},
        {"<r / >", parse_error::unexpected_character, " "},
        {"<r>\n\n<x:y/></r>", parse_error::unexpected_character, ":", 2},
        {"<r>a\nb\n <1/></r>", parse_error::unexpected_character, "1", 1},
        {"<!DOCTYPE r><r/>", parse_error::unexpected_character, "!"},
        {"<?pi x?><r/>", parse_error::unexpected_character, "?"},
        {"<", parse_error::unexpected_character},
        {"<r a='x<y'/>", parse_error::unexpected_character, "<"},
        {"<r>&ab;</r>", parse_error::unexpected_character, "b"},
        {"<r>&#X41;</r>", parse_error::unexpected_character, "X"},
        {"<r>&#x41", parse_error::unexpected_character},
        {"<r>&foo;</r>", parse_error::unknown_entity},
        {"<r>&", parse_error::unknown_entity},
        {"<r a=1/>", parse_error::missing_quote},
        {"<r a='1", parse_error::missing_quote, "a"},
        {"<r a '1'/>", parse_error::missing_equal_sign, "a"},
        {"<r a='1' a='2'/>", parse_error::attribute_redefined, "a"},
        {"<r/><s/>", parse_error::data_after_root},
    };
    for (const auto& c : cases) {
        const parse_error error = xml_parser().parse(header + c.text);
        EXPECT_EQ(error.m_type, c.type) << c.text;
        EXPECT_EQ(error.m_text, c.error_text) << c.text;
        EXPECT_EQ(error.m_line, c.line) << c.text;
    }
}

TEST(xml_parser, needs_a_declaration_perhaps_behind_a_byte_order_mark) {
    const struct {
        ustring8 text;
        parse_error::error_type type;
    } cases[] = {
        {"\xef\xbb\xbf<?xml a?b?><r/>", parse_error::no_error},
        {"ab<?xml?><r/>", parse_error::invalid_xml_header},
        {"<r/>", parse_error::invalid_xml_header},
        {"<?xml a>b?><r/>", parse_error::invalid_xml_header},
        {"<?xml", parse_error::no_root_element},
        {"<?xml a?", parse_error::no_root_element},
    };
    for (const auto& [text, type] : cases)
        EXPECT_EQ(xml_parser().parse(text).m_type, type) << text;
}

struct failing_handler {
    void refuse(const ustring8& text) { throw parse_error(parse_error::unknown_entity, 7, text); }
    void break_off(const ustring8&) { throw std::runtime_error("full"); }
};

TEST(xml_parser, a_handler_can_end_the_parse) {
    failing_handler handler;
    xml_parser parser;
    parser.m_element_start = functor::member_function_t(&handler, &failing_handler::refuse);
    const parse_error error = parser.parse(header + "<r/>");
    EXPECT_EQ(error.m_type, parse_error::unknown_entity);
    EXPECT_EQ(error.m_line, 7u);
    EXPECT_EQ(error.m_text, "r");
    parser.m_element_start = functor::member_function_t(&handler, &failing_handler::break_off);
    EXPECT_THROW(parser.parse(header + "<r/>"), std::runtime_error);
}

} // namespace
