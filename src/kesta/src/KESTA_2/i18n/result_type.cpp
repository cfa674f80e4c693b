#include <ostream>

#include "KESTA_2/i18n/load_error.h"
#include "KESTA_2/i18n/message_catalogs.h"
#include "KESTA_2/i18n/unhandled_case.h"

namespace KESTA_2_18::i18n {

using _private::load_error;
using strings::ustring8;

namespace {

const ustring8 prefix = "message_catalogs::result_type - ";

struct summary {
    message_catalogs::error_type code;
    const char* text;
};

summary summary_of(load_error::error_type type) {
    switch (type) {
    case load_error::no_error:
        return {message_catalogs::no_error, "No Error"};
    case load_error::no_catalog:
        return {message_catalogs::no_catalog_loaded, "No catalog was loaded"};
    case load_error::no_language:
        return {message_catalogs::no_language, "Default locale lookup not supported yet"};
    case load_error::file_not_found:
        return {message_catalogs::file_not_found, "File was not found on disk"};
    case load_error::xml_error:
        return {message_catalogs::xml_not_well_formed, "XML parse error, XML file not well formed"};
    case load_error::unexpected_end:
        return {message_catalogs::unexpected_error, "Unexpected error happened during loading"};
    default:
        if (type < load_error::unexpected_end)
            return {message_catalogs::xmc_not_valid, "XMC file is not valid"};
        return {message_catalogs::unexpected_error, "Unhandled case"};
    }
}

ustring8 format_message(message_catalogs::error_type code, const ustring8& path) {
    const ustring8 quoted = "\"" + path + "\"";
    switch (code) {
    case message_catalogs::no_error:
        return prefix + "No Error";
    case message_catalogs::no_catalog_loaded:
        return prefix + "No catalog was loaded in file: " + quoted;
    case message_catalogs::file_not_found:
        return prefix + "File " + quoted + " was not found on disk";
    case message_catalogs::directory_not_found:
        return prefix + "Directory " + quoted + " was not found on disk";
    case message_catalogs::entity_not_found:
        return prefix + "Entity (file or directory) " + quoted + " was not found on disk";
    default:
        return _private::unhandled_case(code, path);
    }
}

} // namespace

message_catalogs::result_type::result_type(const load_error& error) {
    const summary summary = summary_of(error.type);
    code = summary.code;
    text = prefix + summary.text + "\n " + error.text;
}

message_catalogs::result_type::result_type(error_type code, const ustring8& path)
    : code(code), text(format_message(code, path)) {}

std::ostream& operator<<(std::ostream& out, const message_catalogs::result_type& result) {
    return out << result.text;
}

} // namespace KESTA_2_18::i18n
