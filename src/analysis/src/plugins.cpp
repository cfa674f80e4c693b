#include "plugins.h"

#include "pimmet/scan_files.h"
#include "result_facts.h"
#include "trindle/library.h"
#include "trindle/log.h"

#include <exception>
#include <memory>
#include <set>
#include <stdexcept>

namespace gorv::analysis {

namespace {

// False, after an error record, when it can't be opened or throws.
bool run_plugin(const std::string& file, Group& group, void* clips_env,
                const PostprocessorOptions& options) {
    Library library(file, RTLD_NOW);
    const auto create = library.function<Extension*(void*)>("create");
    if (!create) {
        log::ErrorLog(log::ERROR) << "Unable to open the analyzer extension: " << library.error();
        return false;
    }
    // What the plug-in makes, and an exception's text, must go before its library does.
    try {
        const std::unique_ptr<Extension> plugin(create(clips_env));
        if (!plugin)
            throw std::runtime_error("it has made no object");
        plugin->set_cluster(&group.run);
        plugin->set_provider_data(group.rows);
        plugin->set_guest_data(group.guest_rows);
        plugin->set_expected_data(
            std::make_shared<Extension::ExpectedData>(options.expected_data),
            std::make_shared<Extension::TypeMap>(options.CLIPS_type_map),
            std::make_shared<Extension::TypeMap>(options.CLIPS_data_type_map));
        const bool had_data = plugin->parse();
        log::ErrorLog(log::DEBUG) << file << (had_data ? ": done" : ": nothing to analyze");
        for (const auto& [row, reason] : plugin->get_unreadable_rows())
            if (Result* result = group.find_result(row->row_db, row->row_id))
                result->failure = reason;
        if (!plugin->get_unreadable_rows().empty())
            forget_unreadable_results(group, clips_env);
        return true;
    } catch (const std::exception& error) {
        log::ErrorLog(log::ERROR) << file << " failed: " << error.what();
    } catch (...) {
        log::ErrorLog(log::ERROR) << file << " failed";
    }
    return false;
}

} // namespace

std::map<std::string, std::string> run_plugins(Group& group, void* clips_env,
                                               const PostprocessorOptions& options) {
    std::set<std::string> done;
    std::map<std::string, std::string> failures;
    for (const auto& fwd : group.fwds)
        for (const auto& [name, folder] : fwd->AnalyzerExtension) {
            if (!done.insert(name).second)
                continue;
            const std::vector<std::string> files = util_extensions::scan_files(folder, {name});
            if (files.empty())
                failures[name] = "it isn't installed";
            else if (!run_plugin(files.front(), group, clips_env, options))
                failures[name] = "it has failed";
        }
    return failures;
}

} // namespace gorv::analysis
