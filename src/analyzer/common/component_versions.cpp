#include "common/component_versions.h"

#include "common/makers.h"
#include "trindle/numbers.h"
#include "trindle/strings.h"
#include "wessel/missing_program.h"

#include <algorithm>
#include <functional>
#include <iterator>

namespace gorv::analyzer {

namespace {

using Row = datastore::Row;

constexpr auto executable = "EXECUTABLE", shared_object = "SHARED_OBJECT";
constexpr auto no_tool = "command not found";

// Of several versions the greatest counts.
void raise(std::string& version, const std::string& other) {
    bool is_greater = version == Component().version;
    if (!is_greater)
        str::compare_versions(other, version, is_greater);
    if (is_greater)
        version = other;
}

// Where a program prints its version more than once, the last one counts.
template <class Find>
std::vector<Component> last_version(std::string_view output, const char* name, Find find) {
    std::string last;
    for (const std::string_view line : lines(output))
        if (const std::optional<std::string> version = find(line))
            last = *version;
    if (last.empty())
        return {};
    return {{name, executable, last}};
}

// "runtime_compatibilties : 1.0|2.0": 2.0
std::vector<Component> parse_gnu_runtime_info(const Row& row, const char* name) {
    return last_version(row.stdout, name, [](std::string_view line) -> std::optional<std::string> {
        constexpr std::string_view key = "runtime_compatibilties :";
        line = trimmed(line);
        if (!line.starts_with(key))
            return std::nullopt;
        const auto versions = str::split(std::string(trimmed(line.substr(key.size()))), '|');
        return versions.empty() ? "" : versions.back();
    });
}

// "Major: 1", "Minor: 2" and "Update: 3" on lines of their own: 1.3.2
std::vector<Component> parse_vorn_version(const Row& row) {
    constexpr std::string_view keys[] = {"Major:", "Update:", "Minor:"};
    std::string numbers[std::size(keys)];
    for (const std::string_view line : lines(row.stdout)) {
        const auto begins_line = [&](auto key) { return trimmed(line).starts_with(key); };
        if (std::ranges::none_of(keys, begins_line))
            continue;
        for (std::size_t i = 0; i < std::size(keys); ++i)
            if (const auto value = after(line, keys[i]))
                numbers[i] = trimmed(*value);
    }
    std::string version = numbers[0];
    if (version.empty() || version == "0")
        return {};
    for (const std::string& number : {numbers[1], numbers[2]})
        if (!number.empty())
            version += "." + number;
    return {{"vorn", executable, version}};
}

// "RASK: VERSION 1.2"
std::vector<Component> parse_rask_version(const Row& row) {
    return last_version(row.stderr, "rask", [](std::string_view line) {
        const auto version = after(line, "RASK: VERSION");
        return version ? std::optional<std::string>(trimmed(*version)) : std::nullopt;
    });
}

// "Version 1 Update 2": 1.2
std::vector<Component> parse_mpi_version(const Row& row) {
    return last_version(row.stdout, "mpi", [](std::string_view line) -> std::optional<std::string> {
        static const Pattern version("Version[[:blank:]]+(\\S+)");
        static const Pattern update("Update[[:blank:]]+(\\S+)");
        const auto found = match(line, version), found_update = match(line, update);
        if (found.empty())
            return std::nullopt;
        return found_update.empty() ? found[1] : found[1] + "." + found_update[1];
    });
}

// "Kavro Fortran RTL Core Library V1.2.3-4 ": 1.2
std::vector<Component> parse_fortran_version(const Row& row) {
    return last_version(
        row.stdout, "zelc", [](std::string_view line) -> std::optional<std::string> {
            static const Pattern banner(std::string(SOFTWARE_MAKER) +
                                        "[[:blank:]]+Fortran[[:blank:]]+RTL[[:blank:]]+Core"
                                        "[[:blank:]]+Library[[:blank:]]+"
                                        "V(\\S+).\\S+-\\S+[[:blank:]]+");
            const auto found = match(line, banner);
            return found.empty() ? std::nullopt : std::optional(found[1]);
        });
}

// A line "PATH: VERSION" or "PATH: PRODUCT: VERSION".
struct Listed {
    std::string name, product, version;
};

std::optional<Listed> read_listed(std::string_view line) {
    const std::size_t first = line.find(": "), last = line.rfind(": ");
    if (first == line.npos || last + 2 == line.size())
        return std::nullopt;
    const std::string_view path = line.substr(0, first);
    const std::string_view product = first == last ? "" : line.substr(first + 2, last - first - 2);
    return Listed{str::remove_path(std::string(path)), std::string(product),
                  std::string(line.substr(last + 2))};
}

// The programs of the compiler, and its shared objects as one component.
std::vector<Component> parse_lumo_version(const Row& row) {
    std::vector<Component> components;
    Component library{"lumo", shared_object};
    for (const std::string_view line : lines(trimmed(row.stdout)))
        if (const auto listed = read_listed(line)) {
            if (!contains(line, ".so"))
                components.push_back({listed->name, executable, listed->version});
            else
                raise(library.version, listed->version);
        }
    components.push_back(library);
    return components;
}

std::vector<Component> parse_lib_version(const Row& row) {
    std::map<std::string, Component> libraries;
    for (const std::string_view line : lines(trimmed(row.stdout)))
        if (const auto listed = read_listed(line)) {
            const bool is_rask = listed->product == "Parvex" && contains(line, "librask");
            const std::string name = is_rask ? "Rask" : listed->name;
            const auto entry = libraries.try_emplace(name, Component{name, shared_object}).first;
            raise(entry->second.version, listed->version);
        }
    std::vector<Component> components;
    for (const auto& [name, library] : libraries)
        components.push_back(library);
    return components;
}

// The interpreters announce themselves on the error output ("Python 3 :: Kavro
// Corporation"); the package manager lists their versions on the other.
std::vector<Component> parse_python_version(const Row& row) {
    static const Pattern banner("Python[[:blank:]]+(\\S+)[[:blank:]]+::[[:blank:]]+" +
                                std::string(SOFTWARE_MAKER) +
                                "((.R).){0,1}[[:blank:]]+Corporation");
    static const Pattern package("\"version\":[[:blank:]]+\"(\\S+)\"");
    std::vector<Component> components;
    for (const std::string major : {"2", "3"}) {
        const auto announces = [&](std::string_view line) {
            const auto found = match(line, banner);
            return !found.empty() && contains(found[0], "Python " + major);
        };
        if (std::ranges::none_of(lines(row.stderr), announces))
            continue;
        Component& python = components.emplace_back(Component{"python" + major, executable});
        for (const std::string_view line : lines(row.stdout))
            if (const auto found = match(line, package);
                !found.empty() && number<int>(found[1]) == number<int>(major))
                raise(python.version, found[1]);
    }
    return components;
}

} // namespace

const VersionReader vorn_reader{"vorn_version", &Row::stdout, nullptr, parse_vorn_version};
const VersionReader rask_reader{"rask_version", &Row::stderr, no_tool, parse_rask_version};
const VersionReader lumo_reader{"detect_lumo_info", &Row::stdout, nullptr, parse_lumo_version};
const VersionReader library_reader{"detect_lib_info", &Row::stdout, nullptr, parse_lib_version};
const VersionReader gcc_reader{"detect_gcc_info", &Row::stderr, no_tool,
                               [](const Row& row) { return parse_gnu_runtime_info(row, "gcc"); }};
const VersionReader gxx_reader{"detect_gxx_info", &Row::stderr, no_tool,
                               [](const Row& row) { return parse_gnu_runtime_info(row, "gxx"); }};
const VersionReader mpi_reader{"mpi_versions", &Row::stdout, no_tool, parse_mpi_version};
const VersionReader python_reader{"kavro_python_version", &Row::stderr, "conda: command not found",
                                  parse_python_version};
const VersionReader fortran_reader{"detect_fort_info", &Row::stdout, no_tool,
                                   parse_fortran_version};

ComponentVersions::ComponentVersions(void* context, const std::string& name, bool has_types,
                                     std::vector<VersionReader> readers)
    : Plugin(context, name, {str::upper(name)}), has_types_(has_types),
      readers_(std::move(readers)) {}

bool ComponentVersions::parse() {
    if (!cluster)
        return false;
    std::map<std::string, Found> found_by_host;
    for (const VersionReader& reader : readers_)
        for (const Row& row : rows(reader.provider)) {
            const bool lacks_tool =
                analysis::missing_program(row) ||
                (reader.missing_tool && contains(row.*reader.complaints, reader.missing_tool));
            if (lacks_tool || !node_of(row))
                continue;
            for (const Component& component : reader.read(row)) {
                Found& found = found_by_host[row.hostname];
                found.components.push_back(component);
                found.sources.push_back(&row);
            }
        }

    for (const auto& [host, found] : found_by_host) {
        const auto column = [&](auto value) { return list(found.components, value); };
        Record record = {{"timestamp", found.sources.back()->unique_timestamp},
                         {"toolnames", column(&Component::name)},
                         {"providers", list(found.sources, &Row::provider)},
                         {"versions", column([](auto& c) { return quoted(c.version); })}};
        if (has_types_)
            record.emplace_back("types", column(&Component::type));
        send(str::upper(name), found.sources, record);
    }
    return true;
}

} // namespace gorv::analyzer
