#include "pimmet/tags.h"

#include "pimmet/xml.h"
#include "trindle/files.h"
#include "trindle/log.h"
#include "trindle/paths.h"
#include "trindle/strings.h"

#include <optional>

namespace gorv::xml {

namespace {

struct FileList {
    std::string directory; // ends in "/"
    std::vector<std::string> entries;
};

// Empty when the path can't be expanded, which is then logged.
std::optional<FileList> read_list(const xmlNode* tag, const std::string& default_directory) try {
    std::string path;
    get_attr(tag, "path", path);
    path = str::stripws(path);
    path = path.empty() ? default_directory : fs::abspath(str::wordexp(path));
    FileList list{str::rstrip(path, "/") + "/", {}};
    for (const std::string& text : get_str_list(tag, "entry"))
        if (const std::string entry = str::stripws(text); !entry.empty())
            list.entries.push_back(entry);
    return list;
} catch (const log::AlreadyLogged&) {
    return std::nullopt;
}

void add(std::vector<std::string>& files, const std::string& file) {
    if (!str::in_vect(files, file))
        files.push_back(file);
}

} // namespace

bool parse_aExt_tag(xmlNode* tag, Fwd& fwd, Config& config) {
    const auto list =
        read_list(tag, config.layer_config.install_path + installed::ANALYZER_PLUGINS);
    if (!list)
        return false;
    for (const std::string& entry : list->entries)
        fwd.AnalyzerExtension.insert({entry, list->directory});
    return true;
}

bool parse_pproc_tag(xmlNode* tag, std::vector<PostprocessorExtension>& extensions,
                     Config& config) try {
    const std::string& root = config.layer_config.install_path;
    const auto list = read_list(tag, root + installed::REPORT_EXTENSIONS);
    if (!list)
        return false;
    for (const std::string& text : get_str_list(tag, "config_file")) {
        const std::string file = str::wordexp(str::stripws(text));
        add(config.post_opts.postproc_configs,
            file.starts_with('/') ? file : root + installed::REPORT_SETTINGS + "/" + file);
    }
    extensions.push_back({list->entries, {}, list->directory});
    return true;
} catch (const log::AlreadyLogged&) {
    return false;
}

bool parse_msg_tag(xmlNode* tag, Fwd& fwd, Config& config) {
    const auto list = read_list(tag, config.layer_config.install_path + installed::MESSAGES);
    if (list)
        fwd.message_catalogs.push_back({list->entries, list->directory});
    return list.has_value();
}

bool parse_msg_schema_tag(xmlNode* tag, Fwd&, Config& config) {
    const auto list = read_list(tag, config.layer_config.install_path + installed::SETTINGS);
    if (!list)
        return false;
    for (const std::string& entry : list->entries)
        add(config.post_opts.message_schema_configs, list->directory + entry);
    return true;
}

} // namespace gorv::xml
