#include "KESTA_2/generic/varg_list.h"

#include <algorithm>

namespace KESTA_2_18::generic {

const argument varg_list::nil_argument;

argument& argument::assign(const strings::ustring8& name, const types::variant& value) {
    return *this = argument(name, value);
}

argument& argument::assign(const types::variant& value) {
    m_value = value;
    return *this;
}

bool varg_list::push_back(const argument& argument) {
    if (argument.has_name() && has_argument(argument.name()))
        return false;
    m_args.push_back(argument);
    return true;
}

bool varg_list::push_back(const strings::ustring8& name, const types::variant& value) {
    return push_back(argument(name, value));
}

bool varg_list::append_unless_nil(const argument& argument) {
    if (argument == types::nil)
        return false;
    push_back(argument);
    return true;
}

varg_list::const_iterator varg_list::find(const strings::ustring8& name) const {
    return std::find_if(begin(), end(), [&](const argument& a) { return a.name() == name; });
}

varg_list::iterator varg_list::find(const strings::ustring8& name) {
    return begin() + (std::as_const(*this).find(name) - m_args.cbegin());
}

const argument& varg_list::at(const strings::ustring8& name) const {
    const auto found = find(name);
    return found == end() ? nil_argument : *found;
}

void varg_list::erase(types::index_t position) {
    if (position < count())
        m_args.erase(begin() + position);
}

void varg_list::erase(const strings::ustring8& name) {
    const auto found = find(name);
    if (found != end())
        m_args.erase(found);
}

} // namespace KESTA_2_18::generic
