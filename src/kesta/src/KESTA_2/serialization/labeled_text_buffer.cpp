#include "KESTA_2/serialization/labeled_text_buffer.h"

#include <stdexcept>

namespace KESTA_2_18::serialization {

struct labeled_text_buffer::entry {
    labeled_text_buffer group;
    types::variant value;
};

namespace {

// Every level of groups holds a copy of its text while it is read, so a short text
// could otherwise take all memory and the stack.
constexpr int deepest_group = 100;

std::string trimmed(const std::string& label) {
    const char* const blanks = " \n\r\t";
    const std::size_t begin = label.find_first_not_of(blanks);
    if (begin == label.npos)
        return "";
    return label.substr(begin, label.find_last_not_of(blanks) + 1 - begin);
}

// An empty label would end the text form.
std::string checked(const std::string& label) {
    const std::string stored = trimmed(label);
    if (stored.empty())
        throw std::invalid_argument("a label needs more than white space");
    return stored;
}

} // namespace

labeled_text_buffer::labeled_text_buffer() = default;
labeled_text_buffer::labeled_text_buffer(const labeled_text_buffer& other) = default;
labeled_text_buffer::~labeled_text_buffer() = default;

labeled_text_buffer::labeled_text_buffer(const std::string& text) {
    parse(text, deepest_group);
}

labeled_text_buffer& labeled_text_buffer::assign(const std::string& text) {
    parse(text, deepest_group);
    return *this;
}

labeled_text_buffer& labeled_text_buffer::assign(const char* data, int length) {
    return assign(std::string(data, length));
}

labeled_text_buffer& labeled_text_buffer::assign(const labeled_serialize_buffer& other) {
    return assign(other.as_str());
}

labeled_text_buffer& labeled_text_buffer::assign(const labeled_text_buffer& other) {
    auto entries = other.m_entries; // first, because the other may be a group in here
    m_entries.swap(entries);
    return *this;
}

void labeled_text_buffer::parse(const std::string& text, int levels) {
    const serialize_text_buf strings(text);
    m_entries.clear();
    while (!strings.at_end()) {
        const std::string label = strings.read_string();
        if (label.empty())
            return;
        const std::string content = strings.read_string();
        if (!label.ends_with(' '))
            add_value(label, content);
        else if (levels > 0)
            create_group(label).parse(content, levels - 1);
        else
            throw std::out_of_range("too many groups in one another");
    }
}

const std::string& labeled_text_buffer::as_str() const {
    m_scratch.assign("");
    for (const auto& [label, entry] : m_entries) {
        if (entry.group.is_empty() || entry.value != types::nil) {
            m_scratch.append_string(label);
            m_scratch.append_string(entry.value.as_string());
        }
        if (!entry.group.is_empty()) {
            m_scratch.append_string(label + " ");
            m_scratch.append_string(entry.group.as_str());
        }
    }
    return m_scratch.as_str();
}

void labeled_text_buffer::overlay(const labeled_text_buffer& other) {
    labeled_text_buffer copy(other);
    take_over(copy);
}

void labeled_text_buffer::take_over(labeled_text_buffer& other) {
    m_entries.merge(other.m_entries); // leaves those whose label is here already
    for (auto& [label, entry] : other.m_entries) {
        auto& mine = m_entries.at(label);
        if (entry.group.is_empty() || entry.value != types::nil)
            mine.value = entry.value;
        mine.group.take_over(entry.group);
    }
}

bool labeled_text_buffer::add_value(const std::string& label, const types::variant& value) {
    types::variant& stored = m_entries[checked(label)].value;
    const bool replaced = stored != types::nil;
    stored = value;
    return replaced;
}

labeled_text_buffer& labeled_text_buffer::create_group(const std::string& label) {
    labeled_text_buffer& group = m_entries[checked(label)].group;
    group.m_entries.clear();
    return group;
}

bool labeled_text_buffer::has_label(const std::string& label) const {
    return m_entries.contains(label);
}

bool labeled_text_buffer::has_value(const std::string& label) const {
    return retrieve_value(label) != types::nil;
}

bool labeled_text_buffer::has_group(const std::string& label) const {
    const labeled_text_buffer* group = retrieve_group(label);
    return group && !group->is_empty();
}

bool labeled_text_buffer::is_empty() const {
    return m_entries.empty();
}

types::variant labeled_text_buffer::retrieve_value(const std::string& label) const {
    const auto found = m_entries.find(label);
    return found == m_entries.end() ? types::variant() : found->second.value;
}

const labeled_text_buffer* labeled_text_buffer::retrieve_group(const std::string& label) const {
    const auto found = m_entries.find(label);
    return found == m_entries.end() ? nullptr : &found->second.group;
}

labeled_text_buffer* labeled_text_buffer::retrieve_group(const std::string& label) {
    const auto found = m_entries.find(label);
    return found == m_entries.end() ? nullptr : &found->second.group;
}

labeled_text_buffer* labeled_text_buffer::create() const {
    return generic::abilities::create_dynamic<labeled_text_buffer>();
}

labeled_text_buffer* labeled_text_buffer::clone() const {
    return generic::abilities::create_dynamic<labeled_text_buffer>(*this);
}

} // namespace KESTA_2_18::serialization
