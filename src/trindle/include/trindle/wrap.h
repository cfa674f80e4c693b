// Layout of screen text. Widths count bytes, and only blanks break a line.
#pragma once

#include <string>
#include <vector>

namespace gorv::str {

// Columns of the terminal on standard input, 80 without one.
int terminal_width();

// Cuts lines at blanks so that they fit the width; continued lines begin with the
// indent. Longer words stay whole. A width below 1 is the terminal's.
std::string word_wrap(const std::string& text, int width, const std::string& indent);

// Aligns what follows the first separator of each line, then wraps below it. The
// separator itself can be left out. The indent only counts when the separators
// lie beyond the width, and the text is wrapped as it is.
std::string column_wrap(const std::string& text, int width, const std::string& indent,
                        char separator, bool blank_separator);

// Aligns the columns of a text whose columns are separated by one blank.
std::string space_wrap(const std::string& text, int width, const std::string& indent);

// Every item behind the prefix, padded to the longest one.
std::vector<std::string> AlignRight(const std::vector<std::string>& items,
                                    const std::string& prefix);

// Makes one paragraph of a wrapped text, so that it can be wrapped again.
std::string clean_previous_formatting(const std::string& text);

} // namespace gorv::str
