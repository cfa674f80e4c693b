#include "preprocessor/preprocessor.h"

#include "derived_settings.h"
#include "keeve/datastore.h"
#include "nodes.h"
#include "pimmet/engine_helper.h"
#include "pimmet/nodelist.h"
#include "preprocessor/clips_parser.h"
#include "preprocessor/collector_settings.h"
#include "preprocessor/config_parser.h"
#include "preprocessor/node_group_parser.h"
#include "preprocessor/print_handler.h"
#include "preprocessor/provider_description.h"
#include "preprocessor/rule_xml_parser.h"
#include "trindle/log.h"
#include "trindle/output_log.h"
#include "trindle/paths.h"

#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <cstdlib>
#include <string_view>

namespace gorv::preproc {

namespace {

using datastore::DataStoreParseUtility;
using log::ErrorLog;

// Only what is allowed in a signal handler. All output before it has been flushed.
void terminate(int signal) {
    constexpr std::string_view text = "\nPreprocessor: caught signal. Cleaning up.\n";
    [[maybe_unused]] auto written = write(STDOUT_FILENO, text.data(), text.size());
    _exit(signal);
}

int fail(const char* reason) {
    ErrorLog(log::ERROR) << reason;
    return 1;
}

void set_config_xsd(Config& config) {
    const char* schema = std::getenv("GORV_CONFIG_XSD");
    config.common_opts.configxsd =
        schema ? schema : config.layer_config.install_path + installed::CONFIGURATION_SCHEMA;
}

void set_env_prop_on_off(Config& config) {
    const char* off = std::getenv("GORV_TURN_OFF_ENV_PROPAGATION");
    if (off && std::string_view(off) == "true")
        config.c_opts.env_propagation = false;
}

// Without a usable number the database closes at once; a negative one leaves the default.
void set_db_close_delay(Config& config) {
    const char* text = std::getenv("GORV_COLLECT_DATABASE_CLOSE_DELAY");
    int delay = 0;
    if (!text) {
        ErrorLog(log::WARNING) << "Value of GORV_COLLECT_DATABASE_CLOSE_DELAY pointer is NULL";
    } else {
        try {
            delay = std::stoi(text);
        } catch (const std::logic_error& error) {
            ErrorLog(log::WARNING)
                << "Invalid value of GORV_COLLECT_DATABASE_CLOSE_DELAY: " << text;
            ErrorLog(log::DEBUG) << error.what();
        }
    }
    if (delay < 0) {
        ErrorLog(log::WARNING) << "Invalid value of GORV_COLLECT_DATABASE_CLOSE_DELAY: " << delay;
        return;
    }
    config.c_opts.database_close_delay = delay;
    ErrorLog(log::INFO) << "GORV_COLLECT_DATABASE_CLOSE_DELAY = " << delay;
}

void read_diagnoses(Config& config) {
    const std::string rules =
        config.layer_config.install_path + util::AnalyzeConstants::DEFAULT_KB_PATH() + "/rules/";
    config.post_opts.mapped_diagnoses.clear();
    clips_parser::parse_diagnoses(rules + "diagnosis.clp", config);
    clips_parser::parse_diagnoses(rules + "shared_diagnosis.clp", config);
}

// Warnings tell what files say in vain. As long as it lives, they are written at the usual level
// too, unless the user has chosen that one.
class FileWarnings {
public:
    explicit FileWarnings(bool is_level_chosen) {
        if (level_ == log::ERROR && !is_level_chosen)
            log::LOG_LEVEL = log::WARNING;
    }
    FileWarnings(const FileWarnings&) = delete;
    FileWarnings& operator=(const FileWarnings&) = delete;
    ~FileWarnings() { log::LOG_LEVEL = level_; }

private:
    const int level_ = log::LOG_LEVEL;
};

// What the main configuration and the command line name, but for node groups.
int read_named_files(Config& config, FWDParser& definitions, const std::string& etc) {
    if (ConfigParser::load_default_fwds(config) == 1)
        return 1;
    if (ConfigParser::parse_type_map(config, etc + "CLIPS_type_map.xml", etc + "type_map.xsd") == 1)
        return fail("Could not parse CLIPS type map.\n");
    if (definitions.load_fwds(config, true) == 1)
        return fail("Could not load framework definitions.\n");
    if (ConfigParser::parse_tag_message_schema(config, etc + "schema_map.xsd") == 1)
        return fail("Could not load message category mapping files");
    if (!config.operation_list[Config::COLLECT])
        read_standard_providers(config, config.common_opts.configfile);
    else if (read_config(config, config.common_opts.configfile) != 0)
        return 1;
    if (!build_provider_list(config))
        return fail("No providers found.\n");
    return 0;
}

// Whether the stages have what they need.
bool CheckConfiguration(Config& config) {
    if (config.operation_list[Config::ANALYZE])
        read_diagnoses(config);
    if (!find_nodes(config))
        return false;
    if (config.operation_list[Config::COLLECT])
        PrintHandler::print_deprecation_messages(config.common_opts);
    return true;
}

void cmd_analyze(Config& config) {
    config.operation_list.set(Config::ANALYZE).set(Config::POSTPROCESSOR);
}

void cmd_collect(Config& config) {
    config.operation_list.set(Config::COLLECT);
    set_db_close_delay(config);
    PrintHandler::print_deprecation_messages(config.common_opts);
}

// The tools for one half of the work say so with a command word in front of their
// options; the program's own name tells nothing.
struct cmd_struct {
    std::string_view cmd;
    const char* name_ending; // of the tool, as reports show it
    void (*fn)(Config&);     // chooses the stages
};

constexpr cmd_struct commands[] = {{"10", "-analyze", cmd_analyze},
                                   {"01", "-collect", cmd_collect}};

const cmd_struct* check_cmd_existence(std::string_view word) {
    const auto found = std::ranges::find(commands, word, &cmd_struct::cmd);
    return found == std::end(commands) ? nullptr : found;
}

} // namespace

int Preprocessor::Run(Config& config, int argc, char** argv) {
    std::signal(SIGINT, terminate);
    log::OutputLog::set_out_streams("", std::ios::out | std::ios::trunc);
    try {
        set_defaults_in_config(config);
        update_paths(config);
        if (!config.common_opts.api_ctrl_enabled)
            if (const int result = ProcessCommand(argc, argv, config); result != 0)
                return result;
        log::OutputLog() << util::EngineHelper::format_header() << "\n";
        return read_configuration(config);
    } catch (const log::AlreadyLogged&) {
        return 1;
    } catch (const std::exception& error) {
        return fail(error.what());
    }
}

int Preprocessor::read_configuration(Config& config) {
    const std::string etc = config.layer_config.install_path + installed::SETTINGS + "/";
    const bool is_level_chosen = !config.common_opts.log_level.empty(); // not yet by the file
    set_config_xsd(config);
    set_env_prop_on_off(config);
    const bool judges_or_collects = config.common_opts.update_cluster_definitions;
    if (judges_or_collects && !CheckConfiguration(config))
        return 1;

    if (ConfigParser::parse_configuration_xml(config) == 1)
        return fail("Could not parse configuration XML.\n");
    if (!judges_or_collects)
        return 0;
    {
        const FileWarnings shown(is_level_chosen);
        if (const int result = read_named_files(config, fwd_parse, etc); result != 0)
            return result;
    }

    try {
        DataStoreParseUtility::initializeDatastoreExtensions(config.common_opts.datastore_cfg_list);
    } catch (const std::runtime_error& error) {
        ErrorLog(log::ERROR) << error.what(); // the user can mend most reasons
        return fail("Database failed to initialize.");
    }

    const FileWarnings shown(is_level_chosen);
    if (NodeGroupParser::parse_group_file(config) == 1) {
        log::OutputLog() << "Error in parsing node group file: "
                         << config.common_opts.node_group_path << "\n";
        return 1;
    }
    find_database_names(config);
    PrintHandler::print_database();
    populate_config_params_checks(config);
    return 0;
}

int Preprocessor::ProcessCommand(int argc, char** argv, Config& config) {
    const cmd_struct* command = argc > 1 ? check_cmd_existence(argv[1]) : nullptr;
    options_parse.subcommand = command != nullptr;

    config.common_opts.option_flags.reset();
    std::string& shown = config.common_opts.cmdline;
    shown = str::basename(argv[0]) + (command ? command->name_ending : "");
    for (int i = command ? 2 : 1; i < argc; ++i)
        shown += std::string(" ") + argv[i];

    if (command)
        command->fn(config);
    else
        config.operation_list.set(Config::COLLECT).set(Config::ANALYZE).set(Config::POSTPROCESSOR);
    return ProcessArgs(argc, argv, config);
}

int Preprocessor::ProcessArgs(int argc, char** argv, Config& config) {
    if (!options_parse.parse_args(argc, argv, config))
        return 1;
    if (!PrintHandler::print_opts(config))
        return NOTHING_TO_RUN;
    if (config.common_opts.option_flags[CommonOptions::LIST_FWD]) {
        const std::string name = config.common_opts.fwd_attributes->fwd_file_list.back();
        return fwd_parse.print_fwds_with_rules(name, config) ? NOTHING_TO_RUN : 1;
    }
    return 0;
}

int Preprocessor::cmd_generate_solutions(int argc, char** argv, Config& config) {
    if (argc < 2 || std::string_view(argv[1]) != "generate_rules")
        return 0;
    config.operation_list.reset();
    if (argc != 3) {
        log::OutputLog() << "Usage: gorv generate_rules <expected_data_xml_file>\n";
        return 1;
    }
    config.operation_list.set(Config::RULES_GENERATOR);
    config.rule_config.rules_xml = str::expand_path(argv[2]);
    const std::string etc = config.layer_config.install_path + installed::SETTINGS;
    config.rule_config.rules_xsd = etc + "/rules_generator.xsd";
    config.rule_config.analysis_xsd = etc + "/analysis_map.xsd";
    return parseRulesXML(config);
}

void Preprocessor::set_defaults_in_config(Config& config) {
    if (config.layer_config.install_path.empty())
        config.layer_config.install_path = node::get_default_path();
    // The embedding API may have named a file of its own.
    if (!config.common_opts.api_ctrl_enabled || config.common_opts.configfile.empty())
        config.common_opts.configfile = config.layer_config.install_path + installed::CONFIGURATION;
}

void Preprocessor::update_paths(Config& config) {
    config.layer_config.install_path = node::get_default_path();
    if (config.layer_config.bin_path.empty())
        config.layer_config.bin_path = config.layer_config.install_path + "/bin";
    DataStoreParseUtility::set_default_install_path(config.layer_config.install_path);
}

int Preprocessor::parse_provider_config_xml(provider_config& provider, const std::string& path,
                                            const Config& config,
                                            const std::string& auxiliary_path) {
    return read_provider_description(provider, path, config, auxiliary_path);
}

} // namespace gorv::preproc
