// The small fixed vocabularies of the system: node roles, encodings, time-out
// scales, severity bands, columns of the provider-output table. Texts are looked
// up as they stand: case matters.
#pragma once

#include "model/row.h"

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <tuple>

namespace gorv {

// The subcluster of every node and group that names none.
inline const std::string DEFAULT_CLUSTER = "default-subcluster";

inline const std::string ROLE_BOOT = "boot";
inline const std::string ROLE_COMPUTE = "compute";
inline const std::string ROLE_ENHANCED = "enhanced";
inline const std::string ROLE_EXTERNAL = "external";
inline const std::string ROLE_HEAD = "head";
inline const std::string ROLE_JOB_SCHEDULER = "job_schedule";
inline const std::string ROLE_LOGIN = "login";
inline const std::string ROLE_NETWORK_ADDRESS = "network_address";
inline const std::string ROLE_STORAGE = "storage";

// The sign that the analysis engine itself asserts when a check couldn't run.
inline const std::string ENGINE_GENERATED_SIGN = "provider-error-code";

// How a provider's node list changes from one run to the next.
enum nodelist_method_t : std::int32_t { NONE, ROTATE_RIGHT, ROTATE_LEFT, ROUND_ROBIN, RANDOM };

// For display, indexed by nodelist_method_t.
inline const std::array<std::string, 5> nodelist_method_names = {
    "NONE", "ROTATE_RIGHT", "ROTATE_LEFT", "ROUND_ROBIN", "RANDOM"};

inline const std::map<std::string, nodelist_method_t> nodelist_method_map = {
    {"none", NONE},
    {"rotate_right", ROTATE_RIGHT},
    {"rotate_left", ROTATE_LEFT},
    {"round_robin", ROUND_ROBIN},
    {"random", RANDOM}};

// How a provider's time-out grows with the number of nodes that it runs on.
enum ScaleType : std::int32_t { SCALE_CONSTANT, SCALE_LINEAR, SCALE_SQUARED, SCALE_LOGARITHMIC };

inline const std::map<std::string, ScaleType> SCALE_MAP_T = {{"constant", SCALE_CONSTANT},
                                                             {"linear", SCALE_LINEAR},
                                                             {"squared", SCALE_SQUARED},
                                                             {"logarithmic", SCALE_LOGARITHMIC}};

namespace provider {

// How a provider's output is written into the database.
enum encoding : std::int32_t { ENCODING_NONE, ENCODING_BASE64, ENCODING_RAW };

inline const std::map<std::string, encoding> encoding_map = {
    {"none", ENCODING_NONE}, {"base64", ENCODING_BASE64}, {"raw", ENCODING_RAW}};

} // namespace provider

namespace postprocessor {

enum class Severity : std::int32_t { INFORMATIONAL = 0, WARNING = 4, CRITICAL = 8 };

} // namespace postprocessor

namespace datastore {

// Columns of the provider-output table, by the position in which they are read.
inline const std::map<std::string, int> colmap = [] {
    std::map<std::string, int> positions;
    for (int position = 0; const Column& column : COLUMNS)
        positions.emplace(column.name, position++);
    return positions;
}();

} // namespace datastore

namespace util {

// Name of a severity band: its lowest and highest severity, and the band.
inline const std::map<std::string, std::tuple<int, int, postprocessor::Severity>> SEVERITY_LEVELS =
    {{"informational", {0, 24, postprocessor::Severity::INFORMATIONAL}},
     {"warning", {25, 74, postprocessor::Severity::WARNING}},
     {"critical", {75, 100, postprocessor::Severity::CRITICAL}}};

} // namespace util
} // namespace gorv
