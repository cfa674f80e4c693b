// What the programs of the quillon suite print.
#pragma once

#include "common/text.h"
#include "mpi/programs.h"
#include "mpi/records.h"

#include <string>

namespace gorv::analyzer::mpi {

// The lines above a table, for match().
// The title is group 1, its version without the "v" group 3.
extern const Pattern RE_BENCHMARK_HEADER;
// "# [ pairs: 2 ] [ window size: 64 ]": the numbers are groups 2 and 4.
extern const Pattern RE_PAIRS_WINDOW;
// The titles of the three kinds of table; "Size" is group 1. No record keeps those of the first.
extern const Pattern RE_PT2PT_COLUMNS, RE_BLOCKING_COLUMNS, RE_NONBLOCKING_COLUMNS;

// The tool's name, or nothing when the result says that the node lacks it.
DpMulti check_tool_presence(const datastore::Row& row, const std::string& tool);

// Reads a result of that node. Of several tables the last one counts; a line of it that can't
// be read is left out.
QuillonData parse_benchmark_run_info(const datastore::Row& row, const Node& node, TestTypes type);

} // namespace gorv::analyzer::mpi
