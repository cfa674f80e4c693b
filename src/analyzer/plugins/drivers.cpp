// Whether the nodes have certain kernel drivers, and which version: providers "dmesg",
// "lsmod" and "modinfo" to class DRIVER, one fact for each that names the driver.
#include "common/makers.h"
#include "common/plugin.h"

namespace gorv::analyzer {

namespace {

using Version = std::optional<std::string>;

constexpr auto unknown = "NA"; // the driver is there, its version isn't told

// The first number, at most three parts of it.
Version first_number(std::string_view text) {
    static const Pattern number("([0-9]+\\.)?([0-9]+\\.)?[0-9]+");
    text = text.substr(std::min(text.find_first_of("0123456789"), text.size()));
    const auto found = match(text.substr(0, text.find_first_not_of("0123456789.")), number);
    return found.empty() ? Version() : found[0];
}

// "[   12.345678] vexrdma: driver version 1.7.72"
Version parse_dmesg(const datastore::Row& row, std::string_view driver) {
    return first_number(after(row.stdout, driver).value_or(""));
}

// A line that begins with the name, below the heading.
Version parse_lsmod(const datastore::Row& row, std::string_view driver) {
    return contains(row.stdout, "\n" + std::string(driver)) ? unknown : Version();
}

// Blocks that begin with "filename:" and end with an empty line.
Version parse_modinfo(const datastore::Row& row, std::string_view driver) {
    std::string_view rest = row.stdout;
    for (std::size_t begin; (begin = rest.find("filename:")) != rest.npos;) {
        rest.remove_prefix(begin);
        const std::size_t end = rest.find("\n\n");
        if (end == rest.npos)
            break;
        const std::string_view block = rest.substr(0, end);
        if (contains(block, driver) && contains(block, "version:")) {
            const auto version = after(block, "\nversion:"); // not that of "srcversion:"
            return version ? first_number(*version).value_or("") : unknown;
        }
        rest.remove_prefix(end);
    }
    return contains(row.stderr, driver) ? unknown : Version();
}

constexpr struct {
    const char* provider;
    Version (*find)(const datastore::Row& row, std::string_view driver);
} sources[] = {{"dmesg", parse_dmesg}, {"lsmod", parse_lsmod}, {"modinfo", parse_modinfo}};

} // namespace

class Drivers : public Plugin {
public:
    explicit Drivers(void* context) : Plugin(context, "drivers", {"DRIVER"}) {}

    bool parse() override {
        if (!cluster)
            return false;
        for (const auto& source : sources)
            for (const std::string_view driver : DRIVERS)
                for (const Row& row : rows(source.provider))
                    if (const Version version = source.find(row, driver))
                        route_driver(row, driver, *version);
        return true;
    }

private:
    void route_driver(const Row& row, std::string_view driver, const std::string& version) {
        const Node* node = find_node(row.hostname);
        if (!node)
            return;
        send("DRIVER", row,
             {{"timestamp", row.unique_timestamp},
              {"role", list(node->roles)},
              {"provider", row.provider},
              {"driver_err", quoted(trimmed(row.stderr))},
              {"driver_name", std::string(driver)},
              {"exit_code", row.exit_status},
              {"driver_version", version}});
    }
};

} // namespace gorv::analyzer

GORV_ANALYZER(gorv::analyzer::Drivers)
