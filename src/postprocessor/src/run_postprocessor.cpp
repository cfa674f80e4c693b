#include "postprocessor/run_postprocessor.h"

#include "messages.h"
#include "pimmet/scan_files.h"
#include "postprocessor/extension.h"
#include "postprocessor/issue_processor.h"
#include "postprocessor/report_files.h"
#include "postprocessor/utility_functions.h"
#include "trindle/library.h"
#include "trindle/log.h"
#include "trindle/output_log.h"
#include "trindle/paths.h"
#include "trindle/strings.h"

#include <sys/ioctl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <exception>
#include <filesystem>
#include <iostream>
#include <map>
#include <set>

namespace gorv::postprocessor {

namespace {

// Where an extension writes; all others write to the screen.
const std::map<std::string, std::string> output_files = {{"reports", RESULTS_LOG},
                                                         {"gorv_output_log", RESULTS_LOG},
                                                         {"tamsel", RESULTS_LOG},
                                                         {"gorv_execution_warnings", WARNINGS_LOG},
                                                         {"gorv_json", RESULTS_JSON}};

// The user can name the log; the JSON file then lies beside it, but not among devices.
std::string output_file(const std::string& extension, const std::string& users_log) {
    const auto found = output_files.find(extension);
    if (found == output_files.end())
        return "";
    if (str::stripws(users_log).empty())
        return found->second;
    if (found->second == RESULTS_LOG)
        return users_log;
    std::error_code error;
    const std::string folder = str::dirname(users_log); // /dev/stdout may lead to a plain file
    const bool device =
        folder == "/dev" || folder == "/dev/fd" || std::filesystem::is_other(users_log, error);
    if (found->second == RESULTS_JSON && !device) {
        const std::string json = std::filesystem::path(users_log).replace_extension(".json");
        return json == users_log ? users_log + ".json" : json;
    }
    return found->second;
}

// Names tell little: "./a" is "a", and a link leads elsewhere.
bool is_same_file(const std::string& a, const std::string& b) {
    if (a.empty() || b.empty())
        return a == b;
    const std::filesystem::path first = str::expand_path(a), second = str::expand_path(b);
    std::error_code error;
    return std::filesystem::equivalent(first, second, error) ||
           std::filesystem::weakly_canonical(first, error) ==
               std::filesystem::weakly_canonical(second, error);
}

// What the command line, the configuration and the definitions name for the run to read.
std::vector<std::string> input_files(const Config& config) {
    const CommonOptions& options = config.common_opts;
    std::vector<std::string> files{options.nodefile, options.configfile, options.node_group_path,
                                   options.p_configfile};
    const auto add = [&](const std::vector<std::string>& more, const std::string& folder = "") {
        for (const std::string& file : more)
            files.push_back(folder + file);
    };
    add(options.db_files);
    for (const std::string& datastore : options.datastores) // a file, or parameters of a connection
        add({datastore.find('=') == datastore.npos ? str::expand_path(datastore) : datastore});
    add(config.a_opts.kb_configs);
    add(config.post_opts.postproc_configs);
    add(config.post_opts.message_schema_configs);
    for (const auto& [name, provider] : options.m_provider_configs)
        add({provider->baseinfo.provider_cfg_file});
    for (const auto& [path, definition] : options.fwd_attributes->fwds) {
        add({path});
        add(definition->kb_mods);
        for (const Rule& rule : definition->rule_list) // also of files that those load
            add({rule.name_with_path});
        for (const MessageCatalog& group : definition->message_catalogs)
            add(group.catalogs, group.msg_path);
    }
    return files;
}

// Empty when there is none at all. Else one that is missing keeps its place, and fails there like
// one that is broken: so its file of an earlier run doesn't pass for this run's.
std::vector<std::string> find_extensions(const Config& config) {
    std::vector<std::string> libraries;
    bool any_found = false;
    const auto scan = [&](const std::vector<gorv::PostprocessorExtension>& wanted) {
        for (const auto& [names, entries, path] : wanted)
            for (const std::string& name : names) {
                const std::vector<std::string> found = util_extensions::scan_files(path, {name});
                libraries.push_back(found.empty() ? str::rstrip(path, "/") + "/" + name + ".so"
                                                  : found.front());
                any_found |= !found.empty();
            }
    };
    scan(config.post_opts.postproc_extensions);
    if (!any_found)
        for (const auto& [path, fwd] : config.common_opts.fwd_attributes->fwds)
            scan(fwd->postproc_extensions);
    if (!any_found)
        scan({{{"fennimar", "tamsel", "gorv_execution_warnings"},
               {},
               config.layer_config.install_path + installed::REPORT_EXTENSIONS}});
    if (!any_found)
        return {};

    std::set<std::string> known;
    std::erase_if(libraries, [&](const std::string& path) { return !known.insert(path).second; });
    return libraries;
}

// Reports use wider terminals, and narrower ones, than other texts do.
int screen_width() {
    winsize size{};
    const bool known = ioctl(STDIN_FILENO, TIOCGWINSZ, &size) == 0;
    return known && size.ws_col > 0 && size.ws_col <= 512 ? size.ws_col : 80;
}

bool open_output(const std::string& file) {
    try {
        return log::OutputLog::set_out_streams(file, std::ios::out | std::ios::trunc);
    } catch (const std::exception&) {
        log::tell("Error opening output file " + file + ".");
        return false;
    }
}

// Opens an extension's library for as long as it makes and runs the extension.
bool run_extension(const std::string& path, PostprocessorExtensionData& data) {
    Library library(path, RTLD_LAZY);
    if (!library) {
        log::tell("Error opening extension library " + path + ": '" + library.error() + "'");
        return false;
    }
    const auto make = library.function<decltype(create)>("create");
    if (!make) {
        log::tell("Error loading constructor for: " + path);
        return false;
    }
    try {
        const std::unique_ptr<PostprocessorExtension> extension(make(data));
        if (!extension) {
            log::tell("Error creating constructor for: " + path);
            return false;
        }
        if (extension->run() != 1)
            return true;
        log::tell("Error running postprocessor extension: " + path);
    } catch (const std::exception& error) {
        log::tell("Error running postprocessor extension: " + path + ": " + error.what());
    } catch (...) { // the base library's exceptions are no standard ones
        log::tell("Error running postprocessor extension: " + path);
    }
    return false;
}

// Pieces of output keep quiet about a full disk; their stream remembers it.
bool is_complete(const std::ostream& stream, const std::string& name) {
    if (stream.fail())
        log::tell("Error writing " + name + ".");
    return !stream.fail();
}

} // namespace

std::string endangered_file(const Config& config) {
    const std::vector<std::string> inputs = input_files(config);
    for (const auto& [extension, name] : output_files)
        for (const std::string& input : inputs)
            if (std::error_code error;
                std::filesystem::is_regular_file(input, error) &&
                is_same_file(output_file(extension, config.post_opts.outputFile), input))
                return input;
    return "";
}

std::string unwritable_file(const Config& config) {
    for (const gorv::PostprocessorExtension& wanted : config.post_opts.postproc_extensions)
        for (const std::string& name : wanted.extensions) {
            const std::string file = output_file(name, config.post_opts.outputFile);
            const std::string path = str::expand_path(str::stripws(file));
            if (std::error_code error; std::filesystem::is_directory(path, error))
                return file + ": it is a folder";
            if (path.empty() || eaccess(path.c_str(), W_OK) == 0)
                continue;
            if (errno != ENOENT || eaccess(str::dirname(path).c_str(), W_OK | X_OK) != 0)
                return str::errno_text(file);
        }
    return "";
}

void check_messages(const Config& config) {
    MessageTranslator::LoadCatalogs(*config.common_opts.fwd_attributes,
                                    config.layer_config.install_path);
}

void process_issues(const std::shared_ptr<Config>& config) {
    IssueProcessor::ProcessIssues(config);
}

int run_postprocessor(const std::shared_ptr<Config>& config) {
    PostprocessorExtensionData data;
    IssueProcessor::ProcessIssues(config, data);
    int result = UtilityFunctions::fillOutputData(*config, data);

    const std::vector<std::string> libraries = find_extensions(*config);
    if (libraries.empty()) {
        log::ErrorLog(log::ERROR)
            << "No postprocessor extensions could be loaded.  Please check their specifications in "
               "the configuration file or the Framework Definitions.  Exiting.";
        return 1;
    }

    std::cout.clear(); // only what becomes of this report counts
    const int width_of_screen = screen_width();
    const auto file_of = [&](const std::string& library) {
        return output_file(str::get_lib_name(library), config->post_opts.outputFile);
    };
    log::OutputLog::createInstance();
    log::OutputLog::OutputLogStream& sink = *log::OutputLog::singleton_obj;
    // Reports that share a file follow each other in it. It stays open until the last of them, as
    // the reader of a FIFO leaves when it is closed.
    std::map<std::string, std::shared_ptr<std::fstream>> kept_open; // by library
    std::vector<std::string> files;
    for (const std::string& library : libraries) {
        const std::string file = file_of(library);
        data.width = file.empty() ? width_of_screen : 80;
        if (const auto kept = kept_open.extract(library)) {
            sink.write_to(kept.mapped());
        } else if (!open_output(file)) {
            return 1;
        } else if (!file.empty()) {
            files.push_back(file);
            for (const std::string& other : libraries)
                if (other != library && is_same_file(file_of(other), file))
                    kept_open[other] = sink.file();
        }
        if (!run_extension(library, data))
            result = 1;
        if (!file.empty() && !is_complete(*sink.streams.front().stream, "output file " + file))
            result = 1;
    }
    log::write_now(std::cout, str::printable("See the following files for more information: " +
                                             str::vect_to_str(files, ", ") + "\n"));
    return is_complete(std::cout, "to standard output") ? result : 1;
}

} // namespace gorv::postprocessor
