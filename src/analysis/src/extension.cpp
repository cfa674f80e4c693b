#include "wessel/extension.h"

#include "instance.h"
#include "trindle/log.h"
#include "trindle/numbers.h"
#include "trindle/strings.h"
#include "wessel/clips.h"

#include <algorithm>
#include <exception>

using gorv::analysis::SlotValues;
using gorv::log::ErrorLog;

void Transform::route(const std::vector<DataPt>& record) {
    if (record.size() != header.size())
        ErrorLog(gorv::log::DEBUG)
            << name << ": " << record.size() << " values for " << header.size() << " slots";
    SlotValues slots;
    for (std::size_t i = 0; i < std::min(record.size(), header.size()); ++i)
        slots.emplace_back(header[i], &record[i]);
    make_fact(slots);
}

void Transform::route(const std::map<std::string, DataPt>& record) {
    SlotValues slots;
    for (const auto& [slot, value] : record)
        slots.emplace_back(slot, &value);
    make_fact(slots);
}

void Transform::make_fact(const SlotValues& slots) {
    gorv::analysis::send_fact(clips_env,
                              clips_class_name.empty() ? gorv::str::upper(name) : clips_class_name,
                              slots, [this](const std::string& slot, const DataPt& value) {
                                  slot_values.clear();
                                  slot_values[slot] = gorv::analysis::to_texts(value);
                                  return sanitize_values(slot_values, {});
                              });
}

bool Extension::sanitize_values(std::map<std::string, std::vector<std::string>>&,
                                const Conditionals&) const {
    return true;
}

void Extension::set_expected_data(std::shared_ptr<ExpectedData> expected,
                                  std::shared_ptr<TypeMap> types,
                                  std::shared_ptr<TypeMap> element_types) {
    expected_data = std::move(expected);
    type_map = std::move(types);
    data_type_map = std::move(element_types);
}

void Extension::set_conditional_variables(gorv::Solution& solution, Conditionals& conditionals,
                                          Expectations& expectations) {
    for (const auto& [slot, qualifiers] : solution.slots)
        for (const auto& [qualifier, pairs] : qualifiers)
            for (const auto& [value, expected] : pairs)
                if (qualifier == "default")
                    expectations.emplace_back(slot, expected);
                else
                    conditionals.push_back({slot, {qualifier, value, expected}});
}

namespace {

// The type that the site gives a slot; that of "freq" also holds for "expected-freq".
DataPt::Type find_type(const Transform::TypeMap& types, const std::string& slot) {
    static const std::string prefix = "expected-";
    auto found = types.find(slot);
    if (found == types.end() && slot.starts_with(prefix))
        found = types.find(slot.substr(prefix.size()));
    return found == types.end() ? DataPt::Type::TYPE_UNKNOWN : found->second;
}

DataPt to_value(const std::string& text, DataPt::Type type) {
    switch (type) {
    case DataPt::Type::TYPE_LONG:
        return std::stol(text);
    case DataPt::Type::TYPE_DOUBLE:
        return std::stod(text);
    case DataPt::Type::TYPE_STRING:
        return '"' + escape_slot_value(text) + '"';
    default:
        return text;
    }
}

} // namespace

void Extension::update_header_route(std::map<std::string, DataPt>& record,
                                    Conditionals& conditionals, Expectations& expectations,
                                    TypeMap& types, TypeMap& element_types) {
    const auto expect = [&](const std::string& slot, const std::string& text) {
        auto type = find_type(types, slot);
        if (type == DataPt::Type::TYPE_MULTI)
            type = find_type(element_types, slot);
        try {
            record[slot] = to_value(text, type);
        } catch (const std::exception&) {
            record.erase(slot);
            ErrorLog(gorv::log::WARNING)
                << name << ": the value '" << text << "' of " << slot << " is no number";
        }
    };
    for (const auto& [slot, text] : expectations)
        expect(slot, text);
    for (const auto& [slot, condition] : conditionals) {
        const auto& [qualifier, wanted, text] = condition;
        const auto found = record.find(qualifier);
        if (found != record.end() &&
            gorv::str::in_vect(gorv::analysis::to_texts(found->second), wanted))
            expect(slot, text);
    }
}
