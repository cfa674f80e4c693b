// clips_eval_string: plug-ins of benchmarks write their facts as make-instance texts.
#include "instance.h"
#include "trindle/log.h"
#include "wessel/clips.h"

#include <algorithm>
#include <charconv>
#include <deque>
#include <stdexcept>
#include <string_view>
#include <system_error>

namespace {

// Reads a make-instance text without having CLIPS evaluate it.
class InstanceText {
public:
    explicit InstanceText(std::string_view text) : rest_(text) { read(); }

    std::string class_name;
    gorv::analysis::SlotValues slots;

private:
    void read() {
        expect("(");
        expect("make-instance");
        expect("of");
        class_name = next();
        for (std::string_view token = next(); token != ")"; token = next()) {
            if (token != "(")
                throw std::invalid_argument("there is a value outside a slot");
            read_slot();
        }
        if (rest_.find_first_not_of(blanks) != rest_.npos)
            throw std::invalid_argument("something follows the instance");
    }

    void read_slot() {
        const std::string slot(next());
        DpMulti values;
        int depth = 1;
        while (depth > 0) {
            const std::string_view token = next();
            if (token == ")")
                --depth;
            else if (token != "(")
                values.append(to_value(token));
            else if (next() == "create$")
                ++depth;
            else
                throw std::invalid_argument("it would call a function");
        }
        slots.emplace_back(slot, &values_.emplace_back(values));
    }

    // A parenthesis, a text with its quotes, or a word.
    std::string_view next() {
        rest_.remove_prefix(std::min(rest_.find_first_not_of(blanks), rest_.size()));
        if (rest_.empty())
            throw std::invalid_argument("its end is missing");
        std::size_t length = 1;
        if (rest_[0] == '"') {
            while (length < rest_.size() && rest_[length] != '"')
                length += rest_[length] == '\\' ? 2 : 1;
            if (++length > rest_.size())
                throw std::invalid_argument("a quote is missing");
        } else if (rest_[0] != '(' && rest_[0] != ')') {
            length = std::min(rest_.find_first_of(delimiters), rest_.size());
            if (length == 0)
                throw std::invalid_argument("a text without quotes holds a special character");
        }
        const std::string_view token = rest_.substr(0, length);
        rest_.remove_prefix(length);
        return token;
    }

    void expect(std::string_view wanted) {
        if (next() != wanted)
            throw std::invalid_argument("it is no make-instance");
    }

    static DataPt to_value(std::string_view token) {
        const char *begin = token.data(), *end = begin + token.size();
        if (*begin == '+')
            ++begin;
        const bool is_digit = token.find_first_of("0123456789") <= 2; // no nan, no inf
        long integer;
        double floating;
        if (const auto [stop, error] = std::from_chars(begin, end, integer);
            is_digit && stop == end && error == std::errc())
            return integer;
        if (const auto [stop, error] = std::from_chars(begin, end, floating);
            is_digit && stop == end && error == std::errc())
            return floating;
        return std::string(token);
    }

    static constexpr std::string_view blanks = " \t\r\n\f";
    static constexpr std::string_view delimiters = " \t\r\n\f\"()&|<~;";

    std::string_view rest_;
    std::deque<DataPt> values_; // where the slots point
};

} // namespace

void clips_eval_string(void* env, const std::string& command) {
    try {
        const InstanceText instance(command);
        gorv::analysis::send_fact(env, instance.class_name, instance.slots);
    } catch (const std::invalid_argument& error) {
        gorv::log::ErrorLog(gorv::log::WARNING)
            << "A fact is refused because " << error.what() << ": " << command.substr(0, 1000);
    }
}
