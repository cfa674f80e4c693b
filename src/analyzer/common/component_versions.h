// What parvex_versions and dorlan_versions share: they report which versions of compilers,
// their runtimes and the maker's libraries each node has.
#pragma once

#include "common/plugin.h"

#include <map>
#include <span>
#include <string>
#include <vector>

namespace gorv::analyzer {

struct Component {
    std::string name;
    std::string type; // "EXECUTABLE" or "SHARED_OBJECT"
    std::string version = "none";
};

// Reads one provider. A result that lacks a program is passed over, as is one with the text
// `missing_tool` in that output.
struct VersionReader {
    const char* provider;
    std::string datastore::Row::*complaints;
    const char* missing_tool; // null where nothing is looked for
    std::vector<Component> (*read)(const datastore::Row& row);
};

extern const VersionReader vorn_reader, rask_reader, lumo_reader, library_reader, gcc_reader,
    gxx_reader, mpi_reader, python_reader, fortran_reader;

// Sends one fact a host: lists with the components of all readers, side by side.
class ComponentVersions : public Plugin {
public:
    bool parse() override;

protected:
    // The class of the facts is the name in upper case. Only some have a slot "types".
    ComponentVersions(void* context, const std::string& name, bool has_types,
                      std::vector<VersionReader> readers);

private:
    struct Found {
        std::vector<Component> components;
        Sources sources; // of each component
    };

    bool has_types_;
    std::vector<VersionReader> readers_;
};

} // namespace gorv::analyzer
