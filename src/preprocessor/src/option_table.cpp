#include "option_table.h"

#include "pimmet/nodelist.h"
#include "preprocessor/options.h"
#include "preprocessor/print_handler.h"
#include "trindle/log.h"
#include "trindle/output_log.h"

#include <algorithm>
#include <charconv>
#include <climits>
#include <cstring>
#include <stdexcept>

namespace gorv::preproc {

namespace {

using log::ErrorLog;

bool refuse(const char* what, const std::string& value) {
    ErrorLog(log::ERROR) << "Invalid value specified for " << what << ": " << value << ".";
    return false;
}

// For files of which a run takes only one: the first stays.
bool set_once(std::string& setting, const std::string& value, const char* option,
              const char* what) {
    if (setting.empty())
        setting = value;
    else
        PrintHandler::print_duplicate(option, what);
    return true;
}

// The listing describes the last name, so nothing may come behind that.
bool add_fwd(Config& config, const std::string& name) {
    if (!config.common_opts.option_flags[CommonOptions::LIST_FWD]) {
        config.common_opts.option_flags.set(CommonOptions::FWD_CHOSEN);
        config.common_opts.fwd_attributes->fwd_file_list.push_back(name);
    }
    return true;
}

bool list_fwd(Config& config, const std::string& name) {
    if (config.common_opts.option_flags[CommonOptions::LIST_FWD]) {
        PrintHandler::print_duplicate("-X/--FWD_description", "Framework Definition");
    } else {
        config.common_opts.option_flags.set(CommonOptions::LIST_FWD);
        config.common_opts.fwd_attributes->fwd_file_list.push_back(name);
    }
    return true;
}

bool set_group_file(Config& config, const std::string& path) {
    if (config.common_opts.node_group_path.empty())
        log::OutputLog() << "-g/--groupfile is a beta feature currently in development.\n\n";
    return set_once(config.common_opts.node_group_path, path, "-g/--groupfile",
                    "set the group configuration file");
}

bool include_node(Config& config, const std::string& name) {
    if (!node::Nodelist::hostname_valid(name))
        return refuse("hostname", name);
    config.a_opts.filter.nodes.push_back(name);
    return true;
}

template <bool ascending>
bool sort_by(Config& config, const std::string& field) {
    try {
        Options::add_sort_field(config.a_opts.sorting, ascending, field);
        return true;
    } catch (const std::invalid_argument& error) {
        ErrorLog(log::ERROR) << error.what() << ", exiting.";
        return false;
    }
}

// A value that is no number of days is reported and doesn't end the run.
bool set_data_age(Config& config, const std::string& value) {
    const char* begin = value.data() + std::strspn(value.data(), " \t\n\v\f\r");
    unsigned days = 0;
    if (std::from_chars(begin, value.data() + value.size(), days).ec != std::errc() ||
        days > INT_MAX)
        refuse("threshold-too-old", value);
    else if (days > 0)
        config.layer_config.config_params.push_back(
            {"", "", "", "data-age-threshold", {std::to_string(days)}});
    return true;
}

bool set_min_severity(Config& config, const std::string& value) {
    ErrorLog(log::ERROR)
        << "'-x' has been deprecated. Instead use -z <informational|warning|critical>";
    try {
        config.post_opts.severity = std::stoi(value);
        return true;
    } catch (const std::logic_error&) {
        return refuse("severity", value);
    }
}

template <bool CollectOptions::*flag, bool value>
bool switch_to(Config& config, const std::string&) {
    config.c_opts.*flag = value;
    return true;
}

template <CommonOptions::OPTION_FLAGS flag>
bool request(Config& config, const std::string&) {
    config.common_opts.option_flags.set(flag);
    return true;
}

} // namespace

// clang-format off
const std::vector<Option> option_table = {
    {'C', {"re-collect-data"}, "", COLLECTORS, switch_to<&CollectOptions::is_recollect, true>,
     "deprecated, collect full data for a run"},
    {'D', {"db"}, "<filename>", ALWAYS,
     [](Config& config, const std::string& value) {
         config.common_opts.db_files.push_back(value);
         return true;
     },
     "use specific <filename> for database file (multiple allowed)"},
    {'F', {"fwd", "framework-definition"}, "<fwd>", EITHER, add_fwd,
     "specific framework definition (FWD) to collect/analyze (multiple allowed)"},
    {'S', {"ignore-subclusters"}, "", COLLECTORS, switch_to<&CollectOptions::ignore_subclusters, true>,
     "Ignores the subcluster keyword in nodefile <filename>"},
    {'X', {"FWD_description"}, "list | <fwd>", EITHER, list_fwd,
     "list the available FWDs, or details of a specific <fwd> framework definition"},
    {'a', {"all"}, "", COLLECTORS,
     [](Config& config, const std::string&) {
         if (!config.common_opts.option_flags[CommonOptions::LIST_FWD])
             ErrorLog(log::ERROR)
                 << "-a/--all has been deprecated. Please use Framework Definitions instead.";
         return add_fwd(config, "health_base");
     },
     ""},
    {'c', {"config"}, "<filename>", EITHER,
     [](Config& config, const std::string& value) {
         config.common_opts.configfile = value;
         return true;
     },
     "full path to configuration file, defaults to $GORV_ROOT/etc/gorv.xml"},
    {'e', {"environment-propagation-off"}, "", COLLECTORS,
     switch_to<&CollectOptions::env_propagation, false>,
     "Turns off environment variable propagation for select collector extensions"},
    {'f', {"nodefile", "machinefile", "nodelist"}, "<filename>", EITHER,
     [](Config& config, const std::string& value) {
         return set_once(config.common_opts.nodefile, value, "-f/--nodefile", "nodefile");
     },
     "<filename> contains line-separated list of compute node names"},
    {'g', {"groupfile", "grouplist", "nodegroup"}, "<filename>", ANALYZERS, set_group_file,
     "<filename> is xml file detailing specific nodegroups for gorv-analyze"},
    {'h', {"help"}, "", ALWAYS, request<CommonOptions::PRINT_USAGE>, "this message"},
    {'l', {"log-level", "level"}, "<value>", EITHER,
     [](Config& config, const std::string& value) { return Options::setLogLevel(value, config); },
     "output verbosity, <value> = [alert | critical | error | warning | notice | info | debug]"},
    {'n', {"node-include"}, "<node>", ANALYZERS, include_node,
     "Filters for only the specified <node> issues in the analyzer output (multiple allowed)"},
    {'o', {"logfile"}, "<filename>", ANALYZERS,
     [](Config& config, const std::string& value) {
         return set_once(config.post_opts.outputFile, value, "-o/--logfile", "set the logfile");
     },
     "<filename> to write output to, default is gorv_results.log"},
    {'r', {"permutations"}, "<#>", COLLECTORS,
     [](Config& config, const std::string& value) {
         return Options::setPermutations(value, config);
     },
     "<#> number of compute node pair permutations for data collection (default = 1)"},
    {'t', {"threshold-too-old"}, "<#>", ANALYZERS, set_data_age,
     "<#> number of days for analysis to use for comparison (default = 7)"},
    {'v', {"version"}, "", ALWAYS, request<CommonOptions::PRINT_VERSION>,
     "returns the version information"},
    {'x', {"min-severity"}, "<#>", ANALYZERS, set_min_severity, ""},
    {'z', {"fail-level"}, "<severity>", ANALYZERS,
     [](Config& config, const std::string& value) {
         return Options::setSeverity(value, config.post_opts.severity);
     },
     "lowest level of failures, <severity> = [informational | warning | critical]"},
    {'\1', {"sort-asc"}, "<field>", ANALYZERS, sort_by<true>,
     "ascending sort of <field> [id | node | severity]"},
    {'\1', {"sort-desc"}, "<field>", ANALYZERS, sort_by<false>,
     "descending sort of <field> [id | node | severity]"},
};
// clang-format on

const Option* find_option(int letter) {
    const auto found = std::ranges::find(option_table, letter, &Option::letter);
    return found == option_table.end() ? nullptr : &*found;
}

} // namespace gorv::preproc
