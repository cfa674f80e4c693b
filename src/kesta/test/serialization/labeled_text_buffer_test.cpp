#include "KESTA_2/serialization/labeled_text_buffer.h"

#include <gtest/gtest.h>

#include "KESTA_2/memory/pointers.h"

using namespace KESTA_2_18;
using serialization::labeled_serialize_buffer;
using serialization::labeled_text_buffer;
using types::nil;

namespace {

// "name" is "x", "opts" has no value but the group {"n": 1}.
labeled_text_buffer example() {
    labeled_text_buffer buffer;
    buffer.add_value("name", "x");
    buffer.create_group("opts").add_value("n", 1);
    return buffer;
}

// The text form with "|" for its separator.
std::string readable(const labeled_serialize_buffer& buffer) {
    std::string text = buffer.as_str();
    std::replace(text.begin(), text.end(), '\x01', '|');
    return text;
}

labeled_text_buffer parsed(std::string text) {
    std::replace(text.begin(), text.end(), '|', '\x01');
    return text;
}

TEST(labeled_text_buffer, writes_and_reads_its_text_form) {
    const labeled_text_buffer buffer = example();
    EXPECT_EQ(readable(buffer), "4|name|1|x|5|opts |8|1|n|1|1||");

    const labeled_text_buffer read(buffer.as_str());
    EXPECT_EQ(readable(read), readable(buffer));
    EXPECT_FALSE(read.has_value("opts"));
    const types::variant number = read.retrieve_group("opts")->retrieve_value("n");
    EXPECT_EQ(number.type(), typeid(std::string));
    EXPECT_EQ(number.as_int(), 1);
}

TEST(labeled_text_buffer, labels_have_a_value_a_group_or_both) {
    labeled_text_buffer buffer = example();
    EXPECT_FALSE(buffer.add_value(" \nopts\t", 5)); // had only a group
    EXPECT_TRUE(buffer.add_value("opts", 5));
    EXPECT_TRUE(buffer.has_label("opts") && buffer.has_value("opts") && buffer.has_group("opts"));
    EXPECT_FALSE(buffer.has_label(" opts"));
    EXPECT_EQ(readable(buffer), "4|name|1|x|4|opts|1|5|5|opts |8|1|n|1|1||");

    EXPECT_TRUE(buffer.create_group("opts").is_empty());
    EXPECT_FALSE(buffer.has_group("opts"));
    EXPECT_EQ(buffer.retrieve_value("opts").as_int(), 5);

    EXPECT_EQ(buffer.retrieve_value("missing"), nil);
    EXPECT_EQ(buffer.retrieve_group("missing"), nullptr);
    EXPECT_THROW(buffer.add_value(" \t", 1), std::invalid_argument);
    EXPECT_THROW(buffer.create_group(""), std::invalid_argument);
}

TEST(labeled_text_buffer, reads_any_text) {
    const struct {
        std::string text, read;
    } cases[] = {
        {"", ""},
        {"plain letters", ""},
        {"0||1|a|1|b|", ""},
        {"1|a|1|b|0||1|d|1|e|", "1|a|1|b|"},
        {"1|a|", "1|a|0||"},
        {"1|a|1|b|1|a|1|c|", "1|a|1|c|"},
    };
    for (const auto& [text, read] : cases)
        EXPECT_EQ(readable(parsed(text)), read) << text;
    EXPECT_THROW(parsed("1|a|5"), std::out_of_range);
    EXPECT_THROW(parsed("1| |7|1|c|1|d||1|e|1|f|"), std::invalid_argument);
}

TEST(labeled_text_buffer, limits_the_depth_of_groups) {
    const auto nested = [](int levels) {
        std::string text;
        for (int level = 0; level < levels; ++level) {
            serialization::serialize_text_buf strings;
            strings.append_string("g ");
            strings.append_string(text);
            text = strings.as_str();
        }
        return text;
    };
    EXPECT_TRUE(labeled_text_buffer(nested(100)).has_label("g"));
    EXPECT_THROW(labeled_text_buffer(nested(101)), std::out_of_range);
    EXPECT_THROW(labeled_text_buffer(nested(5000)), std::out_of_range);
}

TEST(labeled_text_buffer, overlays_values_and_merges_groups) {
    labeled_text_buffer buffer = example();
    buffer.add_value("opts", "kept");
    buffer.add_value("gone", "x");
    labeled_text_buffer other;
    other.create_group("opts").add_value("m", 2);
    other.add_value("gone", nil);
    other.add_value("new", "y");
    buffer.overlay(other);
    EXPECT_EQ(readable(buffer), "4|gone|0||4|name|1|x|3|new|1|y|"
                                "4|opts|4|kept|5|opts |16|1|m|1|2|1|n|1|1||");
    buffer.overlay(labeled_text_buffer());
    buffer.overlay(buffer);
    EXPECT_EQ(buffer.retrieve_group("opts")->retrieve_value("m").type(), typeid(int));
}

TEST(labeled_text_buffer, copies_keep_types_and_may_come_from_a_group) {
    labeled_text_buffer buffer = example();
    const memory::pointers::rc_pointer<labeled_serialize_buffer> copy = buffer.clone();
    copy->create_group("opts");
    EXPECT_TRUE(buffer.has_group("opts"));

    buffer.overlay(*buffer.retrieve_group("opts"));
    EXPECT_EQ(buffer.retrieve_value("n").type(), typeid(int));
    buffer = *buffer.retrieve_group("opts");
    EXPECT_EQ(buffer.retrieve_value("n").type(), typeid(int));
    EXPECT_FALSE(buffer.has_label("name"));
    buffer.assign(static_cast<const labeled_serialize_buffer&>(buffer));
    EXPECT_EQ(buffer.retrieve_value("n").type(), typeid(std::string));
}

} // namespace
