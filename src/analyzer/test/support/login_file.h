// A file such as /etc/environment, and what a login gets of it.
#pragma once

#include <string>
#include <vector>

namespace login_file {

inline const std::string text = R"(# comment \
PLAIN=a b
COMMENT=1 # set in May
QUOTED="x y"
BEHIND="x" # then the last quote stays
MIXED="it's 'x'
  export EXPORTED='x'
TWICE=""x""
EMPTY=
BACK=x"
JOINED=a\

  # between
 b
EQUALS=a="b"
VARIABLE=$HOME/x
NO = name
no name
=x
A-B=x
CRLF="x")"
                                "\r\n"
                                "LAST=x";

inline const std::vector<std::string> variables = {
    "PLAIN=a b",      "COMMENT=1 ",       "QUOTED=x y", "BEHIND=x\" ", "MIXED=it's 'x",
    "EXPORTED=x",     "TWICE=\"x\"",      "EMPTY=",     "BACK=x\"",    "JOINED=a b",
    "EQUALS=a=\"b\"", "VARIABLE=$HOME/x", "CRLF=x\"\r", "LAST=x"};

} // namespace login_file
