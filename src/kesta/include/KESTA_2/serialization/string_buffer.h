// What the serialization formats have in common: the string that holds the bytes, and
// one entry for each type in front of the format's templates.
//
// No program here uses it.

#pragma once

#include "KESTA_2/serialization/serialize_buffer.h"

namespace KESTA_2_18::serialization {

// `Format` derives from this and has append_number(value), append_real(value,
// precision), read_number<Value>() and the functions for strings and buffers.
template <class Format>
class string_buffer : public serialize_buffer {
public:
    string_buffer() = default;
    string_buffer(const std::string& bytes) : m_data(bytes) {}
    string_buffer(const serialize_buffer& other) : m_data(other.as_str()) {}

    string_buffer& assign(const serialize_buffer& other) override { return assign(other.as_str()); }
    string_buffer& assign(const std::string& bytes) override {
        m_data = bytes;
        return *this;
    }
    string_buffer& assign(const char* data, int length) override {
        m_data.assign(data, length);
        return *this;
    }
    const std::string& as_str() const override { return m_data; }

    void append_int8(const signed char& value) override { format().append_number(value); }
    void append_int16(const short& value) override { format().append_number(value); }
    void append_int32(const int& value) override { format().append_number(value); }
    void append_int64(const long& value) override { format().append_number(value); }
    void append_uint8(const unsigned char& value) override { format().append_number(value); }
    void append_uint16(const unsigned short& value) override { format().append_number(value); }
    void append_uint32(const unsigned int& value) override { format().append_number(value); }
    void append_uint64(const unsigned long& value) override { format().append_number(value); }
    void append_float(const float& value, const unsigned int& precision) override {
        format().append_real(value, precision);
    }
    void append_double(const double& value, const unsigned int& precision) override {
        format().append_real(value, precision);
    }
    void append_buffer(const serialize_buffer& value) override { append_string(value.as_str()); }

    signed char read_int8() const override { return read<signed char>(); }
    short read_int16() const override { return read<short>(); }
    int read_int32() const override { return read<int>(); }
    long read_int64() const override { return read<long>(); }
    unsigned char read_uint8() const override { return read<unsigned char>(); }
    unsigned short read_uint16() const override { return read<unsigned short>(); }
    unsigned int read_uint32() const override { return read<unsigned int>(); }
    unsigned long read_uint64() const override { return read<unsigned long>(); }
    float read_float() const override { return read<float>(); }
    double read_double() const override { return read<double>(); }

    bool at_end() const override { return m_read_pos >= m_data.size(); }
    void reset_read() const override { m_read_pos = 0; }

    serialize_buffer* create() const override {
        return generic::abilities::create_dynamic<Format>();
    }
    serialize_buffer* clone() const override {
        return generic::abilities::create_dynamic<Format>(format());
    }

protected:
    std::string m_data;
    mutable std::string::size_type m_read_pos = 0; // npos when a read ran out of content

private:
    Format& format() { return static_cast<Format&>(*this); }
    const Format& format() const { return static_cast<const Format&>(*this); }

    template <class Value>
    Value read() const {
        return format().template read_number<Value>();
    }
};

} // namespace KESTA_2_18::serialization
