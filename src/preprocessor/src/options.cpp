#include "preprocessor/options.h"

#include "option_table.h"
#include "pimmet/engine_helper.h"
#include "preprocessor/print_handler.h"
#include "setting_values.h"
#include "trindle/log.h"
#include "trindle/numbers.h"
#include "trindle/strings.h"

#include <getopt.h>

#include <cctype>
#include <charconv>
#include <cstddef>
#include <iterator>
#include <stdexcept>
#include <utility>

namespace gorv::preproc {

namespace {

using log::ErrorLog;

std::string short_options() {
    std::string letters;
    for (const Option& option : option_table)
        if (std::isalpha(option.letter))
            letters += option.letter + std::string(option.argument.empty() ? "" : ":");
    return letters;
}

std::vector<::option> long_options() {
    std::vector<::option> options;
    for (const Option& option : option_table)
        for (const char* name : option.names)
            options.push_back({name, option.argument.empty() ? no_argument : required_argument,
                               nullptr, option.letter});
    options.push_back({});
    return options;
}

// What getopt has found; the place is that of a long form, or -1. Long forms may share a letter:
// then what they begin with in common stands for the first.
const Option* found_option(int letter, std::ptrdiff_t place) {
    if (place < 0)
        return find_option(letter);
    for (const Option& option : option_table)
        if ((place -= std::ssize(option.names)) < 0)
            return &option;
    return nullptr;
}

bool refuse(Config& config) {
    config.common_opts.option_flags.set(CommonOptions::PRINT_USAGE);
    PrintHandler::print_opts(config);
    return false;
}

} // namespace

bool Options::parse_args(int argc, char** argv, Config& config) {
    static const std::string shortopts = short_options();
    static const std::vector<::option> longopts = long_options();
    const auto tool = CommonHelpers::set_to_enum(config);

    std::vector<char*> arguments(argv, argv + argc);
    if (subcommand)
        arguments.erase(arguments.begin() + 1);
    const int count = int(arguments.size());
    arguments.push_back(nullptr);

    optind = 0; // forgets where an earlier command line of this process ended
    int letter, place = -1;
    while ((letter = getopt_long(count, arguments.data(), shortopts.c_str(), longopts.data(),
                                 &place)) != -1) {
        const Option* option = found_option(letter, std::exchange(place, -1));
        if (!option) // getopt has said why
            return refuse(config);
        // The empty text of a variable that isn't set would choose other data than was meant.
        if (optarg && !*optarg) {
            ErrorLog(log::ERROR) << "Option --" << option->names.front()
                                 << " has an empty value. Is a variable not set?";
            return refuse(config);
        }
        const bool is_known = option->is_for(tool);
        if (is_known && option->apply(config, optarg ? optarg : ""))
            continue;
        if (is_known) // and the value was refused with a reason
            return refuse(config);
        if (tool == CommonHelpers::COLLECT)
            ErrorLog(log::ERROR) << argv[0] << "-collect: invalid option -- cannot run "
                                 << "gorv-collect on analyze only options.";
        if (tool == CommonHelpers::ANALYZE)
            ErrorLog(log::ERROR) << argv[0] << "-analyze: invalid option -- cannot run "
                                 << "gorv-analyze on collect only options.";
        return refuse(config);
    }

    if (optind >= count)
        return true;
    std::string stray;
    for (int i = optind; i < count; ++i)
        stray += std::string(arguments[i]) + " ";
    ErrorLog(log::ERROR) << "Invalid option flag arguments: " << stray << "\n";
    return refuse(config);
}

bool Options::setPermutations(const std::string& text, Config& config) {
    const std::string lower = str::lower(text);
    int count = 0;
    std::from_chars(lower.data(), lower.data() + lower.size(), count);
    if (lower != "all" && (count < 0 || lower != std::to_string(count))) {
        ErrorLog(log::ERROR) << "Invalid value specified for number of nodelist permutations"
                             << " in the command line. Valid values are positive integers,"
                             << " the keyword 'all', or the number 0 to represent all.";
        return false;
    }
    config.c_opts.cluster_permutations = int(str::get_num_permutations_from_string(
        lower, config.c_opts.cluster_permutations, "the command line"));
    config.c_opts.override_cluster_permutations = true;
    ErrorLog(log::DEBUG) << "Over riding XML specified permutations with value: "
                         << config.c_opts.cluster_permutations;
    return true;
}

bool Options::setLogLevel(const std::string& text, Config& config) {
    if (!look_up(log::LOG_LEVEL_MAP, text, log::LOG_LEVEL)) {
        ErrorLog(log::ERROR) << "Invalid value specified for log-level: " << text << ".";
        ErrorLog(log::ERROR) << "Recognized values are (in increasing order of verbosity): alert, "
                                "critical, error, warning, notice, info, debug [default = error].";
        return false;
    }
    config.common_opts.log_level = text;
    if (log::LOG_LEVEL == log::DEBUG)
        config.common_opts.debug = true;
    return true;
}

bool Options::setSeverity(const std::string& text, std::int32_t& severity) {
    const auto band = util::SEVERITY_LEVELS.find(text);
    if (band == util::SEVERITY_LEVELS.end()) {
        ErrorLog(log::ERROR) << "Invalid value specified for severity: " << text << ".";
        ErrorLog(log::ERROR) << "Recognized values are (in increasing order of severity): "
                                "informational, warning, and critical [default = warning].";
        return false;
    }
    severity = std::get<0>(band->second);
    return true;
}

void Options::add_sort_field(std::vector<Sorting>& sorting, bool ascending,
                             const std::string& field) {
    try {
        sorting.emplace_back(ascending, enums::convert_sorting_field(field));
    } catch (const std::invalid_argument&) {
        throw std::invalid_argument("unsupported sort field: '" + field + "'");
    }
}

} // namespace gorv::preproc
