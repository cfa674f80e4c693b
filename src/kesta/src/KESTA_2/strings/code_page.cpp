#include "KESTA_2/strings/code_page.h"

#include <cerrno>
#include <cstring>
#include <memory>

#include <iconv.h>
#include <langinfo.h>

#include "KESTA_2/generic/exceptions.h"
#include "KESTA_2/strings/utf.h"

namespace KESTA_2_18::strings {

namespace {

struct close_converter {
    void operator()(iconv_t converter) const { iconv_close(converter); }
};

// `function` is the caller's name, for the exceptions.
std::string convert(const std::string& from, const std::string& to, const std::string& text,
                    const char* function) {
    const auto failure = [&](const char* message, unsigned int line) {
        return exceptions::runtime_error(message, line, __FILE__, function);
    };

    const iconv_t opened = iconv_open(to.c_str(), from.c_str());
    if (opened == iconv_t(-1))
        throw errno == EINVAL ? failure("convertions not supported", __LINE__)
                              : failure("Unknown failure on iconv open", __LINE__);
    std::unique_ptr<void, close_converter> converter(opened);

    std::string result;
    char* in = const_cast<char*>(text.data()); // iconv doesn't write there
    std::size_t in_left = text.size();

    // Converts as far as it goes, from `in` or, without it, what the converter still
    // holds back. Returns the error that stopped it, or 0.
    const auto run = [&](char** from, std::size_t* from_left) {
        for (;;) {
            char buffer[1024];
            char* out = buffer;
            std::size_t out_left = sizeof buffer;
            const bool failed =
                iconv(converter.get(), from, from_left, &out, &out_left) == std::size_t(-1);
            const int error = failed ? errno : 0;
            result.append(buffer, out);
            if (error != E2BIG)
                return error;
        }
    };

    while (in_left > 0) {
        const int error = run(&in, &in_left);
        if (error == 0)
            break;
        if (error != EILSEQ && error != EINVAL)
            throw failure("Unknown iconv error", __LINE__);
        // A character held back stands before the one that can't be converted.
        run(nullptr, nullptr);
        result += '?';
        // The converter for 949 steps over one invalid pair itself, perhaps the last bytes.
        if (error == EINVAL || in_left == 0)
            break;
        ++in;
        --in_left;
    }
    run(nullptr, nullptr);

    if (iconv_close(converter.release()) != 0)
        throw failure("iconv failed to close", __LINE__);
    return result;
}

} // namespace

std::string code_page::to_system_type(encoding_type type) {
    switch (type) {
    case enc_ansi:
    case enc_ansi_2:
    case enc_ansi_3:
        return nl_langinfo(CODESET);
    case enc_utf8:
        return "UTF-8";
    case enc_cp932:
        return "WINDOWS-31J";
    case enc_cp936:
        return "GBK";
    case enc_cp949:
        return "CP949";
    case enc_cp950:
        return "BIG5";
    case enc_cp20866:
        return "KOI8-R";
    case enc_cp21866:
        return "KOI8-U";
    case enc_cp28605:
        return "ISO-8859-15";
    case enc_ascii:
        return "ANSI_X3.4-1968";
    default:
        break;
    }
    if (type >= enc_cp1250 && type <= enc_cp1258)
        return "CP" + std::to_string(type);
    if (type >= enc_cp28591 && type <= enc_cp28599)
        return "ISO-8859-" + std::to_string(type - enc_cp28591 + 1);
    throw exceptions::invalid_argument_value("Not valid code_page type", __LINE__, __FILE__,
                                             __func__);
}

std::string code_page::encode(const ustring8& text) const {
    return convert("UTF-8", to_system_type(m_type), text, __func__);
}
std::string code_page::encode(const ustring16& text) const {
    return encode(utf16_to_utf8(text));
}
std::string code_page::encode(const ustring32& text) const {
    return encode(utf32_to_utf8(text));
}

ustring8 code_page::as_utf8(const std::string& text) const {
    return convert(to_system_type(m_type), "UTF-8", text, __func__);
}
ustring16 code_page::as_utf16(const std::string& text) const {
    return utf8_to_utf16(as_utf8(text));
}
ustring32 code_page::as_utf32(const std::string& text) const {
    return utf8_to_utf32(as_utf8(text));
}
std::string code_page::as_ustring(const std::string& text) const {
    return as_utf8(text);
}

} // namespace KESTA_2_18::strings
