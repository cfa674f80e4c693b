// Rules described in XML, from which the rule generator writes CLIPS files.
#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <vector>

namespace gorv {

struct Element;

enum class ELEMENT_TYPE : std::int32_t { RULE = 0, CONTROL_STATEMENT = 1, SLOT = 2, UNDEF = 255 };
enum class CONTROL_TYPE : std::int32_t { OR = 0, AND = 1, NOT = 2, UNDEFINED = 255 };

struct RuleBlock {
    bool list = false;
    std::int32_t severity = -1; // -1: none named
    std::string analysis_extension;
    std::string class_name;
    std::string message_id;
    std::string rule_filename;
    std::set<std::string> nodes;
    std::vector<Element> elements; // the conditions
    std::vector<Element> slots;
};

// A condition on one slot.
struct Slot {
    std::int32_t slot_type = -1; // without effect
    bool multislot = false;
    std::string value_constraint;
    std::string multislot_constraint;
    std::string value;
    std::string name;
};

struct ControlStatement {
    CONTROL_TYPE type = CONTROL_TYPE::UNDEFINED;
    std::vector<Element> elements;
};

struct ElementInternals {
    RuleBlock rule_block;
    Slot slot;
    ControlStatement statement;
};

// The type says which of the internals counts.
struct Element {
    ELEMENT_TYPE type = ELEMENT_TYPE::UNDEF;
    ElementInternals internals;
};

} // namespace gorv
