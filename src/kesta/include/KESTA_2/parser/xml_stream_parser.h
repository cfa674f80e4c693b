// Reads an XML file piece by piece, also one that is still being written. It never
// holds more than 64 KiB of the file, nor the file open.
//
//     xml_stream_parser parser("log.xml", 1);
//     for (parser.parse(); !parser.node_queue_empty(); parser.parse())
//         use(parser.node_queue_pop());
//
// Elements down to the given depth are the path: each gives one node where it starts
// and one where it ends. An element below them, or one named "include", is a record:
// it gives one node with its attributes and its text. Text is read from the root's
// children down; there are no document types and no CDATA sections.
//
// No program here uses it.

#pragma once

#include <concepts>
#include <cstdint>
#include <exception>
#include <list>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "KESTA_2/strings/utf8_text.h"

namespace KESTA_2_18::parser {

class xml_stream_parser {
public:
    enum error_type {
        no_error = 0,
        need_more_data = 1, // the file ends inside something: try again when it has grown
        recover_needed = 2, // recover() has found nothing yet
        document_complete = 3,
        // After these, recover() goes on behind the fault.
        mismatched_end_tag = 4,
        duplicate_attribute = 5,
        syntax_error = 6,
        missing_quote = 7,
        missing_equal_sign = 9,
        // These are final.
        internal_error = 10,
        file_open_failed = 11,
        not_xml = 12,
    };

    struct node {
        // What m_type holds: a path element starts (or a record isn't complete yet),
        // a path element ends or a record is complete, the root ends.
        static constexpr error_type opened = need_more_data;
        static constexpr error_type closed = no_error;
        static constexpr error_type root_closed = document_complete;

        error_type m_type;
        bool m_complete; // ready for the caller
        strings::ustring8 m_name;
        std::uint32_t m_line;      // from 1
        std::uint64_t m_id;        // the element's number from 1; in an end node its depth
        std::uint64_t m_parent_id; // 0 at the top and in an end node
        std::list<std::pair<strings::ustring8, strings::ustring8>> m_attributes;
        strings::ustring8 m_text; // the last run of text
    };

    struct EmptyNodeQueue : std::exception {
        const char* what() const noexcept override { return "empty node queue"; }
    };

    xml_stream_parser(const strings::utf8_text& path, unsigned int max_depth);
    xml_stream_parser(const xml_stream_parser&) = delete;
    xml_stream_parser& operator=(const xml_stream_parser&) = delete;

    // Reads on until about 100 nodes are waiting or the file ends.
    const error_type& parse();
    const error_type& error() const { return m_error; }

    // Skips to the next start tag with one of the names and drops all waiting nodes.
    // The path stays open.
    const error_type& recover(const std::list<strings::ustring8>& names);
    template <std::same_as<std::string> Name>
    const error_type& recover(const std::list<Name>& names) {
        return recover(std::list<strings::ustring8>(names.begin(), names.end()));
    }

    // The waiting nodes. Without one, front and pop throw EmptyNodeQueue. Text that
    // comes after the start node of its path element was popped is lost.
    node& node_queue_front();
    node node_queue_pop();
    bool node_queue_empty() const;
    std::size_t node_queue_size() const;

    const strings::ustring8& root() const { return m_root; } // empty until it is read
    std::uint32_t line() const { return m_line; }
    std::int64_t parse_offset() const; // up to where the file is read for good
    std::int64_t file_length() const;  // now, or 0 if the file can't be opened

private:
    struct open_element {
        strings::ustring8 name;
        std::uint64_t id;
        bool is_path;
        std::size_t path_depth; // the path elements up to this one
        node* start;            // in the queue; null once it is gone
    };

    std::size_t load();
    void do_parse();

    // These read at m_cur and throw an error_type; need_more_data if the loaded bytes
    // end too early.
    void parse_header();
    void parse_next();
    void parse_construct();
    void parse_markup();
    void parse_start_tag();
    void parse_end_tag();
    void parse_empty_element_end();
    void parse_tag_end();
    void parse_attribute();
    void parse_text();
    void finish_comment();
    void skip_whitespace();
    strings::ustring8 parse_name();
    strings::ustring8 parse_attrib_value();
    char parse_entity();
    void find_start_tag(const std::list<strings::ustring8>& names);

    void new_node(const strings::ustring8& name);
    void close_tag();
    std::size_t path_depth() const;
    bool is_ahead(std::size_t nodes) const;

    std::string_view rest() const { return std::string_view(m_buffer).substr(m_cur); }
    void set_mark();

    strings::ustring8 m_file_name;
    unsigned int m_max_depth;
    error_type m_error = no_error;

    std::string m_buffer; // loaded bytes from m_mark on, and a few before it
    std::size_t m_cur = 0;
    std::size_t m_mark = 0;         // where parse_next() begins: all before it is done with
    std::int64_t m_read_offset = 0; // of the buffer's end in the file
    std::uint32_t m_line = 1;
    std::uint32_t m_mark_line = 1;

    bool m_header_done = false;
    bool m_in_tag = false;          // in a start tag, behind its name
    bool m_end_tag_pending = false; // behind the name of an end tag
    bool m_in_comment = false;
    bool m_finished = false; // the root's end tag has begun
    bool m_parse_allowed = true;

    strings::ustring8 m_root;
    std::list<node> m_nodes;
    std::vector<open_element> m_open_nodes;
    std::set<strings::ustring8> m_attribute_names; // of the current tag
    std::uint64_t m_next_id = 1;
};

} // namespace KESTA_2_18::parser
