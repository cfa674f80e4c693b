// Diagnostic records, for whoever runs the system rather than reads its results.
//
//     log::ErrorLog(log::WARNING) << "Unable to read " << path;
#pragma once

#include "trindle/classic_locale.h"

#include <exception>
#include <map>
#include <sstream>
#include <string>
#include <string_view>

namespace gorv::log {

// The syslog priorities; a smaller number is more severe.
enum Level { ALERT = 1, CRITICAL, ERROR, WARNING, NOTICE, INFO, DEBUG };

inline const std::map<std::string, int> LOG_LEVEL_MAP = {
    {"alert", ALERT},   {"critical", CRITICAL}, {"error", ERROR}, {"warning", WARNING},
    {"notice", NOTICE}, {"info", INFO},         {"debug", DEBUG}};

extern int LOG_LEVEL;       // records up to this level are written; at first ERROR
extern int LOG_OUTPUT;      // 0 writes to standard error, anything else to syslog
extern int LOG_SCOPE_LEVEL; // unused by records

// One record, written as a line of its own when the object ends. It is made printable, whatever
// it quotes.
class ErrorLog {
public:
    explicit ErrorLog(int level) : level_(level) {}
    // The place in the source is neither kept nor written.
    ErrorLog(const char* /*file*/, const char* /*function*/, unsigned int /*line*/, int level)
        : ErrorLog(level) {}
    ErrorLog(const ErrorLog&) = delete;
    ErrorLog& operator=(const ErrorLog&) = delete;
    ~ErrorLog();

    std::stringstream& stream() { return text_; }

    template <class T>
    std::ostream& operator<<(const T& value) {
        return text_ << value;
    }

private:
    TextStream text_;
    int level_;
};

// A line on standard error for the user, whatever records are written. It is made printable too.
void tell(std::string_view text);

// A failure whose reason the user has been told: whoever catches it needn't say more.
struct AlreadyLogged : std::exception {
    const char* what() const noexcept override { return "see the error above"; }
};

} // namespace gorv::log
