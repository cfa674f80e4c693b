#include "options.h"

#include "keeve/schema.h"
#include "model/constants.h"
#include "output.h"
#include "trindle/strings.h"

#include <getopt.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <functional>
#include <iomanip>
#include <iostream>
#include <limits>

namespace {

// A text without a number reads as 0.
int64_t integer(const std::string& value, int64_t lowest, const std::string& refusal,
                int64_t highest = std::numeric_limits<int64_t>::max()) {
    errno = 0;
    const long long number = std::strtoll(value.c_str(), nullptr, 10);
    if (errno == ERANGE || number < lowest || number > highest)
        throw Refused(refusal);
    return number;
}

double seconds(const std::string& value, const std::string& refusal) {
    const double number = std::strtod(value.c_str(), nullptr);
    if (!(number > 0))
        throw Refused(refusal);
    return number;
}

void choose_field(Settings& settings, decltype(Settings::field_mode) mode, const std::string& name,
                  const std::string& conflict) {
    if (settings.field_mode != Settings::ALL && settings.field_mode != mode)
        throw Refused(conflict);
    settings.field_mode = mode;
    if (!gorv::datastore::colmap.contains(name))
        throw Refused("Invalid field name. Please see help for valid field names");
    settings.fields.push_back(name);
}

struct Option {
    std::string name; // each "-" in it may also be written "_"
    int letter;       // 0 without a short form
    bool takes_value;
    std::string usage; // in the help text; empty for options that it doesn't name
    std::string description;
    std::function<void(Settings&, const std::string& value)> apply;
};

// An entry without a name is a line of the help text. It shows them in this order.
const std::vector<Option>& options() {
    using S = Settings&;
    using V = const std::string&;
    const auto line = [](const std::string& text) { return Option{"", 0, false, text, "", {}}; };
    const std::string default_database = gorv::datastore::DEFAULT_DATA_SOURCE;
    const std::string brief =
        "Print only first " + std::to_string(BRIEF_LENGTH) + " characters of ";
    static const std::vector<Option> list = {
        line("Usage: gorvdb  [OPTIONS] [--db FILE]"),
        line(""),
        line("Input options:"),
        {"db", 'D', true, "-D FILE | --db FILE",
         "Location of database file[default = " + default_database + "]",
         [](S s, V v) { s.database = v; }},
        line(""),
        line("Pretty printing options:"),
        {"brief-stdout", 0, false, "--brief-stdout", brief + "stdout",
         [](S s, V) { s.brief_stdout = true; }},
        {"brief-stderr", 0, false, "--brief-stderr", brief + "stderr",
         [](S s, V) { s.brief_stderr = true; }},
        {"format", 0, true, "--format TYPE", "Print between csv and linear",
         [](S s, V v) {
             if (v != "csv" && v != "linear")
                 throw Refused("Please use csv or linear for format");
             s.csv = v == "csv";
         }},
        line(""),
        line("The following control which fields are shown:"),
        {"include-only", 'I', true, "--include-only FIELD", "Print between valid field names",
         [](S s, V v) {
             choose_field(s, Settings::INCLUDE, v,
                          "Can't specify fields for both inclusion and exclusion");
         }},
        {"exclude-only", 'E', true, "--exclude-only FIELD",
         "Print between valid field names to exclude",
         [](S s, V v) {
             choose_field(s, Settings::EXCLUDE, v,
                          "Can't specify fields for both inclusion and exclusion ");
         }},
        line("NOTE: The above two options can not be used simultaneously"),
        line("NOTE: See the end of this section for valid field names"),
        line(""),
        line("The following options control the filtering options"),
        {"hostname", 0, true, "--hostname NAME",
         "Print only rows where hostname matches NAME. Can use multiple times",
         [](S s, V v) { s.hostnames.push_back(v); }},
        {"OptionID", 0, true, "--OptionID STRING",
         "Print only rows where OptionID matches STRING. Can use multiple times",
         [](S s, V v) { s.option_ids.push_back(v); }},
        {"provider", 0, true, "--provider NAME",
         "Print only rows where provider name matches NAME. Can use multiple times",
         [](S s, V v) { s.providers.push_back(v); }},
        {"rowid", 0, true, "--rowid ID",
         "Print only rows where row id matches ID. Can use multiple times. Can not use with "
         "--rowid-min or --rowid-max",
         [](S s, V v) {
             s.row_ids.push_back(integer(v, 1, "Please enter a positive value for rowid"));
         }},
        {"rowid-min", 0, true, "--rowid-min MIN_ID",
         "Print only rows where row id is greater than MIN_ID. Can not use with --rowid",
         [](S s, V v) {
             s.row_id.min = integer(v, 1, "Please enter a positive value for rowid_min");
         }},
        {"rowid-max", 0, true, "--rowid-max MAX_ID",
         "Print only rows where row id is lesser than MAX_ID. Can not use with --rowid",
         [](S s, V v) {
             s.row_id.max = integer(v, 1, "Please enter a positive value for rowid_max");
         }},
        {"num-nodes", 0, true, "--num_nodes NUM",
         "Print only rows where num_nodes is equal to NUMCan not use with --num_nodes-min or "
         "--num_nodes-max",
         [](S s, V v) {
             s.node_counts.push_back(integer(v, 0, "Please enter a positive value for num_nodes"));
         }},
        {"num-nodes-min", 0, true, "--num_nodes-min NUM",
         "Print only rows where num_nodes is greater than NUM. Can not use with --num_nodes",
         [](S s, V v) {
             s.node_count.min = integer(v, 0, "Please enter a value for num_nodes_min >=0 ");
         }},
        {"num-nodes-max", 0, true, "--num_nodes-max NUM",
         "Print only rows where num_nodes is lesser than NUM. Can not use with --num_ndoes",
         [](S s, V v) {
             s.node_count.max = integer(v, 0, "Please enter a value for num_nodes_max >=0 ");
         }},
        {"node-names", 0, true, "--node_names NAME",
         "Print only rows where node_names contains NAME",
         [](S s, V v) { s.node_names.push_back(v); }},
        {"exit-status", 0, true, "--exit-status VALUE",
         "Print only rows where exit status matches VALUE",
         [](S s, V v) {
             s.exit_status = integer(v, std::numeric_limits<int64_t>::min(),
                                     "Please enter a smaller value for exit_status");
         }},
        {"time-min", 0, true, "--time-min VALUE",
         "Print only rows where timestamp is greater than VALUE",
         [](S s, V v) {
             s.time.min = integer(v, 1, "Please enter a positive value for time_min");
         }},
        {"time-max", 0, true, "--time-max VALUE",
         "Print only rows where timestamp is lesser than VALUE",
         [](S s, V v) {
             s.time.max = integer(v, 1, "Please enter a positive value for time_max");
         }},
        {"duration-min", 0, true, "--duration-min VALUE",
         "Print only rows where duration is greater than VALUE",
         [](S s, V v) {
             s.duration.min = seconds(v, "Please enter a positive value for duration_min");
         }},
        {"duration-max", 0, true, "--duration-max VALUE",
         "Print only rows where duration is lesser than VALUE",
         [](S s, V v) {
             s.duration.max = seconds(v, "Please enter a positive value for duration_max");
         }},
        {"encoding", 0, true, "--encoding VALUE",
         "Print only rows where encoding matches VALUE. VALUE can be 0 or 1",
         [](S s, V v) { s.encoding = integer(v, 0, "Please enter 0 or 1 for encoding", 1); }},
        {"stdout-match", 0, true, "--stdout-match STRING",
         "Print only rows where STDOUT matches STRING.", [](S s, V v) { s.stdout_match = v; }},
        {"stderr-match", 0, true, "--stderr-match STRING",
         "Print only rows where STDERR matches STRING.", [](S s, V v) { s.stderr_match = v; }},
        {"stdout-substring", 0, true, "--stdout-substring STRING",
         "Print only rows where STDOUT contains STRING.", [](S s, V v) { s.stdout_substring = v; }},
        {"stderr-substring", 0, true, "--stderr-substring STRING",
         "Print only rows where STDERR contains STRING.", [](S s, V v) { s.stderr_substring = v; }},
        {"help", 'h', false, "--help", "Print this message", [](S s, V) { s.help = true; }},
        {"debug", 'd', false, "", "", [](S s, V) { s.debug = true; }},
        line("NOTE: All time stamps are printed in UTC"),
    };
    return list;
}

// Every way to write a name: a-b-c, a_b-c, a-b_c and a_b_c.
std::vector<std::string> spellings(const std::string& name) {
    std::vector<std::string> result = {name};
    for (size_t dash = name.find('-'); dash != std::string::npos; dash = name.find('-', dash + 1)) {
        const std::vector<std::string> before = result;
        for (std::string spelling : before) {
            spelling[dash] = '_';
            result.push_back(std::move(spelling));
        }
    }
    return result;
}

} // namespace

Settings parse_options(int argc, char** argv) {
    const std::vector<Option>& known = options();
    std::vector<std::pair<std::string, int>> names; // and the option's place in the list
    for (size_t i = 0; i < known.size(); ++i)
        if (!known[i].name.empty())
            for (std::string& name : spellings(known[i].name))
                names.emplace_back(std::move(name), i);

    // Above all letters, so that a place is never taken for one.
    constexpr int FIRST = 256;
    std::vector<option> long_options;
    for (const auto& [name, place] : names)
        long_options.push_back({name.c_str(),
                                known[place].takes_value ? required_argument : no_argument, nullptr,
                                FIRST + place});
    long_options.push_back({});

    Settings settings;
    int code = 0;
    while (!settings.help &&
           (code = getopt_long(argc, argv, "I:E:dD:h", long_options.data(), nullptr)) != -1) {
        if (code == '?')
            throw Refused("");
        const auto chosen =
            code >= FIRST ? known.begin() + (code - FIRST)
                          : std::find_if(known.begin(), known.end(),
                                         [code](const Option& o) { return o.letter == code; });
        chosen->apply(settings, optarg == nullptr ? "" : optarg);
    }
    if (!settings.help && optind < argc) {
        std::string message = "Invalid option flag arguments: ";
        for (int i = optind; i < argc; ++i)
            message += std::string(argv[i]) + " ";
        throw Refused(message);
    }
    return settings;
}

void check_combinations(const Settings& settings) {
    const std::pair<bool, const char*> contradictions[] = {
        {!settings.row_ids.empty() && settings.row_id.given(),
         "Can not request both a rowid range and a specific rowid value"},
        {!settings.node_counts.empty() && settings.node_count.given(),
         "Can not request both a num_nodes range and a specific num_nodes value"},
        {settings.row_id.empty(), "Invalid rowid range. Please check "},
        {settings.node_count.empty(), "Invalid num_nodes range. Please check "},
        {settings.time.empty(), "Invalid timestamp range. Please check "},
        {settings.duration.empty(), "Invalid duration range. Please check "}};
    for (const auto& [found, message] : contradictions)
        if (found)
            throw Refused(message);
}

void print_usage() {
    for (const Option& option : options()) {
        if (option.name.empty())
            std::cout << option.usage << "\n";
        else if (!option.usage.empty())
            std::cout << std::setw(25) << option.usage + "\t" << option.description << "\n";
    }
    std::vector<std::string> names;
    for (const auto& [name, column] : gorv::datastore::colmap)
        names.push_back(name);
    std::cout << "Valid field names are the following: " << gorv::str::vect_to_str(names, ", ")
              << "\n";
}
