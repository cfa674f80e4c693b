// Labelled values as text: a sequence of strings in the form of serialize_text_buf,
// always a label and then its value. A label that ends with a blank announces the
// text form of its group instead.
//
// No program here uses it.

#pragma once

#include <map>

#include "KESTA_2/serialization/labeled_serialize_buffer.h"
#include "KESTA_2/serialization/serialize_text_buf.h"

namespace KESTA_2_18::serialization {

class labeled_text_buffer : public labeled_serialize_buffer {
public:
    labeled_text_buffer();
    labeled_text_buffer(const std::string& text);
    labeled_text_buffer(const labeled_text_buffer& other);
    labeled_text_buffer& operator=(const labeled_text_buffer& other) { return assign(other); }
    ~labeled_text_buffer() override;

    // Text ends at an empty label, so text of any other form gives an empty buffer.
    // Throws std::out_of_range for a length behind the end of the text, and for more
    // than 100 groups in one another, and std::invalid_argument for a label of nothing
    // but white space.
    labeled_text_buffer& assign(const std::string& text) override;
    labeled_text_buffer& assign(const char* data, int length) override;
    labeled_text_buffer& assign(const labeled_serialize_buffer& other) override;
    // Keeps the types of the values.
    labeled_text_buffer& assign(const labeled_text_buffer& other);

    // Adds the other's labels. Its values replace those here, and groups are merged. A
    // nil value counts only where the other has no group.
    void overlay(const labeled_text_buffer& other);

    const std::string& as_str() const override;
    bool add_value(const std::string& label, const types::variant& value) override;
    labeled_text_buffer& create_group(const std::string& label) override;
    bool has_label(const std::string& label) const override;
    bool has_value(const std::string& label) const override;
    bool has_group(const std::string& label) const override;
    bool is_empty() const override;
    types::variant retrieve_value(const std::string& label) const override;
    const labeled_text_buffer* retrieve_group(const std::string& label) const override;
    labeled_text_buffer* retrieve_group(const std::string& label) override;
    labeled_text_buffer* create() const override;
    labeled_text_buffer* clone() const override;

private:
    struct entry;

    void parse(const std::string& text, int levels);
    void take_over(labeled_text_buffer& other);

    mutable serialize_text_buf m_scratch; // what as_str() returned last
    std::map<std::string, entry> m_entries;
};

} // namespace KESTA_2_18::serialization
