// A string of bytes that values are appended to and read from in the same order. It
// doesn't know their types: the reader asks for the kinds that the writer appended.
// doc/serialized-values.md tells the formats.
//
//     serialize_text_buf buffer; // or serialize_binary_buf
//     buffer.append_int32(42);
//     buffer.append_string("ab");
//     int number = buffer.read_int32();
//     std::string text = buffer.read_string();
//
// No program here uses it.

#pragma once

#include <string>

#include "KESTA_2/generic/abilities.h"

namespace KESTA_2_18::serialization {

class serialize_buffer
    : public generic::abilities::create_ability,
      public generic::abilities::clone_ability,
      public generic::abilities::reference_count_pointer_ability<serialize_buffer> {
public:
    // Replace the content, and leave the read position where it is: see reset_read().
    // The bytes of another format are taken as they are.
    virtual serialize_buffer& assign(const serialize_buffer& other) = 0;
    virtual serialize_buffer& assign(const std::string& bytes) = 0;
    virtual serialize_buffer& assign(const char* data, int length) = 0;

    virtual const std::string& as_str() const = 0;

    virtual void append_int8(const signed char& value) = 0;
    virtual void append_int16(const short& value) = 0;
    virtual void append_int32(const int& value) = 0;
    virtual void append_int64(const long& value) = 0;
    virtual void append_uint8(const unsigned char& value) = 0;
    virtual void append_uint16(const unsigned short& value) = 0;
    virtual void append_uint32(const unsigned int& value) = 0;
    virtual void append_uint64(const unsigned long& value) = 0;
    virtual void append_float(const float& value, const unsigned int& precision) = 0;
    virtual void append_double(const double& value, const unsigned int& precision) = 0;
    virtual void append_string(const std::string& value) = 0;
    virtual void append_buffer(const serialize_buffer& value) = 0;

    // At the end they give 0 or an empty string; numbers that don't fit are clamped.
    virtual signed char read_int8() const = 0;
    virtual short read_int16() const = 0;
    virtual int read_int32() const = 0;
    virtual long read_int64() const = 0;
    virtual unsigned char read_uint8() const = 0;
    virtual unsigned short read_uint16() const = 0;
    virtual unsigned int read_uint32() const = 0;
    virtual unsigned long read_uint64() const = 0;
    virtual float read_float() const = 0;
    virtual double read_double() const = 0;
    virtual std::string read_string() const = 0;
    // A new buffer of the reader's own format, for the caller to own.
    virtual serialize_buffer* read_buffer() const = 0;

    virtual bool at_end() const = 0;
    virtual void reset_read() const = 0; // back to the start

    // New buffers of the same format, for the caller to own: an empty one, and a copy
    // that reads on from the same position.
    virtual serialize_buffer* create() const = 0;
    virtual serialize_buffer* clone() const = 0;
};

} // namespace KESTA_2_18::serialization
