#include "KESTA_2/parser/xml_token_stream.h"

#include <gmock/gmock.h>

using namespace KESTA_2_18;
using parser::xml_parser;
using parser::xml_token_stream;
using strings::ustring8;

namespace {

using token = xml_token_stream::token;

std::string as_text(const xml_token_stream& stream) {
    const char* names[] = {"start", "end", "name", "value", "close", "comment", "space", "text"};
    std::string text;
    for (const token& token : stream)
        text += names[token.type()] + (":" + token.value()) + " ";
    return text;
}

TEST(xml_token_stream, lists_tokens_in_order) {
    const struct {
        ustring8 text;
        std::string tokens;
    } cases[] = {
        {"<a/>", "start:a close: end:a "},
        {"<a x='1'>t</a>", "start:a name:x value:1 close: text:t end:a "},
        {"<a><b/></a>", "start:a close: start:b close: end:b end:a "},
        {"<a><!--c--></a>", "start:a comment:c close: end:a "},
        {"<a>\n<b/>\n</a>", "start:a close: space:\n start:b close: end:b space:\n end:a "},
        {"<r>a  b<![CDATA[<]]></r>", "start:r close: text:a space:   text:b text:< end:r "},
        {"x  <!--c-->", "text:x space:   comment:c "},
    };
    for (const auto& [text, tokens] : cases) {
        xml_token_stream stream;
        EXPECT_EQ(stream.parse("<?xml?>" + text).m_type, 0) << text;
        EXPECT_EQ(as_text(stream), tokens) << text;
    }
}

TEST(xml_token_stream, keeps_what_it_read_before) {
    xml_token_stream stream;
    stream.parse("<?xml?><a/>");
    EXPECT_EQ(stream.size(), 3u);
    EXPECT_EQ(stream.parse("<?xml?><a></b>").m_type,
              xml_parser::parse_error::mismatched_end_element);
    EXPECT_EQ(as_text(stream), "start:a close: end:a start:a ");
}

} // namespace
