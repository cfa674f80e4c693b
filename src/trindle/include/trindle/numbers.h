// Numbers in texts: lists with ranges, counts, versions.
#pragma once

#include <string>
#include <vector>

namespace gorv::str {

// 3, 1, 2, 5 as "1-3,5", each number behind as many zeroes as told. "merged" says
// whether there were at least two different values.
std::string get_merged_ints(const std::vector<int>& values, bool& merged, int zeroes);

// "1-3,5" as 1, 2, 3, 5. Empty when any piece is no number or range, or when it
// would list more than a million values.
std::vector<int> expand_ranges(const std::string& text);

// How many permutations of the node list a text asks for; 0, "all" and "ALL" mean
// all. Anything else is logged, with the place it stands in, and leaves the
// current value.
unsigned int get_num_permutations_from_string(const std::string& text, unsigned int current,
                                              const std::string& place);

// As std::stod and its kin, with the count of characters used.
void convert_to_selection_helper(const std::string& text, double& value, unsigned long& used);
void convert_to_selection_helper(const std::string& text, long double& value, unsigned long& used);
void convert_to_selection_helper(const std::string& text, float& value, unsigned long& used);

// Sets "greater" when the first version is the higher one. Only the pieces that
// both have are compared: 1.2.1 isn't greater than 1.2. Always returns 1.
int compare_versions(const std::string& first, const std::string& second, bool& greater);

} // namespace gorv::str
