// The shared libraries that programs on a node find: providers "ldlibpath" (those of
// LD_LIBRARY_PATH) and "marrock" (the system's cache) to class MARROCK.
#include "common/plugin.h"
#include "trindle/strings.h"

#include <map>

namespace gorv::analyzer {

namespace {

// What follows the first comma that has no blank behind it in "(libc6,x86-64, OS ABI: X)".
std::string_view architecture_in_cache(std::string_view note) {
    for (std::size_t comma = note.find(','); comma != note.npos; comma = note.find(',', comma + 1))
        if (!note.substr(comma + 1).starts_with(' '))
            return note.substr(comma + 1, note.find_first_of(", )", comma + 1) - comma - 1);
    return {};
}

// "(x86-64)"
std::string_view architecture_in_path(std::string_view note) {
    const std::string_view text = trimmed(note.substr(1, note.find(')') - 1));
    return text.find_first_of(" \t") == text.npos ? text : std::string_view();
}

} // namespace

class Marrock : public Plugin {
public:
    explicit Marrock(void* context) : Plugin(context, "marrock", {"MARROCK"}) {}

    bool parse() override {
        if (!cluster || (rows("marrock").empty() && rows("ldlibpath").empty()))
            return false;

        std::map<std::string, Listing> listings;
        for (const Row& row : rows("ldlibpath"))
            if (node_of(row)) {
                Listing& listing = listings[row.hostname] = {};
                listing.parse_provider(row, architecture_in_path);
            }
        for (const Row& row : rows("marrock"))
            if (const auto found = listings.find(row.hostname); found != listings.end())
                found->second.parse_provider(row, architecture_in_cache);

        for (const auto& [host, listing] : listings)
            send_listing(listing);
        return true;
    }

private:
    struct Library {
        std::string architecture, version;
    };

    struct Listing {
        Sources sources;
        std::map<std::string, Library> libraries;

        using ReadNote = std::string_view (*)(std::string_view note);

        void parse_provider(const Row& row, ReadNote architecture_of) {
            sources.push_back(&row);
            for (const std::string_view line : lines(row.stdout))
                extract_arch(line, architecture_of);
        }

        // Takes a line "libz.so.1 (NOTE) => /lib64/libz.so.1.2.13".
        void extract_arch(std::string_view line, ReadNote architecture_of) {
            const std::size_t arrow = line.find("=>"), note = line.find('(');
            if (arrow == line.npos || note > arrow || line.find(')', note) > arrow)
                return;
            const std::string_view architecture = architecture_of(line.substr(note, arrow - note));
            if (architecture.empty())
                return;
            Library& library = libraries[std::string(words(line).front())];
            if (library.architecture != "x86-64")
                library = {std::string(architecture), version_of(line.substr(arrow + 2))};
        }

        // "1.2.13" for a file libz.so.1.2.13
        static std::string version_of(std::string_view path) {
            const std::string file = str::remove_path(std::string(trimmed(path)));
            const std::string_view version = after(file, ".so.").value_or("");
            return version.empty() ? "none" : std::string(version);
        }
    };

    void send_listing(const Listing& listing) {
        const Row* oldest = *std::ranges::min_element(listing.sources, {}, &Row::unique_timestamp);
        const auto column = [&](auto value) { return list(listing.libraries, value); };
        send("MARROCK", listing.sources,
             {{"timestamp", oldest->unique_timestamp},
              {"libraries", column([](auto& entry) { return entry.first; })},
              {"architectures", column([](auto& entry) { return entry.second.architecture; })},
              {"versions", column([](auto& entry) { return quoted(entry.second.version); })}});
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Marrock)
