#include <cmath>
#include <memory>

#include <gtest/gtest.h>

#include "KESTA_2/memory/pointers.h"
#include "KESTA_2/serialization/serialize_binary_buf.h"
#include "KESTA_2/serialization/serialize_text_buf.h"

using namespace KESTA_2_18::serialization;
using KESTA_2_18::memory::pointers::rc_pointer;
using namespace std::string_literals;

namespace {

template <class Buffer>
class serialize_buffers : public testing::Test {};
using formats = testing::Types<serialize_text_buf, serialize_binary_buf>;
TYPED_TEST_SUITE(serialize_buffers, formats);

TYPED_TEST(serialize_buffers, give_back_what_was_appended) {
    const std::string text = "a\x01\0b"s;
    TypeParam buffer;
    EXPECT_TRUE(buffer.at_end());
    buffer.append_int8(-128);
    buffer.append_int16(-32768);
    buffer.append_int32(-2147483648);
    buffer.append_int64(std::numeric_limits<long>::min());
    buffer.append_uint8(255);
    buffer.append_uint16(65535);
    buffer.append_uint32(4294967295);
    buffer.append_uint64(std::numeric_limits<unsigned long>::max());
    buffer.append_float(1.5f, 6);
    buffer.append_double(-0.1, 17);
    buffer.append_string(text);
    buffer.append_string("");
    buffer.append_buffer(serialize_binary_buf(text));
    buffer.append_int8(7);

    EXPECT_EQ(buffer.read_int8(), -128);
    EXPECT_EQ(buffer.read_int16(), -32768);
    EXPECT_EQ(buffer.read_int32(), -2147483648);
    EXPECT_EQ(buffer.read_int64(), std::numeric_limits<long>::min());
    EXPECT_EQ(buffer.read_uint8(), 255);
    EXPECT_EQ(buffer.read_uint16(), 65535);
    EXPECT_EQ(buffer.read_uint32(), 4294967295);
    EXPECT_EQ(buffer.read_uint64(), std::numeric_limits<unsigned long>::max());
    EXPECT_EQ(buffer.read_float(), 1.5f);
    EXPECT_EQ(buffer.read_double(), -0.1);
    EXPECT_EQ(buffer.read_string(), text);
    EXPECT_EQ(buffer.read_string(), "");

    const rc_pointer<serialize_buffer> copy = buffer.clone(); // reads on from here
    EXPECT_TRUE(copy->is_created_dynamic());
    for (const serialize_buffer* reader : {copy.get(), static_cast<serialize_buffer*>(&buffer)}) {
        const rc_pointer<serialize_buffer> nested = reader->read_buffer();
        EXPECT_TRUE(dynamic_cast<TypeParam*>(nested.get()));
        EXPECT_EQ(nested->as_str(), text);
        EXPECT_FALSE(reader->at_end());
        EXPECT_EQ(reader->read_int8(), 7);
        EXPECT_TRUE(reader->at_end());
    }
    EXPECT_EQ(buffer.read_double(), 0.0);
    EXPECT_EQ(buffer.read_string(), "");
}

TYPED_TEST(serialize_buffers, are_rewound_only_on_demand) {
    TypeParam first, second;
    first.append_int32(1);
    second.append_int32(2);
    const std::size_t length = second.as_str().size();
    first.read_int32();
    first.assign(second);
    EXPECT_TRUE(first.at_end());
    first.reset_read();
    EXPECT_EQ(first.read_int32(), 2);
    EXPECT_EQ(TypeParam(static_cast<serialize_buffer&>(second)).read_int32(), 2);
    EXPECT_EQ(first.assign(second.as_str().data(), length).as_str(), second.as_str());
    const rc_pointer<serialize_buffer> empty = first.create();
    EXPECT_EQ(empty->as_str(), "");

    first.append_buffer(first);
    first.reset_read();
    first.read_int32();
    EXPECT_EQ(first.read_string(), second.as_str());
}

TEST(serialize_text_buf, writes_printable_text) {
    serialize_text_buf buffer;
    buffer.append_int32(42);
    buffer.append_string("ab");
    buffer.append_string("");
    buffer.append_double(2.0 / 3, 4);
    buffer.append_double(1234567, 3);
    buffer.append_float(1.5f, 6);
    buffer.append_double(INFINITY, 6);
    EXPECT_EQ(buffer.as_str(), "42\1"
                               "2\1ab\1"
                               "0\1\1"
                               "0.6667\1"
                               "1.23e+06\1"
                               "1.5\1"
                               "inf\1");
}

TEST(serialize_text_buf, reads_whatever_text_there_is) {
    EXPECT_EQ(serialize_text_buf("200\1"s).read_int8(), 127);
    EXPECT_EQ(serialize_text_buf("-1\1"s).read_uint32(), 0u);
    EXPECT_EQ(serialize_text_buf("017\1"s).read_int16(), 15);
    EXPECT_EQ(serialize_text_buf("x\1"s).read_double(), 0.0);

    const serialize_text_buf open("42"s); // no separator behind it
    EXPECT_EQ(open.read_int32(), 42);
    EXPECT_EQ(open.read_int32(), 0);

    const serialize_text_buf too_short("5\1"
                                       "ab"s);
    EXPECT_EQ(too_short.read_string(), "ab");
    EXPECT_TRUE(too_short.at_end());
    EXPECT_THROW(too_short.read_int32(), std::out_of_range);
    EXPECT_EQ(too_short.read_int32(), 0);

    EXPECT_EQ(serialize_text_buf("0"s).read_string(), "");
    EXPECT_THROW(serialize_text_buf("3"s).read_string(), std::out_of_range);
    const serialize_text_buf negative("-9\1\1"
                                      "5\1"s);
    EXPECT_EQ(negative.read_string(), "");
    EXPECT_EQ(negative.read_int32(), 5);
}

TEST(serialize_binary_buf, writes_raw_bytes) {
    serialize_binary_buf buffer;
    buffer.append_int32(42);
    buffer.append_string("ab");
    buffer.append_int16(-2);
    buffer.append_double(1.5, 1);
    EXPECT_EQ(buffer.as_str(), "\x2a\0\0\0\2\0\0\0ab\xfe\xff\0\0\0\0\0\0\xf8\x3f"s);
}

TEST(serialize_binary_buf, never_reads_behind_its_content) {
    EXPECT_EQ(serialize_binary_buf("\1\1"s).read_int32(), 0);
    EXPECT_EQ(serialize_binary_buf("\x9\0\0\0ab"s).read_string(), "ab");
    EXPECT_EQ(serialize_binary_buf("\0\0\0\0"s).read_buffer(), nullptr);
    EXPECT_EQ(serialize_binary_buf().read_buffer(), nullptr);
}

} // namespace
