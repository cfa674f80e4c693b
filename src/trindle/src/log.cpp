#include "trindle/log.h"

#include "trindle/strings.h"

#include <syslog.h>

#include <iostream>

namespace gorv::log {

int LOG_LEVEL = ERROR;
int LOG_OUTPUT = 0;
int LOG_SCOPE_LEVEL = 0;

ErrorLog::~ErrorLog() {
    if (level_ > LOG_LEVEL)
        return;
    // Records quote what nodes, files and databases hold.
    const std::string line = str::printable(text_.view()) + "\n";
    if (LOG_OUTPUT != 0)
        syslog(level_, "%s", line.c_str());
    else
        std::cerr << line; // one write, so that threads don't mix their lines
}

void tell(std::string_view text) {
    std::cerr << str::printable(text) + "\n";
}

} // namespace gorv::log
