// Arguments in order, each with or without a name, and no name twice: the values of
// a message or of an option.

#pragma once

#include <concepts>
#include <cstdint>
#include <vector>

#include "KESTA_2/strings/ustring8.h"
#include "KESTA_2/types/nil.h"
#include "KESTA_2/types/variant.h"

namespace KESTA_2_18::types {

using index_t = std::uint64_t;
using count_t = std::uint64_t;

} // namespace KESTA_2_18::types

namespace KESTA_2_18::generic {

class argument {
public:
    argument() = default;
    argument(const types::nil_t&) {}
    argument(const types::variant& value) : m_value(value) {}
    argument(const strings::ustring8& name, const types::variant& value)
        : m_name(name), m_value(value) {}
    // Anything that a variant can hold.
    template <std::convertible_to<types::variant> T>
    argument(const T& value) : m_value(value) {}

    // An empty name is no name.
    const strings::ustring8& name() const { return m_name; }
    const strings::ustring8& name(const strings::ustring8& name) { return m_name = name; }
    bool has_name() const { return !m_name.empty(); }
    const types::variant& value() const { return m_value; }
    const types::variant& value(const types::variant& value) { return m_value = value; }

    // Without a name and with the value nil.
    bool equal(const types::nil_t& nil) const { return !has_name() && m_value == nil; }
    bool operator==(const types::nil_t& nil) const { return equal(nil); }

    argument& assign(const strings::ustring8& name, const types::variant& value);
    argument& assign(const argument& other) { return *this = other; }
    // A value alone leaves the name as it is.
    argument& assign(const types::variant& value);
    argument& operator=(const types::variant& value) { return assign(value); }

private:
    strings::ustring8 m_name;
    types::variant m_value;
};

class varg_list {
public:
    using arg_list_type = std::vector<argument>;
    using value_type = arg_list_type::value_type;
    using iterator = arg_list_type::iterator;
    using const_iterator = arg_list_type::const_iterator;

    // What looking up a missing name gives.
    static const argument nil_argument;

    varg_list() = default;
    // Appends up to the first nil argument; whatever follows it is left out.
    template <std::convertible_to<argument>... Rest>
    explicit varg_list(const argument& first, const Rest&... rest) {
        (append_unless_nil(first) && ... && append_unless_nil(rest));
    }

    varg_list& assign(const varg_list& other) { return *this = other; }

    // False, and nothing changes, when the name is already there.
    bool push_back(const argument& argument);
    bool push_back(const strings::ustring8& name, const types::variant& value);

    bool has_argument(const strings::ustring8& name) const { return find(name) != end(); }
    iterator find(const strings::ustring8& name);
    const_iterator find(const strings::ustring8& name) const;

    // By name: nil_argument when there is none. By position: std::out_of_range.
    const argument& at(const strings::ustring8& name) const;
    const argument& at(types::index_t position) const { return m_args.at(position); }
    argument& at(types::index_t position) { return m_args.at(position); }
    const argument& operator[](const strings::ustring8& name) const { return at(name); }
    const argument& operator[](types::index_t position) const { return at(position); }
    argument& operator[](types::index_t position) { return at(position); }

    types::count_t count() const { return m_args.size(); }
    bool empty() const { return m_args.empty(); }
    bool equal(const types::nil_t&) const { return empty(); }
    bool operator==(const types::nil_t&) const { return empty(); }

    iterator begin() { return m_args.begin(); }
    iterator end() { return m_args.end(); }
    const_iterator begin() const { return m_args.begin(); }
    const_iterator end() const { return m_args.end(); }

    // Erasing what isn't there does nothing.
    void erase(iterator position) { m_args.erase(position); }
    void erase(iterator first, iterator last) { m_args.erase(first, last); }
    void erase(types::index_t position);
    void erase(const strings::ustring8& name);
    void erase() { m_args.clear(); }
    void clear() { m_args.clear(); }

private:
    bool append_unless_nil(const argument& argument);

    arg_list_type m_args;
};

} // namespace KESTA_2_18::generic
