// Words with a fixed meaning, such as the names of log levels or time-out scales.
#pragma once

#include <string>

namespace gorv::preproc {

// False, with "value" as it was, for a word that isn't in the map.
template <class Map>
bool look_up(const Map& words, const std::string& word, typename Map::mapped_type& value) {
    const auto found = words.find(word);
    if (found == words.end())
        return false;
    value = found->second;
    return true;
}

} // namespace gorv::preproc
