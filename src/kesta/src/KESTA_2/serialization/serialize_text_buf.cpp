#include "KESTA_2/serialization/serialize_text_buf.h"

namespace KESTA_2_18::serialization {

void serialize_text_buf::append_string(const std::string& value) {
    // In one piece, because the value may be this buffer's own content.
    m_data += std::to_string(value.size()) + separator + value + separator;
}

// Up to the next separator, or to the end; nothing is left to read then.
std::string serialize_text_buf::next_token() const {
    if (m_read_pos == m_data.npos)
        return "";
    const std::size_t begin = m_read_pos;
    const std::size_t end = m_data.find(separator, begin);
    m_read_pos = end == m_data.npos ? end : end + 1;
    return m_data.substr(begin, end - begin);
}

std::string serialize_text_buf::read_string() const {
    const int length = read_int32();
    const std::size_t begin = m_read_pos;
    if (length <= 0) {
        if (begin != m_data.npos)
            m_read_pos = begin + 1;
        return "";
    }
    const std::string value = m_data.substr(begin, length);
    m_read_pos = begin + length + 1;
    return value;
}

serialize_text_buf* serialize_text_buf::read_buffer() const {
    return generic::abilities::create_dynamic<serialize_text_buf>(read_string());
}

} // namespace KESTA_2_18::serialization
