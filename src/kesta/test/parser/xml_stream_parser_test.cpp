#include "KESTA_2/parser/xml_stream_parser.h"

#include <fstream>

#include <gmock/gmock.h>

#include "KESTA_2/system/files.h"
#include "scratch_directory.h"

using namespace KESTA_2_18;
using strings::ustring8;
using stream_parser = parser::xml_stream_parser;

namespace {

// A header that no file is too short with.
const ustring8 header = "<?xml version='1.0' encoding='UTF-8' standalone='yes'?>\n";

class xml_stream_parser : public scratch_directory {
protected:
    static void write(const ustring8& text) { system::store_file("f.xml", text); }
    static void append(const ustring8& text) { std::ofstream("f.xml", std::ios::app) << text; }

    // "(type name id<parent attributes text)" for each waiting node.
    static std::string take_nodes(stream_parser& parser) {
        std::string text;
        while (!parser.node_queue_empty()) {
            const stream_parser::node node = parser.node_queue_pop();
            text += "(" + std::to_string(node.m_type) + " " + node.m_name + " " +
                    std::to_string(node.m_id) + "<" + std::to_string(node.m_parent_id);
            for (const auto& [name, value] : node.m_attributes)
                text += " " + name + "=" + value;
            text += (node.m_text.empty() ? "" : " " + node.m_text) + ")";
        }
        return text;
    }
};

TEST_F(xml_stream_parser, gives_path_elements_twice_and_records_once) {
    const struct {
        ustring8 text;
        unsigned int depth;
        std::string nodes;
    } cases[] = {
        {"<r v='1'><a x='&lt;' y=\" ' \"> one &#38; two </a><b/><c z=''></c></r >rubbish", 1,
         "(1 r 1<0 v=1)(0 a 2<1 x=< y= '  one & two )(0 b 3<1)(0 c 4<1 z=)(3 r 1<0)"},
        {"<r><a x='1'>t<b>u</b></a></r>", 2,
         "(1 r 1<0)(1 a 2<1 x=1 t)(0 b 3<2 u)(0 a 2<0)(3 r 1<0)"},
        {"<r><include a='1'/><include>t</include></r>", 3,
         "(1 r 1<0)(0 include 2<1 a=1)(0 include 3<1 t)(3 r 1<0)"},
        {"<r><r><a/></r></r>", 2, "(1 r 1<0)(1 r 2<1)(0 a 3<2)(0 r 2<0)(3 r 1<0)"},
        {"<!-- - > --><r><!--<a>--><\xc3\xa9 1='x'/></r>", 1,
         "(1 r 1<0)(0 \xc3\xa9 2<1 1=x)(3 r 1<0)"},
        {"<r/>", 1, "(1 r 1<0)(3 r 1<0)"},
    };
    for (const auto& [text, depth, nodes] : cases) {
        write(header + text);
        stream_parser parser("f.xml", depth);
        EXPECT_EQ(parser.parse(), stream_parser::document_complete) << text;
        EXPECT_EQ(take_nodes(parser), nodes) << text;
        EXPECT_EQ(parser.parse(), stream_parser::document_complete) << text;
    }
}

TEST_F(xml_stream_parser, follows_a_file_that_grows) {
    write(header + "<r><a>one</a><a>tw");
    stream_parser parser("f.xml", 1);
    for (int i = 0; i < 3; ++i) {
        EXPECT_EQ(parser.parse(), stream_parser::need_more_data);
        EXPECT_EQ(parser.node_queue_size(), 2u);
    }
    append("o</a></r>");
    EXPECT_EQ(parser.parse(), stream_parser::document_complete);
    EXPECT_EQ(take_nodes(parser), "(1 r 1<0)(0 a 2<1 one)(0 a 3<1 two)(3 r 1<0)");
}

// Wherever the file is cut, what comes out in the end is the same.
TEST_F(xml_stream_parser, may_be_cut_anywhere) {
    const ustring8 text = header + "<r a='1'>\n<!-- c -->\n<p b= '2'><q\n c=\"&quot;\" d=''>"
                                   "x&#x41;&nbsp;y</q></p >\n</r >";
    for (std::size_t cut = 0; cut < text.size(); ++cut) {
        write(text.substr(0, cut));
        stream_parser parser("f.xml", 2);
        parser.parse();
        std::string nodes = take_nodes(parser);
        append(text.substr(cut));
        EXPECT_EQ(parser.parse(), stream_parser::document_complete) << cut;
        nodes += take_nodes(parser);
        EXPECT_EQ(nodes, "(1 r 1<0 a=1)(1 p 2<1 b=2)(0 q 3<2 c=\" d= xA y)(0 p 2<0)(3 r 1<0)")
            << cut;
        EXPECT_EQ(parser.line(), 6u) << cut;
    }
}

TEST_F(xml_stream_parser, stays_at_an_error_until_it_recovers) {
    const struct {
        ustring8 text;
        stream_parser::error_type error;
    } cases[] = {
        {"<b></c>", stream_parser::mismatched_end_tag},
        {"<b x='1' x='2'/>", stream_parser::duplicate_attribute},
        {"<b x=1/>", stream_parser::missing_quote},
        {"<b x />", stream_parser::missing_equal_sign},
        {"<b x='<'/>", stream_parser::syntax_error},
        {"<b>&foo; </b>", stream_parser::syntax_error},
        {"<b>&#65 </b>", stream_parser::syntax_error},
        {"<b / >", stream_parser::syntax_error},
        {"<b></b x>", stream_parser::syntax_error},
        {"<b <b/>", stream_parser::syntax_error},
        {"<!-- a -- b -->", stream_parser::syntax_error},
        {"<?pi?>", stream_parser::syntax_error},
        {"text in the root", stream_parser::syntax_error},
        {">", stream_parser::syntax_error},
    };
    for (const auto& [text, error] : cases) {
        write(header + "<r><a/>\n" + text + "<x/>\n</b><good x='1'/></r>");
        stream_parser parser("f.xml", 1);
        EXPECT_EQ(parser.parse(), error) << text;
        EXPECT_EQ(parser.parse(), error) << text;
        EXPECT_EQ(parser.recover(std::list<std::string>{"bad", "good"}), stream_parser::no_error)
            << text;
        EXPECT_EQ(parser.line(), 4u) << text;
        EXPECT_EQ(parser.parse(), stream_parser::document_complete) << text;
        EXPECT_THAT(take_nodes(parser), testing::MatchesRegex("\\(0 good .<1 x=1\\)\\(3 r 1<0\\)"))
            << text;
    }
}

TEST_F(xml_stream_parser, recovers_in_what_is_still_to_come) {
    write(header + "<r><a></b><go");
    stream_parser parser("f.xml", 1);
    EXPECT_EQ(parser.parse(), stream_parser::mismatched_end_tag);
    EXPECT_EQ(parser.recover({"good"}), stream_parser::recover_needed);
    EXPECT_EQ(parser.parse(), stream_parser::recover_needed);
    append("od/></r>");
    EXPECT_EQ(parser.recover({"good"}), stream_parser::no_error);
    EXPECT_EQ(parser.parse(), stream_parser::document_complete);
    EXPECT_EQ(take_nodes(parser), "(0 good 3<1)(3 r 1<0)");
}

TEST_F(xml_stream_parser, recovers_below_a_record) {
    write(header + "<r><include><p><a></b><good/></p></include><x/></r>");
    stream_parser parser("f.xml", 2);
    EXPECT_EQ(parser.parse(), stream_parser::mismatched_end_tag);
    EXPECT_EQ(parser.recover({"good"}), stream_parser::no_error);
    EXPECT_EQ(parser.parse(), stream_parser::document_complete);
}

TEST_F(xml_stream_parser, reads_deep_nesting_in_time) {
    ustring8 text = header;
    for (int i = 0; i < 300'000; ++i)
        text += "<a>";
    write(text);
    stream_parser parser("f.xml", 1'000'000);
    int taken = 0;
    for (parser.parse(); !parser.node_queue_empty(); ++taken)
        parser.node_queue_pop();
    EXPECT_EQ(taken, 300'000);
}

TEST_F(xml_stream_parser, text_behind_a_popped_start_node_is_dropped) {
    write(header + "<r><a>te");
    stream_parser parser("f.xml", 2);
    parser.parse();
    EXPECT_EQ(take_nodes(parser), "(1 r 1<0)(1 a 2<1)");
    append("xt</a></r>");
    parser.parse();
    EXPECT_EQ(take_nodes(parser), "(0 a 2<0)(3 r 1<0)");
}

TEST_F(xml_stream_parser, refuses_files_that_are_no_xml) {
    EXPECT_EQ(stream_parser("missing", 1).parse(), stream_parser::file_open_failed);
    write("<?xml?><r/>");
    stream_parser growing("f.xml", 1);
    EXPECT_EQ(growing.parse(), stream_parser::need_more_data);
    EXPECT_EQ(growing.parse(), stream_parser::need_more_data);
    // A declaration may still be written, but only as long as there is room for it.
    for (const ustring8& text : {"<xml?>" + ustring8(100, ' '), "<?xml " + ustring8(70'000, ' ')}) {
        write(text);
        stream_parser parser("f.xml", 1);
        EXPECT_EQ(parser.parse(), stream_parser::not_xml) << text.substr(0, 6);
        EXPECT_EQ(parser.recover({"r"}), stream_parser::not_xml) << text.substr(0, 6);
    }
}

TEST_F(xml_stream_parser, holds_a_long_file_in_a_small_window) {
    constexpr int count = 20'000;
    ustring8 text = header + "<r>";
    for (int i = 1; i <= count; ++i)
        text += "<a n='" + std::to_string(i) + "'>text</a>\n<!-- " + std::string(10, '.') + " -->";
    text += "</r>";
    write(text);
    stream_parser parser(strings::utf8_to_utf16("f.xml"), 1);
    EXPECT_EQ(parser.parse(), stream_parser::no_error);
    EXPECT_EQ(parser.root(), "r");
    EXPECT_EQ(parser.file_length(), std::int64_t(text.size()));
    EXPECT_LT(parser.parse_offset(), 65536);
    EXPECT_EQ(parser.node_queue_pop().m_type, stream_parser::node::opened);
    for (int i = 1; i <= count; ++i) {
        ASSERT_LE(parser.node_queue_size(), 102u);
        ASSERT_EQ(parser.node_queue_front().m_attributes.front().second, std::to_string(i));
        parser.node_queue_pop();
    }
    EXPECT_EQ(parser.node_queue_pop().m_type, stream_parser::node::root_closed);
    EXPECT_EQ(parser.error(), stream_parser::document_complete);
    EXPECT_EQ(parser.parse_offset(), std::int64_t(text.size()));
    EXPECT_THROW(parser.node_queue_pop(), stream_parser::EmptyNodeQueue);
}

TEST_F(xml_stream_parser, never_completes_what_exceeds_the_window) {
    write(header + "<r><a>" + std::string(70'000, 'x') + "</a></r>");
    stream_parser parser("f.xml", 1);
    EXPECT_EQ(parser.parse(), stream_parser::need_more_data);
    EXPECT_EQ(parser.parse(), stream_parser::need_more_data);
    write(header + "<r><!--" + std::string(200'000, 'x') + "--></r>"); // comments are passed over
    stream_parser with_comment("f.xml", 1);
    EXPECT_EQ(with_comment.parse(), stream_parser::document_complete);
}

} // namespace
