#include "plugins.h"

#include "pimmet/scan_files.h"
#include "result_facts.h"
#include "trindle/library.h"
#include "trindle/log.h"

#include <algorithm>
#include <exception>
#include <memory>
#include <set>
#include <stdexcept>
#include <utility>

namespace gorv::analysis {

namespace {

// Whether the run has what the plug-in reads.
bool has_source(const Extension& plugin, const Group& group) {
    const std::set<std::string>& asked = plugin.get_asked_providers();
    return asked.empty() ||
           std::ranges::any_of(asked,
                               [&](const auto& name) { return group.providers.contains(name); }) ||
           std::ranges::any_of(group.results, [&](const Result& result) {
               return asked.contains(result.row.provider);
           });
}

// False, after an error record, when it can't be opened or throws.
bool run_plugin(const std::string& file, Group& group, void* clips_env,
                const PostprocessorOptions& options, PluginRuns& runs) {
    Library library(file, RTLD_NOW);
    const auto create = library.function<Extension*(void*)>("create");
    if (!create) {
        log::ErrorLog(log::ERROR) << "Unable to open the analyzer extension: " << library.error()
                                  << ". If it was built for another version, build it anew.";
        return false;
    }
    // What the plug-in makes, and an exception's text, must go before its library does.
    try {
        Extension* const made = create(clips_env);
        if (!made)
            throw std::runtime_error("it has made no object");
        if (made->built_with != Extension::sizes()) // nor is it safe to delete
            throw std::runtime_error("it was built for another version: build it anew");
        const std::unique_ptr<Extension> plugin(made);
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
        runs.asked_providers.insert(plugin->get_asked_providers().begin(),
                                    plugin->get_asked_providers().end());
        if (has_source(*plugin, group)) {
            const std::set<std::string>& classes = plugin->get_clips_classes();
            runs.may_make_any |= classes.empty();
            runs.classes.insert(classes.begin(), classes.end());
        }
        return true;
    } catch (const std::exception& error) {
        log::ErrorLog(log::ERROR) << file << " failed: " << error.what();
    } catch (...) {
        log::ErrorLog(log::ERROR) << file << " failed";
    }
    return false;
}

} // namespace

PluginRuns run_plugins(Group& group, void* clips_env, const PostprocessorOptions& options) {
    std::set<std::pair<std::string, std::string>> done; // a site's own may have the name of another
    PluginRuns runs;
    for (const auto& fwd : group.fwds)
        for (const auto& [name, folder] : fwd->AnalyzerExtension) {
            if (!done.emplace(name, folder).second)
                continue;
            const std::vector<std::string> files = util_extensions::scan_files(folder, {name});
            if (files.empty())
                runs.failures[name] = "it isn't installed";
            else if (!run_plugin(files.front(), group, clips_env, options, runs))
                runs.failures[name] = "it has failed";
        }
    runs.may_make_any |= !runs.failures.empty(); // that is told already
    return runs;
}

} // namespace gorv::analysis
