// Reads .xmc files (doc/message-catalogue.md) and keeps, of the texts for one message,
// the closest to the language that was asked for.

#pragma once

#include <filesystem>
#include <map>
#include <set>
#include <vector>

#include "KESTA_2/i18n/load_error.h"
#include "KESTA_2/i18n/message_catalogs.h"

namespace KESTA_2_18::i18n::_private {

// One loader serves one load: parse(), then combine_data() if that went well.
class xmc_file_loader {
public:
    // Without a filter, an empty language is an error; with one it takes the texts for
    // "en" and ".".
    load_error parse(const strings::ustring8& path, const strings::ustring8& language,
                     const message_catalogs::catalog_filter& catalog = {});

    // Adds what was read to a set. Texts at least as close as those already there
    // replace them.
    void combine_data(message_catalogs::container& catalogs) const;

    // How well a language fits the one asked for: 0 is not at all.
    int get_locale_weight(const strings::ustring8& language) const;

    // The business of the reader of one document.
    bool is_wanted(const strings::ustring8& catalog, const strings::ustring8& language) const;
    void set_message(const message_t& message, const strings::ustring8& catalog);
    load_error parse_file(const strings::ustring8& path);

private:
    void handle_language(const strings::ustring8& language);

    std::vector<strings::ustring8> m_languages; // from the loosest fit to the closest
    strings::ustring8 m_only_catalog;
    std::map<strings::ustring8, std::map<strings::ustring8, message_t>> m_catalogs;
    std::vector<std::filesystem::path> m_open_files; // each includes the next
    std::set<std::filesystem::path> m_read_files;
};

} // namespace KESTA_2_18::i18n::_private
