// What reports and expected values are configured with, and the types of CLIPS slots.
#pragma once

#include "KESTA_2/types/variant.h"

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

namespace gorv {
namespace templates {

using Slot_expected_pair = std::pair<std::string, std::string>;
using Table_map_t = std::map<std::string, std::vector<Slot_expected_pair>>;
using Attribute_Type = std::map<std::string, std::vector<Slot_expected_pair>>;
using Attributes_Map_Type = std::map<std::string, Attribute_Type>;

using Conditional_value_type = std::tuple<std::string, std::string, std::string>;
using Conditional_Type = std::pair<std::string, Conditional_value_type>;
using Conditional_Type_vec = std::vector<Conditional_Type>;
using Report_value_pair = std::pair<std::vector<std::string>, std::string>;

struct Reports_kb_t {
    Report_value_pair values;
    Conditional_Type_vec evaluation_conditions;
};

struct Reports_t {
    std::vector<Reports_kb_t> reports;
};

// A message for some nodes; the report stage writes the text in place.
struct Reports_msg {
    std::string id;
    std::vector<KESTA_2_18::types::variant> args;
    std::set<std::string> nodes;
    std::string msg;
};

using Class_Reports_Map_Type = std::map<std::string, std::vector<Reports_msg>>;

using Report_values_type = std::map<std::string, Reports_t>;
using Reports_Type = Report_values_type;

using KB_CONFIG_TYPE = std::vector<std::string>;

enum DataPt_TYPES : std::int32_t { TYPE_UNKNOWN, TYPE_LONG, TYPE_DOUBLE, TYPE_STRING, TYPE_MULTI };

using CLIPS_MAP_TYPE = std::map<std::string, DataPt_TYPES>;

} // namespace templates

// Expected values of one CLIPS class: slot, then qualifier, then value pairs.
class Solution {
public:
    virtual ~Solution() = default;

    std::string name;
    templates::Attributes_Map_Type slots;
};

} // namespace gorv
