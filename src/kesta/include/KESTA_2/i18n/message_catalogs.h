// The message catalogues of a program, read from .xmc files for one language.
// doc/message-catalogue.md tells the file format.

#pragma once

#include <cstdint>
#include <iosfwd>
#include <map>
#include <optional>
#include <vector>

#include "KESTA_2/i18n/catalog.h"
#include "KESTA_2/memory/pointers.h"
#include "KESTA_2/strings/utf8_text.h"

namespace KESTA_2_18::system {
class directory_level;
}

namespace KESTA_2_18::i18n {

namespace _private {
class load_error;
}

// Texts may be UTF-8, UTF-16 or UTF-32 everywhere. Nothing here throws for missing
// files, catalogues or messages. Copies share the catalogues: a message that one copy
// loads into a catalogue of both shows up in the other.
class message_catalogs {
public:
    using container = std::map<strings::ustring8, memory::pointers::shared_pointer<catalog_t>>;
    using iterator = container::iterator;
    using const_iterator = container::const_iterator;
    using message_iterator = catalog_t::const_iterator;
    using resolve_container = std::map<strings::ustring8, strings::ustring8>;

    enum error_type : std::int32_t {
        no_error,
        no_catalog_loaded,
        no_language,
        file_not_found,
        directory_not_found,
        entity_not_found,
        xml_not_well_formed,
        xmc_not_valid,
        unexpected_error,
    };

    // How a load went: a code, and a text for the user.
    class result_type {
    public:
        result_type(const _private::load_error& error);
        result_type(error_type code, const strings::ustring8& path);

        error_type code;
        strings::ustring8 text;
    };

    message_catalogs() = default;
    message_catalogs(const message_catalogs& other) : m_catalogs(other.m_catalogs) {}
    message_catalogs& assign(const message_catalogs& other);
    message_catalogs& operator=(const message_catalogs& other) { return assign(other); }
    message_catalogs& assign(const types::nil_t&);
    message_catalogs& operator=(const types::nil_t& nil) { return assign(nil); }
    bool equal(const types::nil_t&) const { return m_catalogs.empty(); }
    bool operator==(const types::nil_t& nil) const { return equal(nil); }

    // Which catalogues to read: those of one name, or all if that is empty or missing.
    using catalog_filter = std::optional<strings::utf8_text>;

    // Read a file, or every .xmc and .xml file below a directory. Of the texts for one
    // message the closest to `language` stays: for "pt-BR" that is "pt_BR", then "pt",
    // "en" and ".". No language is an error, but for a load with a filter.
    // A load stops at the first file that fails: that file adds nothing, what was read
    // before it stays.
    result_type load(const strings::utf8_text& path, const strings::utf8_text& language,
                     const catalog_filter& catalog = {});
    // The paths may be strings of any width. If there are none, or no catalogue in them,
    // that is no error here.
    template <class Path>
    result_type load(const std::vector<Path>& paths, const strings::utf8_text& language,
                     const catalog_filter& catalog = {}) {
        result_type result(no_error, {});
        for (auto path = paths.begin(); path != paths.end() && result.code == no_error; ++path)
            result = load_path(*path, language, catalog);
        return result;
    }
    result_type load_directory(const strings::utf8_text& path, const strings::utf8_text& language,
                               const catalog_filter& catalog = {});
    result_type load_file(const strings::utf8_text& path, const strings::utf8_text& language,
                          const catalog_filter& catalog = {});

    // The catalogues, by name.
    std::uint64_t count() const { return m_catalogs.size(); }
    std::uint64_t size() const { return m_catalogs.size(); }
    iterator begin() { return m_catalogs.begin(); }
    iterator end() { return m_catalogs.end(); }
    const_iterator begin() const { return m_catalogs.begin(); }
    const_iterator end() const { return m_catalogs.end(); }
    void erase(const strings::utf8_text& name) { m_catalogs.erase(name); }
    void erase() { m_catalogs.clear(); }

    // An unknown name gives an empty catalogue.
    const catalog_t& catalog(const strings::utf8_text& name) const;
    bool has_catalog(const strings::utf8_text& name) const;
    bool has_catalog(const strings::utf8_text& name, const strings::utf8_text& language) const;

    // The messages of one catalogue. An unknown name gives an empty message.
    std::uint64_t count(const strings::utf8_text& name) const { return catalog(name).size(); }
    std::uint64_t size(const strings::utf8_text& name) const { return catalog(name).size(); }
    message_iterator begin(const strings::utf8_text& name) const { return catalog(name).begin(); }
    message_iterator end(const strings::utf8_text& name) const { return catalog(name).end(); }
    const message_t& message(const strings::utf8_text& catalog,
                             const strings::utf8_text& name) const;
    bool has_message(const strings::utf8_text& catalog, const strings::utf8_text& name) const;

    // Reserved for names that stand for others; kept, but not read today.
    void set_resolve_container(const resolve_container& names) { m_resolve_container = names; }

private:
    result_type load_path(const strings::utf8_text& path, const strings::ustring8& language,
                          const catalog_filter& catalog);
    result_type load_tree(const strings::ustring8& directory, const strings::ustring8& language,
                          const catalog_filter& catalog, const system::directory_level* above);

    static const catalog_t s_nil_catalog;
    static const message_t s_nil_message;

    container m_catalogs;
    resolve_container m_resolve_container;
};

std::ostream& operator<<(std::ostream& out, const message_catalogs::result_type& result);

} // namespace KESTA_2_18::i18n
