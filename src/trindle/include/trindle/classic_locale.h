// Numbers, letters and messages as C has them, whatever an embedding program has chosen for itself.
#pragma once

#include <clocale>
#include <locale>
#include <sstream>
#include <string>

namespace gorv {

// For the thread that makes it, until it ends. Every thread of a run begins with one.
class ClassicLocale {
public:
    ClassicLocale() : before_(uselocale(classic())) {}
    ~ClassicLocale() { uselocale(before_); }
    ClassicLocale(const ClassicLocale&) = delete;
    ClassicLocale& operator=(const ClassicLocale&) = delete;

private:
    static locale_t classic() {
        static const locale_t locale = newlocale(LC_ALL_MASK, "C", nullptr);
        return locale;
    }

    locale_t before_;
};

// C++ has one locale for all threads, which every new stream takes over. This one doesn't: a string
// stream for numbers.
class TextStream : public std::stringstream {
public:
    explicit TextStream(const std::string& text = "") : std::stringstream(text) {
        imbue(std::locale::classic());
    }
};

} // namespace gorv
