// Plain text functions. Texts are bytes; only A-Z and a-z are letters.
#pragma once

#include <cerrno>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace gorv::str {

std::string lower(std::string text);
std::string upper(std::string text);

// Cut characters of a set off the end, the beginning or both. An empty set cuts
// nothing, but makes strip the same as stripws.
std::string rstrip(std::string text, const std::string& set);
std::string fstrip(std::string text, const std::string& set);
std::string strip(std::string text, const std::string& set);
// Cuts blanks, tabs, newlines and carriage returns off both ends.
std::string stripws(std::string text);

bool isSpace(char c);
// Removes every isSpace character, also vertical tabs and form feeds.
std::string stripallws(std::string text);

// Replaces from left to right and never looks into what it has inserted. An
// empty pattern changes nothing.
std::string replace(std::string text, const std::string& pattern, const std::string& replacement);
// Makes one of every run of the character.
std::string squeeze(std::string text, char c);

// Pieces between separators, untrimmed. A separator at the end adds no piece, an
// empty text has none; squeeze takes a run of separators for one.
std::vector<std::string> split(const std::string& text, char separator, bool squeeze = false);

// "a", "a and b", "a, b, and c"
std::string join_set_strings(const std::set<std::string>& items);
std::string vect_to_str(const std::vector<std::string>& items, const std::string& separator);
std::string int_vect_to_str(const std::vector<int>& items, const std::string& separator);

bool startswith(const std::string& text, const std::string& prefix);
bool endswith(const std::string& text, const std::string& suffix);
bool in_vect(const std::vector<std::string>& items, const std::string& text);
// Whether a non-empty item contains the text.
bool string_search(const std::vector<std::string>& items, const std::string& text);

// What follows the last "/".
std::string remove_path(const std::string& text);
// An identifier may carry a second one behind a colon: "ID:12" is "ID" and ":12".
std::string remove_sub_id(const std::string& id);
std::string get_sub_id(const std::string& id);

// One word for the shell, whatever the text holds.
std::string shell_quote(const std::string& text);

// The same for a user who copies it from a report, with or without the quotation marks around the
// command: plain where it can be, else with backslashes. Control characters become blanks.
std::string shell_word(const std::string& text);

// With a "?" for what could make a terminal hide or change what else stands there: each control
// character but tab and newline, those that turn the direction of writing, and bytes that aren't
// UTF-8.
std::string printable(std::string_view text);

// "message (2): No such file or directory"
std::string errno_text(std::string_view message, int error = errno);

} // namespace gorv::str
