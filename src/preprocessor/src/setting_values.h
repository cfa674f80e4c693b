// How configuration files spell values.
#pragma once

#include "trindle/log.h"

#include <libxml/tree.h>

#include <ctime>
#include <set>
#include <string>

namespace gorv::preproc {

// Words with a fixed meaning, such as the names of log levels or time-out scales.
// False, with "value" as it was, for a word that isn't in the map.
template <class Map>
bool look_up(const Map& words, const std::string& word, typename Map::mapped_type& value) {
    const auto found = words.find(word);
    if (found == words.end())
        return false;
    value = found->second;
    return true;
}

// The element's text as a number, without its fraction. False, with "seconds" as they
// were, when it is none.
bool read_seconds(const xmlNode* element, std::time_t& seconds);

// Where the element stands, to begin a record with: "/etc/gorv/options.xml:7: ".
std::string place_of(const xmlNode* element);

// A warning for a word that isn't in the map, unless it is empty. "what" is what it is for.
template <class Map>
void name_unknown_word(const Map& words, const std::string& word, const xmlNode* element,
                       const std::string& what) {
    if (word.empty() || words.contains(word))
        return;
    std::string known;
    for (const auto& [name, meaning] : words)
        known += (known.empty() ? "" : ", ") + name;
    log::ErrorLog(log::WARNING) << place_of(element) << what << " can't be \"" << word
                                << "\", only one of: " << known << ". This one has no effect.";
}

// A warning for each attribute that isn't read.
void name_unknown_attributes(const xmlNode* element, const std::set<std::string>& known);

// fs::abspath, but without a record for a missing file: whoever reads it has one.
std::string real_path(const std::string& path);

} // namespace gorv::preproc
