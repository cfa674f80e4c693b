// The fixed record in front of every provider result: on the network, in result
// files and on its way into the database.
#pragma once

#include "model/constants.h"

#include <sys/time.h>

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <string>
#include <type_traits>

namespace gorv::provider {

// Its 736 bytes travel as they lie in memory (x86-64). Texts end at their first
// zero byte or with their field. The gaps have names so that they are always zero.
struct header {
    std::uint8_t api = 1; // number of this format
    std::uint8_t gap1[3] = {};
    std::int32_t ret = 0; // exit status
    char name[64] = {};
    provider::encoding encoding = ENCODING_NONE;
    std::uint8_t gap2[4] = {};
    timeval timestamp = {}; // end of the run
    double duration = 0;    // seconds
    char hostname[255] = {};
    char nodename[255] = {}; // the name under which the collection called this node
    char username[9] = {};
    std::uint8_t gap3[1] = {};
    std::int64_t nodes_csv_size = 0;
    std::uint16_t num_nodes = 1;
    std::uint8_t gap4[6] = {};
    std::int64_t stdout_size = 0;
    std::int64_t stderr_size = 0;
    char OptionID[60] = {};
    std::int32_t version = 1; // of the provider
    timeval unique_timestamp = {};
};

static_assert(sizeof(header) == 736 && std::is_trivially_copyable_v<header>);
static_assert(offsetof(header, timestamp) == 80 && offsetof(header, nodes_csv_size) == 624 &&
              offsetof(header, OptionID) == 656 && offsetof(header, unique_timestamp) == 720);

// The text of a header's field.
template <std::size_t size>
std::string get_text(const char (&field)[size]) {
    return {field, strnlen(field, size)};
}

// Keeps what fits, with a zero behind it up to the field's end.
template <std::size_t size>
void set_text(char (&field)[size], const std::string& text) {
    std::memset(field, 0, size);
    text.copy(field, size - 1);
}

} // namespace gorv::provider
