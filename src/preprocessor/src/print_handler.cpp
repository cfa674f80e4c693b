#include "preprocessor/print_handler.h"

#include "datastore_name.h"
#include "keeve/datastore.h"
#include "option_table.h"
#include "pimmet/engine_helper.h"
#include "pimmet/nodelist.h"
#include "trindle/log.h"
#include "trindle/output_log.h"
#include "trindle/strings.h"
#include "trindle/wrap.h"

#include <cctype>
#include <iostream>
#include <utility>

namespace gorv::preproc {

namespace {

using log::OutputLog;
using util::EngineHelper;

// The options at the top of every help text.
const std::string quick_opts = "cfFhlvX";

const std::pair<const char*, const char*> keyword_map[] = {
    {"#", "integer value"},
    {"field", "values to use are [id | node | severity]"},
    {"filename", "full pathname and filename to use"},
    {"fwd", "name of a specific framework definition to use or path to the XML file"},
    {"node", "id of a single specific node"},
    {"severity", "values to use are [informational | warning | critical]"},
    {"value", "values to use are [alert | critical | error | warning | notice | info | debug]"}};

// The ":" ends the option; the layout aligns what follows and takes it out.
std::string format_usage_output(const Option& option, const std::string& text) {
    const std::string head = std::isalpha(option.letter) ? std::string("  -") + option.letter +
                                                               ",  " + option.long_form() + ":"
                                                         : "  " + option.long_form() + ": ";
    return head + text + "\n";
}

std::string quick_list() {
    std::string lines;
    for (char letter : quick_opts)
        lines += format_usage_output(*find_option(letter), "");
    return lines;
}

std::string option_list(CommonHelpers::OPERATION_TYPE tool) {
    std::string lines;
    for (const Option& option : option_table)
        if (option.is_for(tool) && !option.help.empty())
            lines +=
                format_usage_output(option, (std::isalpha(option.letter) ? " " : "") + option.help);
    return lines;
}

std::string keyword_list() {
    std::string lines;
    for (const auto& [keyword, meaning] : keyword_map)
        lines += std::string("   ") + keyword + ": " + meaning + "\n";
    return lines;
}

std::string wrapped(const std::string& text, const std::string& indent = "") {
    return str::word_wrap(str::printable(text), 0, indent);
}

std::string terminal_line() {
    return std::string(str::terminal_width(), '-');
}

} // namespace

bool PrintHandler::print_opts(const Config& config) {
    const auto& flags = config.common_opts.option_flags;
    if (flags[CommonOptions::PRINT_USAGE]) {
        EngineHelper::print_copyright();
        print_args(CommonHelpers::set_to_enum(config));
    } else if (flags[CommonOptions::PRINT_VERSION]) {
        OutputLog() << EngineHelper::format_header();
        EngineHelper::print_copyright();
    } else if (flags[CommonOptions::PRINT_PRODUCT]) {
        EngineHelper::print_copyright();
    } else {
        return true;
    }
    return false;
}

void PrintHandler::print_args(CommonHelpers::OPERATION_TYPE tool) {
    if (tool == CommonHelpers::NONE)
        tool = CommonHelpers::BOTH;
    const char* name = tool == CommonHelpers::COLLECT   ? "gorv-collect"
                       : tool == CommonHelpers::ANALYZE ? "gorv-analyze"
                                                        : "gorv";
    const int width = str::terminal_width();
    OutputLog() << "Usage: " << name << " [options]\n";
    OutputLog() << str::column_wrap(quick_list(), width, " ", ':', true) << "\n[options]\n";
    OutputLog() << str::column_wrap(option_list(tool), width, " ", ':', true) << "\n[keywords]\n";
    OutputLog() << str::column_wrap(keyword_list(), width, "", ':', false);
    OutputLog() << "\nFor more details and examples, please see " << node::get_default_path()
                << "/doc\n\n";
}

void PrintHandler::print_deprecation_messages(const CommonOptions& options) {
    for (const std::string& message : options.deprecation_messages)
        std::cerr << str::printable(message);
}

void PrintHandler::print_duplicate(const std::string& option, const std::string& what) {
    std::cerr << "WARNING: " << option << " only supports one " << what << " at a time.\n"
              << "WARNING: Only the first specified " << what << " will be used.\n\n";
}

void PrintHandler::print_database() {
    for (const auto& [config, extension] :
         datastore::DataStoreParseUtility::get_datastore_vector()) {
        if (!config.source_types[0])
            continue;
        const bool is_file = config.type == datastore::DatabaseType::SQLITE;
        log::ErrorLog(log::NOTICE)
            << "Database: " << config.instance_name << (is_file ? ", at: " : ", ")
            << datastore_name(config) << (is_file ? ".\n" : ".\n\n");
    }
}

void PrintHandler::print_dashes() {
    OutputLog piece;
    print_dashes(piece.stream(), 80, '-');
}

void PrintHandler::print_dashes(std::ostream& out, int count, char c) {
    out << std::string(count, c) << "\n";
}

void PrintHandler::print_list(const std::string& prefix, const std::vector<std::string>& lines) {
    for (const std::string& line : lines)
        OutputLog() << prefix << line << "\n";
}

void PrintHandler::print_fwd_rules_list(const std::string& indent,
                                        const std::vector<std::string>& rules) {
    for (const std::string& rule : rules)
        OutputLog() << wrapped(rule, indent) << "\n";
}

void PrintHandler::print_fwd_list_header(const std::string& directory) {
    OutputLog() << terminal_line() << "\n\nFramework definition file path: " << directory
                << "\n\nFramework definition list: \n";
}

void PrintHandler::print_fwd_rules_header(const std::string& name, const std::string& path,
                                          const std::string& rule_base,
                                          const std::string& provider_path,
                                          const std::string& description_indent,
                                          const std::string& description) {
    OutputLog() << terminal_line() << "\n"
                << wrapped("Framework definition name: " + name + "\n")
                << wrapped("Framework definition path: " + path + "\n")
                << wrapped("Rule Path: " + rule_base + "/rules/\n")
                << wrapped("Provider Path: " + provider_path + "\n\n") << "Description:\n"
                << wrapped(description_indent + description + "\n", description_indent);
}

void PrintHandler::print_string_with_border(const std::string& title, char border) {
    OutputLog() << "\n" << title << "\n" << std::string(title.size(), border) << "\n\n";
}

} // namespace gorv::preproc
