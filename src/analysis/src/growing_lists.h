// Lists that rules fill value by value. A multifield is copied whenever it grows, which takes
// minutes for the 100,000 lines that a node may print.
#pragma once

namespace gorv::analysis {

// (new-list)                  the number of an empty list
// (append-to LIST VALUE...)   adds single values at its end
// (take-list LIST)            its values as a multifield; the list is empty afterwards
void add_list_functions(void* clips_env);

} // namespace gorv::analysis
