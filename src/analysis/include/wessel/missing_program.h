// How a provider's script says that a program isn't there.
#pragma once

#include "model/row.h"

#include <optional>
#include <string>
#include <string_view>

namespace gorv::analysis {

// In place of what the program would have told: "mpirun: GORV_LOCATION_NOT_FOUND".
inline constexpr std::string_view NOT_FOUND = "GORV_LOCATION_NOT_FOUND";

// The program that the script of this result has looked for in vain, as it names it; it may be
// empty. Nothing when it says no such thing. A shell's "command not found" says it too, when
// nothing else came of the run: so older versions have stored it, and a site's own provider may.
// "missing Velloc runtime environment" stands for mpirun; a run across all nodes says that however
// it has failed.
std::optional<std::string> missing_program(const datastore::Row& row);

} // namespace gorv::analysis
