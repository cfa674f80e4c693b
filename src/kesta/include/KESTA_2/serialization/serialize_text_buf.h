// Values as printable text. Each ends with the byte 0x01, and a string has its length
// before it: 42 and "ab" are 42|2|ab| where "|" stands for that byte.
//
// No program here uses it.

#pragma once

#include <algorithm>
#include <limits>
#include <sstream>
#include <type_traits>

#include "KESTA_2/generic/convert/str_to_x.h"
#include "KESTA_2/serialization/string_buffer.h"

namespace KESTA_2_18::serialization {

// Reading text that isn't as told above gives 0 or what there is, but throws
// std::out_of_range when the read position lies behind the content.
class serialize_text_buf : public string_buffer<serialize_text_buf> {
public:
    using string_buffer::string_buffer;

    void append_string(const std::string& value) override;
    std::string read_string() const override;
    serialize_text_buf* read_buffer() const override;

private:
    friend string_buffer;
    static constexpr char separator = '\x01';

    template <class Value>
    void append_number(Value value) {
        m_data += std::to_string(value) + separator;
    }
    template <class Value>
    void append_real(Value value, unsigned int precision) {
        std::ostringstream text;
        text.precision(precision);
        text << value << separator;
        m_data += text.str();
    }

    // The radix of whole numbers follows from their prefix: 0x1F, 0b101, 017 or 42.
    template <class Value>
    Value read_number() const {
        using limits = std::numeric_limits<Value>;
        namespace convert = generic::convert;
        const std::string token = next_token();
        if constexpr (std::is_same_v<Value, float>)
            return convert::str_to_float(token);
        else if constexpr (std::is_same_v<Value, double>)
            return convert::str_to_double(token);
        else if constexpr (std::is_signed_v<Value>)
            return std::clamp<long>(convert::str_to_int64(token.c_str(), token.size(), 0, false),
                                    limits::min(), limits::max());
        else
            return std::min<unsigned long>(
                convert::str_to_uint64(token.c_str(), token.size(), 0, false), limits::max());
    }

    std::string next_token() const;
};

} // namespace KESTA_2_18::serialization
