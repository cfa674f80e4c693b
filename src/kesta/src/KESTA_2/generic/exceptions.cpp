#include "KESTA_2/generic/exceptions.h"

#include <cstddef>
#include <cstring>

namespace KESTA_2_18::exceptions {

namespace {

template <std::size_t Size>
void copy_text(char (&field)[Size], const char* text) {
    const std::size_t length = text ? strnlen(text, Size - 1) : 0;
    std::memcpy(field, text ? text : "", length);
    field[length] = '\0';
}

} // namespace

exception::state::state(unsigned int line, const char* file, const char* function) : m_line(line) {
    copy_text(m_file, file);
    copy_text(m_function, function);
}

exception::exception(unsigned int line, const char* file, const char* function)
    : m_state(line, file, function) {}
exception::exception(const state& state) : m_state(state) {}
exception::~exception() = default;

logic_error::logic_error(const std::string& message, unsigned int line, const char* file,
                         const char* function)
    : exception(line, file, function), m_message(message) {}
logic_error::logic_error(const std::string& message, const exception::state& state)
    : exception(state), m_message(message) {}
const char* logic_error::get_message() const {
    return m_message.c_str();
}

runtime_error::runtime_error(const std::string& message, unsigned int line, const char* file,
                             const char* function)
    : exception(line, file, function), m_message(message) {}
runtime_error::runtime_error(const std::string& message, const exception::state& state)
    : exception(state), m_message(message) {}
const char* runtime_error::get_message() const {
    return m_message.c_str();
}

} // namespace KESTA_2_18::exceptions
