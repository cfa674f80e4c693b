#include "plugins.h"

#include "pimmet/scan_files.h"
#include "trindle/log.h"

#include <dlfcn.h>

#include <exception>
#include <set>

namespace gorv::analysis {

namespace {

void run_plugin(const std::string& file, const Group& group, void* clips_env,
                const PostprocessorOptions& options) {
    const std::unique_ptr<void, int (*)(void*)> library(dlopen(file.c_str(), RTLD_NOW | RTLD_LOCAL),
                                                        [](void* open) { return dlclose(open); });
    void* entry = library ? dlsym(library.get(), "create") : nullptr;
    if (!entry) {
        log::ErrorLog(log::ERROR) << "Unable to open the analyzer extension: " << dlerror();
        return;
    }
    // What the plug-in makes, and an exception's text, must go before its library does.
    try {
        const std::unique_ptr<Extension> plugin(
            reinterpret_cast<Extension* (*)(void*)>(entry)(clips_env));
        plugin->set_cluster(&group.cluster);
        plugin->set_provider_data(group.rows);
        plugin->set_expected_data(
            std::make_shared<Extension::ExpectedData>(options.expected_data),
            std::make_shared<Extension::TypeMap>(options.CLIPS_type_map),
            std::make_shared<Extension::TypeMap>(options.CLIPS_data_type_map));
        const bool had_data = plugin->parse();
        log::ErrorLog(log::DEBUG) << file << (had_data ? ": done" : ": nothing to analyze");
    } catch (const std::exception& error) {
        log::ErrorLog(log::ERROR) << file << " failed: " << error.what();
    } catch (...) {
        log::ErrorLog(log::ERROR) << file << " failed";
    }
}

} // namespace

void run_plugins(const Group& group, void* clips_env, const PostprocessorOptions& options) {
    std::set<std::string> done;
    for (const auto& fwd : group.fwds)
        for (const auto& [name, folder] : fwd->AnalyzerExtension)
            if (done.insert(name).second)
                for (const std::string& file : util_extensions::scan_files(folder, {name}))
                    run_plugin(file, group, clips_env, options);
}

} // namespace gorv::analysis
