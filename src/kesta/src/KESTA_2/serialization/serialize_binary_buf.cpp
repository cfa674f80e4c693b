#include "KESTA_2/serialization/serialize_binary_buf.h"

namespace KESTA_2_18::serialization {

std::string serialize_binary_buf::take(std::size_t count) const {
    if (at_end())
        return "";
    const std::string bytes = m_data.substr(m_read_pos, count);
    m_read_pos += bytes.size();
    return bytes;
}

void serialize_binary_buf::append_string(const std::string& value) {
    const std::string copy = value; // it may be this buffer's own content
    append_uint32(copy.size());
    m_data += copy;
}

std::string serialize_binary_buf::read_string() const {
    return take(read_uint32());
}

serialize_binary_buf* serialize_binary_buf::read_buffer() const {
    const unsigned int length = read_uint32();
    return at_end() ? nullptr
                    : generic::abilities::create_dynamic<serialize_binary_buf>(take(length));
}

} // namespace KESTA_2_18::serialization
