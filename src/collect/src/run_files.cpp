// The files of a run in the shared directory.
#include "collect/collection_registry.h"
#include "collect/run_collect.h"
#include "collect/run_provider.h"
#include "environment_script.h"
#include "pimmet/shared_file.h"
#include "pimmet/xml.h"
#include "shared_directory.h"
#include "trindle/at_end.h"
#include "trindle/files.h"
#include "trindle/log.h"
#include "trindle/paths.h"
#include "trindle/strings.h"
#include "use_mark.h"

#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>
#include <system_error>
#include <vector>

using namespace gorv;
using namespace gorv::collect;

namespace {

const std::string RUN_DIR = "gorv-collect-temp", ENVIRONMENT_DIR = "env_prop-temp";

// A collection that was killed leaves its directories, and with them the user's environment.
void remove_abandoned(const std::string& shared_directory) {
    std::error_code error;
    const uid_t owner = owner_of_new_files(shared_directory);
    std::vector<std::filesystem::path> abandoned;
    for (const auto& entry : std::filesystem::directory_iterator(shared_directory, error)) {
        const std::string name = entry.path().filename();
        if ((name.starts_with(RUN_DIR) || name.starts_with(ENVIRONMENT_DIR)) &&
            UseMark::is_abandoned(entry.path(), owner))
            abandoned.push_back(entry.path());
    }
    for (const auto& directory : abandoned)
        std::filesystem::remove_all(directory, error);
}

// An embedding program may have set another path than the file does. Puts it where the nodes find
// it first. They expand what they read.
bool add_auxiliary_path(const std::string& config_file, const std::string& path) {
    const auto text = [](const auto& value) { return reinterpret_cast<const xmlChar*>(value); };
    const std::string name = "provider_auxiliary_path";
    const xml::File file(config_file);
    xmlNode* collector = xml::get_child_node(file.root(), "collector");
    const xmlNode* own = xml::get_child_node(collector, name);
    if (own && str::wordexp(xml::get_content(own)) == path)
        return true;
    if (!collector)
        collector = xmlNewChild(file.root(), nullptr, text("collector"), nullptr);
    const std::string value = str::shell_quote(str::expand_path(path));
    xmlNode* setting =
        xmlNewDocRawNode(file.document(), nullptr, text(name.c_str()), text(value.c_str()));
    if (collector->children)
        xmlAddPrevSibling(collector->children, setting);
    else
        xmlAddChild(collector, setting);
    xmlChar* content = nullptr;
    int size = 0;
    xmlDocDumpMemory(file.document(), &content, &size);
    const AtEnd free_content{[&] { xmlFree(content); }};
    return content && shared_file::write(config_file, std::string(content, content + size));
}

} // namespace

bool GorvCollect::share_files(Config& config, const std::string& auxiliary_path) {
    log::ErrorLog(log::DEBUG) << "about to copy to shared location";
    if (!copy_to_shared_location(config, auxiliary_path)) {
        log::ErrorLog(log::ERROR) << "gorv-collect failed to create shared location";
        return false;
    }
    log::ErrorLog(log::DEBUG) << "gorv-collect temp-shared location created";

    config.c_opts.env_shared_file.clear();
    if (!config.c_opts.env_propagation)
        return true;
    log::ErrorLog(log::DEBUG) << "about to copy env to shared location";
    if (!copy_env_to_shared_location(config)) {
        log::ErrorLog(log::ERROR) << "gorv-collect failed to copy env to shared location";
        return false;
    }
    log::ErrorLog(log::DEBUG) << "gorv-collect copied env variables to temp-shared location";
    return true;
}

// The run's directory, which the nodes read and the providers' node files go into.
bool GorvCollect::copy_to_shared_location(Config& config, const std::string& auxiliary_path) {
    const auto registry = CollectCollection::get_instance().lock();
    if (!registry->create_shared_directory())
        return false;
    const std::string shared_directory = registry->get_value(registry->SHARED_DIR_KEY);
    remove_abandoned(shared_directory);
    run_dir_ = fs::tmpdir(RUN_DIR, shared_directory);
    if (run_dir_.empty())
        return false;
    run_dir_ = fs::abspath(run_dir_); // as the nodes call it
    use_marks_.emplace_back(run_dir_);
    registry->set_value(registry->RUN_DIR_KEY, run_dir_);
    config.c_opts.shared_dir = run_dir_;

    const auto copy = [&](const std::string& file, const std::string& name) {
        const std::string target = fs::tmpfile(name, run_dir_);
        std::ostringstream text;
        text << std::ifstream(file).rdbuf();
        if (text && shared_file::write(target, text.str()))
            return target;
        log::ErrorLog(log::ERROR) << str::errno_text("Unable to copy " + file + " to " + target);
        return std::string();
    };
    // Without a node file the nodes are those of a batch job, and a pipe can't be read again.
    const std::string& nodefile = config.common_opts.nodefile;
    if (fs::file_exists(nodefile) && copy(nodefile, "temp-nodefile").empty())
        return false;
    config_file_ = copy(config.common_opts.configfile, "temp-config");
    return !config_file_.empty() &&
           (auxiliary_path.empty() || add_auxiliary_path(config_file_, auxiliary_path));
}

bool GorvCollect::copy_env_to_shared_location(Config& config) {
    const auto registry = CollectCollection::get_instance().lock();
    env_dir_ = fs::tmpdir(ENVIRONMENT_DIR, registry->get_value(registry->SHARED_DIR_KEY));
    if (env_dir_.empty())
        return false;
    use_marks_.emplace_back(env_dir_);
    const std::string path = fs::tmpfile("env_file", env_dir_);
    // All that a launch starts on a node has this mark, by which it can be ended.
    const std::string mark = "export " + RUN_DIR_VARIABLE + "=" + str::shell_quote(run_dir_) + "\n";
    if (!shared_file::write(path, environment_script(environ) + mark)) {
        log::ErrorLog(log::ERROR)
            << "Unable to open the environment propagation file for writing at: " << path;
        return false;
    }
    config.c_opts.env_shared_file = path;
    return true;
}

bool GorvCollect::cleanup() {
    use_marks_.clear(); // some file systems keep files that are open
    bool removed = true;
    for (const std::string& directory : {run_dir_, env_dir_}) {
        std::error_code error;
        std::filesystem::remove_all(directory, error);
        if (error)
            log::ErrorLog(log::ERROR)
                << "Unable to remove " << directory << ": " << error.message();
        removed &= !error;
    }
    return removed;
}
