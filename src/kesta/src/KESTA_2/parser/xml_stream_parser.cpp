#include "KESTA_2/parser/xml_stream_parser.h"

#include <algorithm>
#include <fstream>

#include "KESTA_2/parser/characters.h"

namespace KESTA_2_18::parser {

using strings::ustring8;

namespace {

constexpr std::size_t window_size = 65536;
constexpr std::size_t smallest_file = 50; // with less there can't be much behind the header
constexpr std::size_t nodes_ahead = 100;

} // namespace

xml_stream_parser::xml_stream_parser(const strings::utf8_text& path, unsigned int max_depth)
    : m_file_name(path), m_max_depth(max_depth) {
    if (!std::ifstream(m_file_name))
        m_error = file_open_failed;
}

const xml_stream_parser::error_type& xml_stream_parser::parse() {
    if (m_error == document_complete || m_error >= internal_error)
        return m_error;
    if (m_parse_allowed)
        do_parse();
    else
        m_error = recover_needed;
    return m_error;
}

// Adds what the file holds behind the loaded bytes, as far as there is room, and
// returns how much that was. A restart point that stays where it is thus limits the
// length of everything that is read in one go.
std::size_t xml_stream_parser::load() {
    if (m_error == document_complete)
        return 0;
    std::ifstream file(m_file_name, std::ios::binary);
    if (!file) {
        m_error = file_open_failed;
        return 0;
    }
    m_buffer.erase(0, m_mark);
    m_cur -= m_mark;
    m_mark = 0;

    const std::size_t kept = m_buffer.size();
    m_buffer.resize(window_size);
    file.seekg(m_read_offset);
    file.read(m_buffer.data() + kept, window_size - kept);
    const std::size_t added = file.gcount();
    m_buffer.resize(kept + added);
    m_read_offset += added;
    if (added > 0)
        m_error = no_error;
    return added;
}

void xml_stream_parser::do_parse() {
    while (!is_ahead(nodes_ahead)) {
        parse_next();
        if (m_error > need_more_data || load() == 0)
            return;
    }
}

bool xml_stream_parser::is_ahead(std::size_t nodes) const {
    return m_nodes.size() >= nodes && m_nodes.front().m_complete &&
           std::next(m_nodes.begin())->m_complete;
}

void xml_stream_parser::parse_header() {
    if (m_buffer.size() < smallest_file)
        throw need_more_data;
    if (m_buffer[3] == '<') // behind a byte-order mark
        m_cur = 3;
    skip_whitespace();
    const std::string_view start = "<?xml";
    const std::string_view text = rest();
    const bool begun = text.starts_with(start) || start.starts_with(text);
    // It ends with "?>" or with ">" alone.
    const std::size_t end = text.find_first_of("?>", start.size());
    const std::size_t behind = end == text.npos ? end : end + (text[end] == '?' ? 2 : 1);
    const bool ended = behind <= text.size();
    if (!begun || (!ended && m_buffer.size() == window_size))
        throw not_xml;
    if (!ended)
        throw need_more_data;
    m_cur += behind;
    skip_whitespace();
    m_header_done = true;
}

// Reads what is loaded. The restart point follows behind each construct, so that one
// which fails or isn't all there is read again from its start.
void xml_stream_parser::parse_next() {
    m_error = no_error;
    m_cur = m_mark;
    m_line = m_mark_line;
    try {
        if (!m_header_done)
            parse_header();
        if (m_in_comment)
            finish_comment();
        set_mark();
        while (m_cur < m_buffer.size() && m_error != document_complete) {
            const bool at_start_tag =
                rest().size() > 1 && rest()[0] == '<' && rest()[1] != '/' && rest()[1] != '!';
            if (at_start_tag && is_ahead(nodes_ahead + 1))
                return;
            parse_construct();
            set_mark();
        }
    } catch (error_type error) {
        m_error = error;
    } catch (...) {
        m_error = internal_error;
        throw;
    }
}

void xml_stream_parser::set_mark() {
    m_mark = m_cur;
    m_mark_line = m_line;
}

void xml_stream_parser::parse_construct() {
    const char byte = rest().front();
    if (is_white_space(byte))
        skip_whitespace();
    else if (byte == '>')
        parse_tag_end();
    else if (m_end_tag_pending)
        throw syntax_error;
    else if (byte == '<')
        parse_markup();
    else if (!m_in_tag)
        parse_text();
    else if (byte == '/')
        parse_empty_element_end();
    else
        parse_attribute();
}

void xml_stream_parser::parse_markup() {
    if (m_in_tag)
        throw syntax_error;
    if (rest().size() < 2)
        throw need_more_data;
    if (rest()[1] == '/') {
        parse_end_tag();
    } else if (rest()[1] != '!') {
        parse_start_tag();
    } else if (rest().size() < 4) {
        throw need_more_data;
    } else if (rest().starts_with("<!--")) {
        m_cur += 4;
        finish_comment();
    } else {
        ++m_cur; // "<!" alone is nothing special
        parse_text();
    }
}

void xml_stream_parser::parse_start_tag() {
    ++m_cur;
    const ustring8 name = parse_name();
    if (name.empty())
        throw syntax_error;
    new_node(name);
    m_in_tag = true;
}

void xml_stream_parser::parse_end_tag() {
    m_cur += 2;
    const ustring8 name = parse_name();
    if (name.empty())
        throw syntax_error;
    if (m_open_nodes.empty() || m_open_nodes.back().name != name)
        throw mismatched_end_tag;
    close_tag();
}

// The "/" of "/>". The ">" is then that of an end tag.
void xml_stream_parser::parse_empty_element_end() {
    if (rest().size() < 2)
        throw need_more_data;
    if (rest()[1] != '>')
        throw syntax_error;
    ++m_cur;
    m_in_tag = false;
    m_open_nodes.back().start->m_complete = true;
    close_tag();
}

void xml_stream_parser::parse_tag_end() {
    if (m_in_tag) {
        m_in_tag = false;
        // A record waits for its content.
        m_open_nodes.back().start->m_complete = m_open_nodes.back().is_path;
    } else if (m_end_tag_pending) {
        m_end_tag_pending = false;
        if (m_finished)
            m_error = document_complete;
    } else {
        throw syntax_error;
    }
    ++m_cur;
}

void xml_stream_parser::parse_attribute() {
    const ustring8 name = parse_name();
    if (rest().front() != '=')
        throw missing_equal_sign;
    if (name.empty())
        throw syntax_error;
    ++m_cur;
    const ustring8 value = parse_attrib_value();
    if (!m_attribute_names.insert(name).second)
        throw duplicate_attribute;
    m_open_nodes.back().start->m_attributes.emplace_back(name, value);
}

void xml_stream_parser::parse_text() {
    ustring8 text;
    while (!rest().empty() && rest().front() != '<')
        text += rest().front() == '&' ? parse_entity() : m_buffer[m_cur++];
    if (rest().empty())
        throw need_more_data;
    if (m_open_nodes.size() < 2)
        throw syntax_error;
    if (node* start = m_open_nodes.back().start)
        start->m_text = text;
}

// Reads up to and with "-->". A comment may be longer than what is loaded, so the
// restart point moves along in it.
void xml_stream_parser::finish_comment() {
    for (; rest().size() > 3; ++m_cur) {
        if (rest().starts_with("--")) {
            if (rest()[2] != '>')
                throw syntax_error;
            m_cur += 3;
            m_in_comment = false;
            return;
        }
        m_line += rest().front() == '\n';
    }
    m_in_comment = true;
    set_mark();
    throw need_more_data;
}

void xml_stream_parser::skip_whitespace() {
    for (; !rest().empty() && is_white_space(rest().front()); ++m_cur)
        m_line += rest().front() == '\n';
}

// Empty if something else than a name follows.
ustring8 xml_stream_parser::parse_name() {
    skip_whitespace();
    const std::size_t begin = m_cur;
    while (!rest().empty() && (is_name_character(rest().front()) ||
                               static_cast<unsigned char>(rest().front()) >= 0x80))
        ++m_cur;
    if (rest().empty())
        throw need_more_data;
    return m_buffer.substr(begin, m_cur - begin);
}

ustring8 xml_stream_parser::parse_attrib_value() {
    skip_whitespace();
    if (rest().empty())
        throw need_more_data;
    const char quote = m_buffer[m_cur++];
    if (quote != '"' && quote != '\'')
        throw missing_quote;
    ustring8 value;
    while (!rest().empty() && rest().front() != quote) {
        if (rest().front() == '<')
            throw syntax_error;
        value += rest().front() == '&' ? parse_entity() : m_buffer[m_cur++];
    }
    if (rest().empty())
        throw need_more_data;
    ++m_cur;
    return value;
}

char xml_stream_parser::parse_entity() {
    const std::string_view text = rest();
    if (text.size() < 5)
        throw need_more_data;
    if (text.starts_with("&#")) {
        const numeric_reference reference(text);
        if (reference.end == text.size())
            throw need_more_data;
        if (text[reference.end] != ';')
            throw syntax_error;
        m_cur += reference.end + 1;
        return reference.character;
    }
    for (const named_reference& reference : named_references) {
        if (text.starts_with(reference.text)) {
            m_cur += reference.text.size();
            return reference.character;
        }
        if (reference.text.starts_with(text))
            throw need_more_data;
    }
    throw syntax_error;
}

void xml_stream_parser::new_node(const ustring8& name) {
    const std::size_t depth = path_depth();
    const bool is_path = depth < m_max_depth && name != "include";
    if (is_path && m_root.empty())
        m_root = name;
    const std::uint64_t parent = m_open_nodes.empty() ? 0 : m_open_nodes.back().id;
    m_nodes.push_back({node::opened, false, name, m_line, m_next_id, parent, {}, {}});
    m_open_nodes.push_back({name, m_next_id++, is_path, depth + is_path, &m_nodes.back()});
    m_attribute_names.clear();
}

void xml_stream_parser::close_tag() {
    const open_element element = m_open_nodes.back();
    if (element.is_path) {
        m_finished = element.path_depth == 1;
        m_nodes.push_back({m_finished ? node::root_closed : node::closed,
                           true,
                           element.name,
                           m_line,
                           element.path_depth,
                           0,
                           {},
                           {}});
    } else if (element.start) {
        element.start->m_type = node::closed;
        element.start->m_complete = true;
    }
    m_open_nodes.pop_back();
    m_attribute_names.clear();
    m_end_tag_pending = true;
}

std::size_t xml_stream_parser::path_depth() const {
    return m_open_nodes.empty() ? 0 : m_open_nodes.back().path_depth;
}

const xml_stream_parser::error_type& xml_stream_parser::recover(const std::list<ustring8>& names) {
    if (m_error == document_complete || m_error >= internal_error)
        return m_error;
    m_error = m_root.empty() ? internal_error : recover_needed;
    if (m_root.empty() || names.empty())
        return m_error;

    m_parse_allowed = m_in_tag = m_end_tag_pending = m_in_comment = false;
    m_attribute_names.clear();
    while (!m_open_nodes.empty() && !m_open_nodes.back().is_path)
        m_open_nodes.pop_back();
    for (open_element& element : m_open_nodes)
        element.start = nullptr;
    m_nodes.clear();

    do {
        try {
            find_start_tag(names);
            m_parse_allowed = true;
            m_error = no_error;
            return m_error;
        } catch (error_type) {
            m_cur = m_mark;
            m_line = m_mark_line;
        }
    } while (load() > 0);
    m_error = recover_needed;
    return m_error;
}

// Moves the restart point to the next start tag with one of the names. If the loaded
// bytes end before its name does, the point stays on that tag.
void xml_stream_parser::find_start_tag(const std::list<ustring8>& names) {
    ustring8 name;
    do {
        for (; !rest().empty() && rest().front() != '<'; ++m_cur)
            m_line += rest().front() == '\n';
        set_mark();
        if (rest().empty())
            throw need_more_data;
        ++m_cur;
        name = parse_name();
    } while (std::ranges::find(names, name) == names.end());
    m_cur = m_mark;
    m_line = m_mark_line;
}

xml_stream_parser::node& xml_stream_parser::node_queue_front() {
    if (node_queue_empty())
        throw EmptyNodeQueue();
    return m_nodes.front();
}

xml_stream_parser::node xml_stream_parser::node_queue_pop() {
    node taken = std::move(node_queue_front());
    // Nodes leave in the order in which their elements were opened.
    const auto oldest = std::ranges::partition_point(
        m_open_nodes, [](const open_element& element) { return !element.start; });
    if (oldest != m_open_nodes.end() && oldest->start == &m_nodes.front())
        oldest->start = nullptr;
    m_nodes.pop_front();
    if (m_error <= need_more_data && node_queue_empty())
        do_parse();
    return taken;
}

bool xml_stream_parser::node_queue_empty() const {
    return m_nodes.empty() || !m_nodes.front().m_complete;
}

std::size_t xml_stream_parser::node_queue_size() const {
    return std::distance(m_nodes.begin(), std::ranges::find(m_nodes, false, &node::m_complete));
}

std::int64_t xml_stream_parser::parse_offset() const {
    return m_read_offset - std::int64_t(m_buffer.size() - m_mark);
}

std::int64_t xml_stream_parser::file_length() const {
    std::ifstream file(m_file_name, std::ios::binary | std::ios::ate);
    return file ? std::int64_t(file.tellg()) : 0;
}

} // namespace KESTA_2_18::parser
