// A tree of labelled values that can be written as one string.
// No program here uses it.

#pragma once

#include <string>

#include "KESTA_2/generic/abilities.h"
#include "KESTA_2/types/variant.h"

namespace KESTA_2_18::serialization {

// A label has a value, a group of further labels, or both. It loses the blanks, tabs
// and line ends around it when it is stored; the lookups take it as it is given.
class labeled_serialize_buffer
    : public generic::abilities::create_ability,
      public generic::abilities::clone_ability,
      public generic::abilities::reference_count_pointer_ability<labeled_serialize_buffer> {
public:
    // Replace everything by what the text form says. All values are strings then.
    virtual labeled_serialize_buffer& assign(const labeled_serialize_buffer& other) = 0;
    virtual labeled_serialize_buffer& assign(const std::string& text) = 0;
    virtual labeled_serialize_buffer& assign(const char* data, int length) = 0;

    // The text form. It stands until the next call of as_str() or assign().
    virtual const std::string& as_str() const = 0;

    // Both throw std::invalid_argument for a label of nothing but white space.
    // add_value returns whether it replaced a value; create_group empties the group
    // that was there.
    virtual bool add_value(const std::string& label, const types::variant& value) = 0;
    virtual labeled_serialize_buffer& create_group(const std::string& label) = 0;

    virtual bool has_label(const std::string& label) const = 0;
    virtual bool has_value(const std::string& label) const = 0; // other than nil
    virtual bool has_group(const std::string& label) const = 0; // with something in it
    virtual bool is_empty() const = 0;

    // Nil and null for an unknown label. A group stays where it is until its buffer
    // is assigned to.
    virtual types::variant retrieve_value(const std::string& label) const = 0;
    virtual const labeled_serialize_buffer* retrieve_group(const std::string& label) const = 0;
    virtual labeled_serialize_buffer* retrieve_group(const std::string& label) = 0;

    // New buffers of the same kind, for the caller to own: an empty one and a copy.
    virtual labeled_serialize_buffer* create() const = 0;
    virtual labeled_serialize_buffer* clone() const = 0;
};

} // namespace KESTA_2_18::serialization
