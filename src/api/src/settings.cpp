#include "config_option.h"
#include "gorvapi.h"
#include "model/config.h"
#include "preprocessor/preprocessor.h"
#include "trindle/log.h"

#include <algorithm>

namespace gorvapi {

using gorv::CommonOptions;
using gorv::node::Nodelist;
using gorv::preproc::Options;

// Names reach the commands that a collection runs.
bool GorvApi::SetNodes(const std::vector<std::string>& names) {
    const auto wrong = std::ranges::find_if_not(names, Nodelist::hostname_valid);
    if (wrong != names.end()) {
        gorv::log::ErrorLog(gorv::log::ERROR) << "Invalid host name: " << *wrong;
        return false;
    }
    config_->common_opts.nodefile.clear();
    config_->layer_config.nodes = Nodelist(names).nodes;
    return true;
}

bool GorvApi::SetNodeFile(const std::string& path) {
    config_->common_opts.nodefile = path;
    config_->layer_config.nodes.clear();
    return true;
}

bool GorvApi::SetConfigFile(const std::string& path) {
    config_->common_opts.configfile = path;
    return true;
}

bool GorvApi::SetDatabaseFile(const std::string& path) {
    std::vector<std::string>& files = config_->common_opts.db_files;
    if (std::ranges::find(files, path) == files.end())
        files.push_back(path);
    return true;
}

bool GorvApi::SetFrameworkDefinitions(const std::vector<std::string>& paths) {
    if (paths.empty())
        return true;
    config_->common_opts.option_flags.set(CommonOptions::FWD_CHOSEN);
    config_->common_opts.fwd_attributes->fwd_file_list = paths;
    return true;
}

bool GorvApi::SetIgnoreSubclusters(const bool& ignore) {
    config_->c_opts.ignore_subclusters = ignore;
    return true;
}

bool GorvApi::SetPermutations(const int& count) {
    return Options::setPermutations(std::to_string(count), *config_);
}

bool GorvApi::SetSuppressions(const Suppressions& suppressions) {
    return gorv::set_suppressions(*config_, suppressions);
}

bool GorvApi::SetFailLevel(const std::string& severity) {
    return Options::setSeverity(severity, config_->post_opts.severity);
}

bool GorvApi::SetLogLevel(const std::string& level) {
    return Options::setLogLevel(level, *config_);
}

bool GorvApi::SetLogFile(const std::string& path) {
    config_->post_opts.outputFile = path;
    return true;
}

bool GorvApi::SetConfigOption(const std::string& tag, const std::string& value) {
    return set_config_option(*config_, tag, value);
}

} // namespace gorvapi
