// What this library throws when one of its checks fails: a message and the place of
// the throw statement. The classes stand apart from std::exception, whose handlers
// don't catch them.
//
//     throw exceptions::out_of_range("Out of valid range", __LINE__, __FILE__, __func__);

#pragma once

#include <string>

namespace KESTA_2_18::exceptions {

class exception {
public:
    // Where an exception was thrown. Texts are cut to 255 bytes; a null pointer
    // counts as an empty one.
    struct state {
        state(unsigned int line, const char* file, const char* function);

        unsigned int m_line;
        char m_file[256];
        char m_function[256];
    };

    exception(unsigned int line, const char* file, const char* function);
    exception(const state& state);
    virtual ~exception();

    virtual const char* get_message() const = 0;

    const state m_state;
};

class logic_error : public exception {
public:
    logic_error(const std::string& message, unsigned int line, const char* file,
                const char* function);
    logic_error(const std::string& message, const exception::state& state);

    const char* get_message() const override;

private:
    std::string m_message;
};

class runtime_error : public exception {
public:
    runtime_error(const std::string& message, unsigned int line, const char* file,
                  const char* function);
    runtime_error(const std::string& message, const exception::state& state);

    const char* get_message() const override;

private:
    std::string m_message;
};

class out_of_range : public logic_error {
    using logic_error::logic_error;
};
class length_error : public logic_error {
    using logic_error::logic_error;
};
class invalid_argument_value : public logic_error {
    using logic_error::logic_error;
};

class full_error : public runtime_error {
    using runtime_error::runtime_error;
};
class empty_error : public runtime_error {
    using runtime_error::runtime_error;
};
class underflow_error : public runtime_error {
    using runtime_error::runtime_error;
};
class overflow_error : public runtime_error {
    using runtime_error::runtime_error;
};

} // namespace KESTA_2_18::exceptions
