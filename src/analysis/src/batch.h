// Runs the commands of a file, as CLIPS's own batch* does. That one looks for the end of a command
// from its beginning with each character that it reads, which takes minutes for a long one.
#pragma once

#include <string>

namespace gorv::analysis {

// False, with a complaint in CLIPS's output, when the file can't be read. What a command says of
// its mistakes stands there too; the others still run.
bool run_commands(void* clips_env, const std::string& path);

// Has (batch* FILE) and (load FILE), with which files run others, do the same.
void add_batch_function(void* clips_env);

// Whether a file says (undefrule NAME).
bool has_removed_rule(void* clips_env, const std::string& name);

} // namespace gorv::analysis
