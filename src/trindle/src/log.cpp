#include "trindle/log.h"

#include <syslog.h>

#include <iostream>

namespace gorv::log {

int LOG_LEVEL = ERROR;
int LOG_OUTPUT = 0;
int LOG_SCOPE_LEVEL = 0;

ErrorLog::~ErrorLog() {
    if (level_ > LOG_LEVEL)
        return;
    if (LOG_OUTPUT != 0)
        syslog(level_, "%s\n", text_.str().c_str());
    else
        std::cerr << text_.str() + "\n"; // one write, so that threads don't mix their lines
}

} // namespace gorv::log
