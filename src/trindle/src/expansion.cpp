#include "expansion.h"

#include <fnmatch.h>
#include <glob.h>
#include <pwd.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <string_view>
#include <utility>

namespace gorv::str {

namespace {

constexpr std::string_view BLANKS = " \t\n";
constexpr int DEEPEST = 100;                  // quotes, braces and brackets in one another
constexpr std::size_t LONGEST_PATTERN = 1000; // libc's matching takes stack for its parts

bool is_letter(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_';
}
bool is_digit(char c) {
    return c >= '0' && c <= '9';
}
bool in_variable(char c) {
    return is_letter(c) || is_digit(c);
}
bool in_user_name(char c) {
    return in_variable(c) || c == '.' || c == '-';
}

std::optional<std::string> home(const std::string& user) {
    if (const char* own = std::getenv("HOME"); user.empty() && own && *own)
        return own;
    std::vector<char> room(65536);
    passwd entry, *found = nullptr;
    user.empty() ? getpwuid_r(getuid(), &entry, room.data(), room.size(), &found)
                 : getpwnam_r(user.c_str(), &entry, room.data(), room.size(), &found);
    return found ? std::optional<std::string>(found->pw_dir) : std::nullopt;
}

// Everybody has a home folder, also where HOME isn't set, as in a service.
std::optional<std::string> variable(const std::string& name) {
    if (name == "HOME")
        return home("");
    const char* value = std::getenv(name.c_str());
    return value ? std::optional<std::string>(value) : std::nullopt;
}

// Without the shortest or the longest part, at one end, that the pattern fits.
std::string without(const std::string& value, const std::string& pattern, bool at_end,
                    bool longest) {
    for (std::size_t i = 0; i <= value.size(); ++i) {
        const std::size_t length = longest ? value.size() - i : i, kept = value.size() - length;
        const std::string part = at_end ? value.substr(kept) : value.substr(0, length);
        if (fnmatch(pattern.c_str(), part.c_str(), 0) == 0)
            return at_end ? value.substr(0, kept) : value.substr(length);
    }
    return value;
}

// Reads the text from front to back. What is wrong with it is thrown as an Expansion::Error.
class Reader {
public:
    Reader(const std::string& text, bool names_only) : m_text(text), m_names_only(names_only) {}

    std::vector<std::string> words() {
        if (m_names_only && next() == '~')
            read_tilde('\0');
        read('\0', m_names_only);
        end_word();
        return std::move(m_words);
    }

private:
    struct Word {
        std::string text;
        std::string pattern; // the same, with a backslash before what stands for itself
        bool is_there = false;
        bool is_pattern = false;
    };

    // One level deeper while it lives.
    class Level {
    public:
        explicit Level(int& depth) : m_depth(depth) {
            if (m_depth == DEEPEST)
                throw Expansion::syntax;
            ++m_depth;
        }
        Level(const Level&) = delete;
        Level& operator=(const Level&) = delete;
        ~Level() { --m_depth; }

    private:
        int& m_depth;
    };

    char next(std::size_t ahead = 0) const {
        return m_at + ahead < m_text.size() ? m_text[m_at + ahead] : '\0';
    }
    bool take(std::string_view expected) {
        const bool found = std::string_view(m_text).substr(m_at).starts_with(expected);
        m_at += found ? expected.size() : 0;
        return found;
    }
    void expect(std::string_view expected) {
        if (!take(expected))
            throw Expansion::syntax;
    }
    std::string take_while(bool (*belongs)(char)) {
        const std::size_t begin = m_at;
        while (belongs(next()))
            ++m_at;
        return m_text.substr(begin, m_at - begin);
    }

    void add(char c, bool is_quoted) {
        if (m_unused)
            return;
        m_word.is_there = true;
        m_word.text += c;
        const bool special = std::string_view("*?[]\\!^-").find(c) != std::string_view::npos;
        m_word.pattern += special && is_quoted ? std::string("\\") + c : std::string(1, c);
        m_word.is_pattern |= !is_quoted && (c == '*' || c == '?' || c == '[');
    }

    // A value is cut into words at its blanks, unless it stands in quotes.
    void add_value(const std::string& value, bool is_quoted) {
        for (const char c : value)
            if (is_quoted || BLANKS.find(c) == BLANKS.npos)
                add(c, true);
            else
                end_word();
    }

    void end_word() {
        if (m_unused)
            return;
        const Word word = std::exchange(m_word, {});
        if (!word.is_there)
            return;
        const std::size_t before = m_words.size();
        if (glob_t files{}; word.is_pattern && word.pattern.size() <= LONGEST_PATTERN) {
            if (glob(word.pattern.c_str(), 0, nullptr, &files) == 0)
                m_words.insert(m_words.end(), files.gl_pathv, files.gl_pathv + files.gl_pathc);
            globfree(&files);
        }
        if (m_words.size() == before)
            m_words.push_back(word.text);
    }

    // Reads up to the end mark, which is next then.
    void read(char end, bool is_quoted) {
        const Level level(m_depth);
        while (next() != end) {
            if (m_at == m_text.size())
                throw Expansion::syntax;
            const char c = next();
            if (c == '$')
                read_dollar(is_quoted);
            else if (m_names_only)
                add(m_text[m_at++], true);
            else if (c == '\\')
                read_backslash(is_quoted);
            else if (c == '"')
                read_quotes();
            else if (c == '`')
                throw Expansion::command;
            else if (is_quoted)
                add(m_text[m_at++], true);
            else
                read_plain(end);
        }
    }

    void read_backslash(bool is_quoted) {
        const char c = next(1);
        if (m_at + 1 == m_text.size())
            throw Expansion::syntax;
        if (is_quoted && std::string_view("$`\"\\\n").find(c) == std::string_view::npos)
            add('\\', true);
        if (c != '\n')
            add(c, true);
        m_at += 2;
    }

    void read_quotes() {
        ++m_at;
        m_word.is_there |= !m_unused;
        read('"', true);
        ++m_at;
    }

    void read_plain(char end) {
        const char c = next();
        if (c == '~' && !m_word.is_there)
            return read_tilde(end);
        ++m_at;
        if (c == '\'') {
            const std::size_t closing = m_text.find('\'', m_at);
            if (closing == m_text.npos)
                throw Expansion::syntax;
            m_word.is_there |= !m_unused;
            while (m_at < closing)
                add(m_text[m_at++], true);
            ++m_at;
        } else if (c == ' ' || c == '\t') {
            end_word();
        } else if (end == '\0' &&
                   std::string_view("\n|&;<>(){}").find(c) != std::string_view::npos) {
            throw Expansion::bad_character;
        } else {
            add(c, false);
        }
    }

    void read_tilde(char end) {
        const std::size_t begin = m_at++;
        const std::string user = take_while(in_user_name);
        const bool is_whole = next() == '/' || next() == end || (!m_names_only && next() == ' ');
        if (const auto directory = is_whole ? home(user) : std::nullopt)
            return add_value(*directory, true);
        m_at = begin + 1;
        add('~', true);
    }

    void read_dollar(bool is_quoted) {
        ++m_at;
        if (is_letter(next())) {
            if (const auto value = variable(take_while(in_variable)))
                add_value(*value, is_quoted);
        } else if (take("{")) {
            read_braces(is_quoted);
        } else if (!m_names_only && take("((")) {
            const long value = read_sum();
            expect("))");
            add_value(std::to_string(value), is_quoted);
        } else if (!m_names_only && next() == '(') {
            throw Expansion::command;
        } else if (!m_names_only && take("$")) {
            add_value(std::to_string(getpid()), is_quoted);
        } else {
            add('$', true);
        }
    }

    void read_braces(bool is_quoted) {
        const bool asks_length = take("#");
        const std::string name = is_letter(next()) ? take_while(in_variable) : "";
        if (name.empty())
            throw Expansion::syntax;
        const std::optional<std::string> found = variable(name);
        const std::string value = found.value_or("");
        if (asks_length) {
            expect("}");
            return add_value(std::to_string(value.size()), is_quoted);
        }
        if (take("}"))
            return add_value(value, is_quoted);

        const bool empty_counts = !take(":");
        const char operation = next();
        const bool is_missing = !found || (!empty_counts && value.empty());
        if (empty_counts && (operation == '%' || operation == '#'))
            return add_value(shortened(value), is_quoted);
        if (std::string_view("-=+?").find(operation) == std::string_view::npos)
            throw Expansion::syntax;
        ++m_at;
        if (operation == '?' && is_missing && !m_unused)
            throw Expansion::missing_value;
        if (operation != '+' && !is_missing)
            add_value(value, is_quoted);
        // The word behind the operation is read in any case.
        const bool is_wanted = operation != '?' && is_missing != (operation == '+');
        m_unused += !is_wanted;
        read('}', is_quoted);
        m_unused -= !is_wanted;
        ++m_at;
    }

    std::string shortened(const std::string& value) {
        const char operation = m_text[m_at++];
        const bool longest = take(std::string_view(&operation, 1));
        const std::size_t end = m_text.find('}', m_at);
        if (end == m_text.npos || end - m_at > LONGEST_PATTERN)
            throw Expansion::syntax;
        const std::string pattern = m_text.substr(m_at, end - m_at);
        m_at = end + 1;
        return without(value, pattern, operation == '%', longest);
    }

    // Arithmetic wraps around. Without any number it gives 0, as a variable without a value does.
    long read_sum() {
        const Level level(m_depth);
        unsigned long sum = read_product();
        for (;;)
            if (take("+"))
                sum += read_product();
            else if (take("-"))
                sum -= read_product();
            else
                return long(sum);
    }

    long read_product() {
        long product = read_number();
        for (;;)
            if (take("*"))
                product = long((unsigned long)product * (unsigned long)read_number());
            else if (take("/"))
                product = quotient(product, read_number());
            else
                return product;
    }

    long quotient(long dividend, long divisor) const {
        if (divisor == 0 && !m_unused)
            throw Expansion::syntax;
        return divisor == 0    ? 0
               : divisor == -1 ? long(-(unsigned long)dividend)
                               : dividend / divisor;
    }

    long read_number() {
        bool is_negative = false;
        for (; BLANKS.find(next()) != BLANKS.npos || next() == '+' || next() == '-'; ++m_at)
            is_negative ^= next() == '-';
        unsigned long number = 0;
        if (take("(")) {
            number = read_sum();
            expect(")");
        } else if (next() == '$') {
            Word outside = std::exchange(m_word, {});
            read_dollar(true);
            const std::string value = std::exchange(m_word, std::move(outside)).text;
            char* end;
            number = std::strtol(value.c_str(), &end, 0);
            if (*end)
                throw Expansion::syntax;
        } else {
            const char* begin = m_text.c_str() + m_at;
            char* end;
            number = std::strtol(begin, &end, 0);
            m_at += end - begin;
        }
        while (BLANKS.find(next()) != BLANKS.npos)
            ++m_at;
        return long(is_negative ? -number : number);
    }

    const std::string& m_text;
    const bool m_names_only;
    std::size_t m_at = 0;
    int m_depth = 0;
    int m_unused = 0; // above 0 while what is read isn't wanted
    Word m_word;
    std::vector<std::string> m_words;
};

Expansion expansion(const std::string& text, bool names_only) {
    try {
        return {Expansion::none, Reader(text, names_only).words()};
    } catch (Expansion::Error error) {
        return {error, {}};
    }
}

} // namespace

Expansion expand(const std::string& text) {
    return expansion(text, false);
}

Expansion expand_names(const std::string& text) {
    return expansion(text, true);
}

} // namespace gorv::str
