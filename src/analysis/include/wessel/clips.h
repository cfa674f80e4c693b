// The few ways in which plug-ins speak to CLIPS directly. `env` is the environment that
// a plug-in is created with.
#pragma once

#include "wessel/extension.h"

#include <map>
#include <string>
#include <vector>

// Makes the instance that a "(make-instance of CLASS (SLOT VALUE...)...)" text tells.
// A text that would call anything but create$ is refused: it holds provider output. Throws as
// Transform::route does.
void clips_eval_string(void* env, const std::string& command);

// The class's instances in the order of their making, then those of its subclasses; none
// for an unknown class.
std::vector<void*> get_instances(void* env, std::string class_name);

// Puts a backslash before each quote and backslash, so that the text can stand between
// double quotes.
std::string escape_slot_value(const std::string& text);

// Inline, as an embedding program may well have a function of this name.
inline std::string bool_to_str(bool value) {
    return value ? "TRUE" : "FALSE";
}

namespace gorv::analysis {

// The instances of get_instances by slot, with values as plug-ins give them: a string
// stands between double quotes.
std::vector<std::map<std::string, DataPt>> read_instances(void* env, const std::string& class_name);

// One slot of such an instance, which must have it.
DataPt read_slot(void* env, void* instance, const std::string& slot);

// A value as text: a string without its quotes, the first member of a list.
std::string to_text(const DataPt& value);

// The same for each member of a list.
std::vector<std::string> to_texts(const DataPt& value);

// A whole or floating number; 0 for any other value.
double to_number(const DataPt& value);

} // namespace gorv::analysis
