// Values as their raw bytes in the machine's byte order, one behind the other. A
// string has its length before it as an unsigned 32-bit number.
//
// No program here uses it.

#pragma once

#include <cstring>

#include "KESTA_2/serialization/string_buffer.h"

namespace KESTA_2_18::serialization {

// A number of which bytes are missing at the end of the content reads as 0.
class serialize_binary_buf : public string_buffer<serialize_binary_buf> {
public:
    using string_buffer::string_buffer;

    void append_string(const std::string& value) override;
    std::string read_string() const override;
    // Null if there is nothing behind the length: so an empty buffer at the end is lost.
    serialize_binary_buf* read_buffer() const override;

private:
    friend string_buffer;

    template <class Value>
    void append_number(Value value) {
        m_data.append(reinterpret_cast<const char*>(&value), sizeof value);
    }
    template <class Value>
    void append_real(Value value, unsigned int) {
        append_number(value); // in full precision
    }
    template <class Value>
    Value read_number() const {
        Value value = 0;
        const std::string bytes = take(sizeof value);
        if (bytes.size() == sizeof value)
            std::memcpy(&value, bytes.data(), sizeof value);
        return value;
    }

    // The next bytes, fewer if there aren't as many.
    std::string take(std::size_t count) const;
};

} // namespace KESTA_2_18::serialization
