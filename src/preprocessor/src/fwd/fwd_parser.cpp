#include "preprocessor/fwd_parser.h"

#include "KESTA_2/system/files.h"
#include "fwd/fwd_loader.h"
#include "pimmet/engine_helper.h"
#include "preprocessor/config_parser.h"
#include "preprocessor/print_handler.h"
#include "trindle/log.h"
#include "trindle/output_log.h"
#include "trindle/strings.h"
#include "trindle/wrap.h"

#include <algorithm>

namespace gorv::preproc {

namespace {

const std::string indent(5, ' ');

std::string directory_of(const std::string& path) {
    return path.substr(0, path.rfind('/') + 1);
}

void print_section(const std::string& title, const std::vector<std::string>& names) {
    PrintHandler::print_string_with_border(title, '-');
    PrintHandler::print_list(indent, names);
}

void print_fwd_info(const Fwd& fwd, const std::string& rule_base) {
    PrintHandler::print_fwd_rules_header(fwd.name, directory_of(fwd.full_path), rule_base,
                                         fwd.provider_path + "/", indent, fwd.fwd_desc);
    std::vector<std::string> names;
    for (const auto& group : fwd.fwdNode->group_list)
        for (const auto& member : group)
            names.push_back(member->fwd->name);
    if (!names.empty())
        print_section("Includes the following framework definitions:", names);

    names.clear();
    for (const auto& group : fwd.pgroups)
        for (const auto& provider : group)
            names.push_back(provider->baseinfo.provider_name);
    if (!names.empty())
        print_section("Includes the following providers:", names);

    if (!fwd.rule_list.empty()) {
        std::vector<std::string> lines;
        for (const Rule& rule : fwd.rule_list) {
            const std::string text = str::clean_previous_formatting(rule.description);
            if (!text.empty()) {
                lines.push_back(rule.name_with_path + ":");
                lines.push_back("    " + text + "\n");
            }
        }
        PrintHandler::print_string_with_border("Includes the following rules:", '-');
        PrintHandler::print_fwd_rules_list(indent, lines);
    }
}

void print_fwd_info_all(const Fwd& fwd, const std::string& rule_base) {
    print_fwd_info(fwd, rule_base);
    for (const auto& group : fwd.fwdNode->group_list)
        for (const auto& member : group)
            print_fwd_info_all(*member->fwd, rule_base);
}

bool print_fwds_rules(const std::string& name, Config& config, const FWDParser& defaults) {
    if (!FwdLoader(config, defaults).recurse_fwd(process_fwd(config, name))) {
        log::ErrorLog(log::ERROR) << "Invalid XML File";
        return false;
    }
    for (const auto& root : config.common_opts.fwd_attributes->fwd_roots)
        print_fwd_info_all(*root->fwd, defaults.default_kb_path);
    PrintHandler::print_dashes();
    return true;
}

// What editors and a renewed installation leave beside a file.
bool is_leftover(const std::string& path) {
    return str::remove_path(path).starts_with('.') || path.ends_with('~') ||
           path.ends_with(".new") || path.ends_with(".old");
}

// Every other file of the folder is one, whatever its name ends in.
void print_fwds_list(const std::string& root) {
    std::vector<KESTA_2_18::strings::ustring8> files;
    KESTA_2_18::system::get_directory_files(
        KESTA_2_18::strings::ustring8(root + util::CommonConstants::DEFAULT_FWD_PATH()), files);
    std::erase_if(files, is_leftover);
    if (!files.empty())
        log::OutputLog() << gorv::util::EngineHelper::format_header();

    // The files of one folder follow each other.
    for (auto file = files.begin(); file != files.end();) {
        const std::string directory = directory_of(*file);
        std::vector<std::string> names;
        for (; file != files.end() && directory_of(*file) == directory; ++file) {
            const std::string name = str::remove_path(*file);
            names.push_back(name.substr(0, name.rfind('.')));
        }
        std::ranges::sort(names);
        PrintHandler::print_fwd_list_header(str::squeeze(directory, '/'));
        PrintHandler::print_list(indent, names);
    }
}

} // namespace

void FWDParser::update_defaults(const Config& config) {
    const std::string& root = config.layer_config.install_path;
    set_default_paths(root + installed::SETTINGS + "/fwd.xsd", root + installed::ANALYZER_PLUGINS,
                      root + util::AnalyzeConstants::DEFAULT_KB_PATH(), root + installed::PROVIDERS,
                      root + installed::PROVIDER_AUXILIARY, root + installed::SETTINGS);
}

void FWDParser::set_default_paths(const std::string& xsd, const std::string& plugins,
                                  const std::string& kb, const std::string& providers,
                                  const std::string& auxiliary, const std::string& includes) {
    default_xsd_path = xsd;
    default_plugin_path = plugins;
    default_kb_path = kb;
    default_pcfg_dir = providers;
    default_p_aux_path = auxiliary;
    default_cfg_dir = includes;
}

int FWDParser::load_fwds(Config& config, bool refresh) {
    if (refresh)
        update_defaults(config);
    FwdLoader loader(config, *this);
    for (const std::string& name : config.common_opts.fwd_attributes->fwd_file_list) {
        const std::string path = process_fwd(config, name);
        if (!loader.recurse_fwd(path)) {
            log::ErrorLog(log::DEBUG) << "Runtime error: Could not process " << path;
            return 1;
        }
    }
    // The files that the definitions named describe either tables or reports.
    const std::string schemas = config.layer_config.install_path + installed::REPORT_SETTINGS + "/";
    if (ConfigParser::parse_postproc_table_config(config, schemas + "table.xsd") == 1 &&
        ConfigParser::parse_postproc_reports_config(config, schemas + "postproc.xsd") == 1)
        return 1;
    return ConfigParser::parse_kb_config(config, schemas + "postproc.xsd");
}

bool FWDParser::print_fwds_with_rules(const std::string& name, Config& config) {
    update_defaults(config);
    if (name != "list")
        return print_fwds_rules(name, config, *this);
    print_fwds_list(config.layer_config.install_path);
    return true;
}

} // namespace gorv::preproc
