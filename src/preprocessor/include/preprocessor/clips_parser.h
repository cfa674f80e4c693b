// Diagnosis rules, read by lines for the ids that they connect.
#pragma once

#include "model/config.h"

#include <string>

namespace gorv::preproc {

struct clips_parser {
    // Adds to mapped_diagnoses: each diagnosis with the signs that lead to it, without sub-ids. A
    // missing file adds nothing.
    static void parse_diagnoses(const std::string& path, Config& config);
};

} // namespace gorv::preproc
