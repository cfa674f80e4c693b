#include "KESTA_2/i18n/format_value.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <functional>
#include <limits>
#include <locale>
#include <optional>
#include <sstream>
#include <string_view>
#include <type_traits>

#include "KESTA_2/strings/utilities.h"

namespace KESTA_2_18::i18n {

using strings::ustring8;

namespace {

// What a formatter answers when it can't do as asked; a slot then reads "?invalid?".
constexpr const char* failure = "-0";

constexpr int unknown_unit = -1000;

// Exponents of 1000 from -6 to 8.
constexpr int smallest_exponent = -6;
constexpr std::array<const char*, 15> metric_names{"atto",  "femto", "pico", "nano",  "micro",
                                                   "milli", "",      "kilo", "mega",  "giga",
                                                   "tera",  "peta",  "exa",  "zetta", "yotta"};
constexpr std::array<const char*, 15> metric_symbols{"a", "f", "p", "n", "mc", "m", "", "k",
                                                     "M", "G", "T", "P", "E",  "Z", "Y"};
constexpr int largest_automatic_exponent = 4;

constexpr std::array<const char*, 9> memory_units{"B",  "KB", "MB", "GB", "TB",
                                                  "PB", "EB", "ZB", "YB"};

// Words in options may be cut short, down to nothing.
bool abbreviates(std::string_view word, std::string_view keyword) {
    return keyword.starts_with(word);
}

// Takes the value of one option into its setting. False if the word is no such value.
using option_reader = std::function<bool(const ustring8& word)>;

struct option {
    const char* keyword;
    option_reader read;
};

// The first entry whose keyword the word stands for, or null.
template <class Entries>
const typename Entries::value_type* find_keyword(std::string_view word, const Entries& entries) {
    const auto found = std::ranges::find_if(
        entries, [word](const auto& entry) { return abbreviates(word, entry.keyword); });
    return found == entries.end() ? nullptr : &*found;
}

// False as soon as anything is wrong.
bool read_options(const ustring8& text, std::initializer_list<option> options) {
    const std::vector<ustring8> words = strings::split_string(text, "\1");
    if (words.size() % 2 != 0)
        return false;
    for (std::size_t i = 0; i < words.size(); i += 2) {
        const option* named = find_keyword(words[i], options);
        if (!named || !named->read(words[i + 1]))
            return false;
    }
    return true;
}

// Refuses texts of a length that nobody reads: streams write numbers on the stack.
option_reader size_into(int& size) {
    return [&size](const ustring8& word) {
        size = static_cast<std::int32_t>(std::atol(word.c_str()));
        return size <= 1000;
    };
}

option_reader truth_into(bool& truth) {
    return [&truth](const ustring8& word) {
        truth = abbreviates(word, "true");
        return truth || abbreviates(word, "false");
    };
}

// `Unit` is an int, or an optional one.
template <class Unit>
option_reader metric_unit_into(Unit& unit) {
    return [&unit](const ustring8& word) {
        unit = _private::thousands(word);
        return unit != unknown_unit;
    };
}

ustring8 write_double(double value, int precision, int width) {
    const auto write = [&](std::ios_base& (*notation)(std::ios_base&)) {
        std::ostringstream out;
        out.imbue(std::locale::classic());
        out.precision(precision);
        out.width(width);
        out << notation << value;
        return out.str();
    };
    std::string text = write(std::fixed);
    if (width > 0 && text.size() > static_cast<std::size_t>(width))
        text = write(std::scientific).substr(0, width);
    return text;
}

// Brings the value from `unit` to the target, or, without one, upwards until up to three
// digits stand before the point or `last` is reached. False when it no longer fits.
template <class Number>
bool scale(Number& value, int& unit, std::optional<int> target, int last) {
    if (!target) {
        for (; value >= 1000 && unit < last; ++unit)
            value /= 1000;
        return true;
    }
    for (; unit < *target; ++unit)
        value /= 1000;
    for (; unit > *target; --unit) {
        if constexpr (std::is_integral_v<Number>) {
            if (__builtin_mul_overflow(value, Number{1000}, &value))
                return false;
        } else {
            value *= 1000;
        }
    }
    return true;
}

struct quantity_format {
    int unit = 0;
    std::optional<int> target;
    int last_unit = 0;
    int precision = 0;
    int width = 0;
};

// The number, and its unit in `format.unit`.
template <class Whole>
ustring8 write_quantity(Whole whole, double real, quantity_format& format) {
    if (format.precision == 0)
        return scale(whole, format.unit, format.target, format.last_unit) ? std::to_string(whole)
                                                                          : failure;
    scale(real, format.unit, format.target, format.last_unit);
    return write_double(real, format.precision, format.width);
}

struct number_base {
    const char* keyword;
    bool grouped;
    int digit_bits; // 0 for decimal
    const char* prefix;
    const char* suffix;
};

constexpr std::array<number_base, 6> bases{{{"dec", false, 0, "", ""},
                                            {"default", false, 0, "", ""},
                                            {"spaced_dec", true, 0, "", ""},
                                            {"hex", false, 4, "0x", ""},
                                            {"oct", false, 3, "o", ""},
                                            {"bin", false, 1, "", "b"}}};

// The digits of the value in a base of so many bits: no fewer than `least`, and a
// multiple of `multiple`. Negative values come as their two's complement.
std::string binary_digits(std::int64_t value, int digit_bits, int least, int multiple) {
    const int sign = value < 0 ? 1 : 0;
    int digits = 1;
    while ((value >> std::min(digits * digit_bits - sign, 63)) != -sign)
        ++digits;
    digits = std::max(digits, least);
    digits = (digits + multiple - 1) / multiple * multiple;

    std::string text(digits, '0');
    for (auto digit = text.rbegin(); digit != text.rend(); ++digit, value >>= digit_bits)
        *digit = "0123456789abcdef"[value & ((1 << digit_bits) - 1)];
    return text;
}

struct time_unit {
    int seconds;
    const char* name;
    const char* symbol;
};
constexpr std::array<time_unit, 3> time_units{
    {{86400, " dy ", "d "}, {3600, " hr ", "h "}, {60, " min ", "m "}}};

std::string grouped(std::string digits) {
    const int first = digits.starts_with('-') ? 1 : 0;
    for (int at = static_cast<int>(digits.size()) - 3; at > first; at -= 3)
        digits.insert(at, " ");
    return digits;
}

} // namespace

namespace _private {

ustring8 format_int(std::int64_t value, const ustring8& options) {
    number_base format = bases[0];
    int width = 0;
    const auto read_base = [&](const ustring8& word) {
        const number_base* base = find_keyword(word, bases);
        if (base)
            format = *base;
        return base != nullptr;
    };
    if (!read_options(options, {{"base", read_base}, {"fieldsize", size_into(width)}}))
        return failure;

    if (format.digit_bits == 0) {
        std::string digits = std::to_string(value);
        if (format.grouped)
            digits = grouped(digits);
        return width > 0 && digits.size() > static_cast<std::size_t>(width) ? failure : digits;
    }

    const std::string_view prefix = format.prefix, suffix = format.suffix;
    const int room = width > 0 ? width - static_cast<int>(prefix.size() + suffix.size()) : 0;
    // Without a width, hexadecimal digits come in fours.
    const int multiple = width <= 0 && format.digit_bits == 4 ? 4 : 1;
    const std::string digits = binary_digits(value, format.digit_bits, room, multiple);
    if (width > 0 && static_cast<int>(digits.size()) > room)
        return failure;
    return std::string(prefix) + digits + std::string(suffix);
}

ustring8 format_double(double value, const ustring8& options) {
    int precision = 2;
    int width = 0;
    if (!read_options(options,
                      {{"precision", size_into(precision)}, {"fieldsize", size_into(width)}}))
        return failure;
    return write_double(value, precision, width);
}

ustring8 format_duration(double seconds, const ustring8& options) {
    int precision = 2;
    bool short_form = false;
    if (!read_options(
            options, {{"precision", size_into(precision)}, {"short_form", truth_into(short_form)}}))
        return failure;
    if (!(std::abs(seconds) < static_cast<double>(std::numeric_limits<std::int64_t>::max())))
        return failure;

    std::string text;
    for (const time_unit& unit : time_units) {
        const std::int64_t count = static_cast<std::int64_t>(seconds) / unit.seconds;
        seconds -= static_cast<double>(count * unit.seconds);
        if (count != 0 || !text.empty())
            text += std::to_string(count) + (short_form ? unit.symbol : unit.name);
    }
    return text + write_double(seconds, precision, 0) + (short_form ? "s" : " sec");
}

ustring8 format_memory(types::variant value, const ustring8& options, ustring8& unit) {
    unit.clear();
    quantity_format format;
    format.last_unit = memory_units.size() - 1;
    const auto read_target = [&](const ustring8& word) {
        format.target = abbreviates(word, "any") ? 0 : mem_prefix_index(word);
        return format.target >= 0;
    };
    const auto read_base = [&](const ustring8& word) {
        format.unit = word == "default" ? 0 : mem_prefix_index(word);
        return format.unit >= 0;
    };
    if (!read_options(options, {{"target_unit", read_target},
                                {"base_unit", read_base},
                                {"precision", size_into(format.precision)},
                                {"fieldsize", size_into(format.width)}}))
        return failure;

    const ustring8 text = write_quantity(value.as_uint64(), value.as_double(), format);
    if (text != failure)
        unit = memory_units[format.unit];
    return text;
}

ustring8 format_metric(types::variant value, const ustring8& options, ustring8& unit) {
    unit.clear();
    quantity_format format;
    format.last_unit = largest_automatic_exponent;
    format.precision = 3;
    bool short_form = true;
    if (!read_options(options, {{"base_unit", metric_unit_into(format.unit)},
                                {"target_unit", metric_unit_into(format.target)},
                                {"short_form", truth_into(short_form)},
                                {"precision", size_into(format.precision)},
                                {"fieldsize", size_into(format.width)}}))
        return failure;

    const ustring8 text = write_quantity(value.as_int64(), value.as_double(), format);
    if (text != failure)
        unit = (short_form ? metric_symbols : metric_names)[format.unit - smallest_exponent];
    return text;
}

int mem_prefix_index(const ustring8& unit) {
    const auto found =
        std::find(memory_units.begin(), memory_units.end(), std::string_view(unit).substr(0, 2));
    return found == memory_units.end() ? -1 : static_cast<int>(found - memory_units.begin());
}

int thousands(const ustring8& symbol) {
    if (abbreviates(symbol, "base"))
        return 0;
    const auto found = std::find(metric_symbols.begin(), metric_symbols.end(), symbol);
    return found == metric_symbols.end()
               ? unknown_unit
               : static_cast<int>(found - metric_symbols.begin()) + smallest_exponent;
}

} // namespace _private

ustring8 format_value(message_item::type_t type, types::variant value, const ustring8& slot_text) {
    const std::size_t name_end = slot_text.find('\1');
    const ustring8 options = name_end == slot_text.npos ? "" : slot_text.substr(name_end + 1);
    ustring8 number, unit;
    switch (type) {
    case message_item::integer:
        return _private::format_int(value.as_int64(), options);
    case message_item::real:
        return _private::format_double(value.as_double(), options);
    case message_item::duration:
        return _private::format_duration(value.as_double(), options);
    case message_item::memory:
    case message_item::memory_unit:
        number = _private::format_memory(value, options, unit);
        return type == message_item::memory || number == failure ? number : unit;
    case message_item::metric:
    case message_item::metric_unit:
        number = _private::format_metric(value, options, unit);
        return type == message_item::metric || number == failure ? number : unit;
    default:
        return {};
    }
}

} // namespace KESTA_2_18::i18n
