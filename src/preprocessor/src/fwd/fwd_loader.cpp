#include "fwd/fwd_loader.h"

#include "fwd/rule_files.h"
#include "pimmet/tags.h"
#include "pimmet/xml.h"
#include "preprocessor/provider_options.h"
#include "setting_values.h"
#include "trindle/files.h"
#include "trindle/log.h"
#include "trindle/paths.h"
#include "trindle/strings.h"

#include <algorithm>
#include <filesystem>

namespace gorv::preproc {

namespace {

using log::ErrorLog;

const std::string suffix = ".xml";

bool parse_tag_kb_mods(xmlNode* kb_mods, Fwd& fwd, Config& config) {
    std::string file, directory = config.layer_config.install_path + installed::SETTINGS + "/kb/";
    xml::get_attr(kb_mods, "config_path", directory);
    if (xml::get_attr(kb_mods, "config_file", file)) {
        ErrorLog(log::DEBUG) << "KB config XML: " << directory + file;
        config.a_opts.kb_configs.push_back(directory + file);
    }
    bool readable = true;
    RuleFiles rules(fwd.kb_path, fwd.rule_list, config);
    for (const std::string& text : xml::get_str_list(kb_mods, "mod")) {
        const std::string mod = str::stripws(text);
        std::string path = mod.empty() ? "health.clp" : str::wordexp(mod);
        if (!path.starts_with('/'))
            path = fwd.kb_path + "/" + path;
        if (str::in_vect(fwd.kb_mods, path))
            continue;
        fwd.kb_mods.push_back(path);
        readable &= rules.parse_clips_rules(path);
    }
    return readable;
}

bool parse_tag_postproc_ext(xmlNode* tag, Fwd& fwd, Config& config) {
    const bool read = xml::parse_pproc_tag(tag, fwd.postproc_extensions, config);
    if (!read)
        ErrorLog(log::ERROR) << "Failed to parse postproc_extensions tag from framework";
    return read;
}

struct Tag {
    std::string name;
    bool (*read)(xmlNode*, Fwd&, Config&);
    std::string title; // for messages
    bool needed = true;
};

// In the order of reading. A run goes on without the rules of a broken file.
const Tag tags[] = {{"providers", parse_provider_tag, "provider"},
                    {"kb_mods", parse_tag_kb_mods, "knowledge base", false},
                    {"analyzer_extension", xml::parse_aExt_tag, "analyzer extension"},
                    {"postproc_extensions", parse_tag_postproc_ext, "postprocessor extension"},
                    {"message_catalogs", xml::parse_msg_tag, "message catalog"},
                    {"message_schemas", xml::parse_msg_schema_tag, "message schema"}};

} // namespace

std::string process_fwd(const Config& config, const std::string& name) {
    if (name.size() <= suffix.size() || !name.ends_with(suffix))
        return config.layer_config.install_path + util::CommonConstants::DEFAULT_FWD_PATH() + name +
               suffix;
    return name.starts_with('/') ? name : fs::abspath(".") + "/" + name;
}

bool FwdLoader::recurse_fwd(const std::string& path) {
    const auto node = node_of(path);
    if (!node->node_available && !recurse_fwd_impl(node))
        return false;
    all_.fwd_roots.push_back(node);
    return true;
}

FwdNode::ptr_type FwdLoader::node_of(const std::string& path) {
    const std::string full_path =
        real_path(path.starts_with('/') ? path : defaults_.default_cfg_dir + "/" + path);
    std::shared_ptr<Fwd>& fwd = all_.fwds[full_path];
    if (!fwd) {
        fwd = std::make_shared<Fwd>();
        fwd->full_path = full_path;
        fwd->name = str::basename(path);
        if (fwd->name.size() > suffix.size() && fwd->name.ends_with(suffix))
            fwd->name.resize(fwd->name.size() - suffix.size());
        fwd->fwdNode = std::make_shared<FwdNode>();
        fwd->fwdNode->fwd = fwd;
    }
    return fwd->fwdNode;
}

bool FwdLoader::recurse_fwd_impl(const FwdNode::ptr_type& node) {
    node->node_available = true;
    if (!read_file(*node))
        return false;
    open_.push_back(node);
    for (const auto& group : node->group_list)
        for (const auto& member : group) {
            if (std::ranges::find(open_, member) != open_.end()) {
                ErrorLog(log::ERROR)
                    << "\n Circular depedency detected for " << member->fwd->full_path << " in "
                    << node->fwd->full_path << "\n";
                return false;
            }
            member->parent_fwds.push_back(FwdNode::not_owned(node));
            if (!member->node_available && !recurse_fwd_impl(member))
                return false;
        }
    open_.pop_back();
    all_.fwd_leaves.push_back(node);
    return true;
}

bool FwdLoader::read_file(FwdNode& node) try {
    Fwd& fwd = *node.fwd;
    ErrorLog(log::DEBUG) << "Include: " << fwd.full_path;
    const xml::File file(fwd.full_path, defaults_.default_xsd_path);
    ErrorLog(log::DEBUG) << "Opening Fwd: " << fwd.full_path;
    if (!file) {
        ErrorLog(log::ERROR) << "Failed to open and validate framework definition "
                             << fwd.full_path;
        ErrorLog(log::ERROR) << "Please use the -X list option to print list of valid frameworks.";
        return false;
    }
    const xmlNode* definition = xml::get_child_node(file.root(), "framework_definition");
    set_fwd_paths(definition, fwd);
    if (!read_tags(definition, fwd))
        return false;
    fwd.fwd_desc = xml::get_str(definition, "fwd_desc", "");
    fwd.custom_result = xml::get_str(definition, "custom_result", "");
    parse_fwd_groups(xml::get_child_node(definition, "includes"), node);
    return true;
} catch (const log::AlreadyLogged&) { // a path that doesn't expand
    return false;
}

void FwdLoader::set_fwd_paths(const xmlNode* definition, Fwd& fwd) const {
    // A default is a path as it stands: the installation's may hold a blank.
    const auto expanded = [&](const char* name, const std::string& otherwise) {
        const xmlNode* element = xml::get_child_node(definition, name);
        return element ? str::wordexp(xml::get_content(element)) : otherwise;
    };
    fwd.kb_path = xml::get_str(definition, "kb_path", defaults_.default_kb_path);
    fwd.provider_path = expanded("provider_path", defaults_.default_pcfg_dir);
    fwd.provider_aux_path = expanded("provider_auxiliary_path", defaults_.default_p_aux_path);
    // An empty element asks for the installation's folder.
    if (fwd.kb_path.empty())
        fwd.kb_path = root_ + util::AnalyzeConstants::DEFAULT_KB_PATH();
    fwd.kb_path = std::filesystem::absolute(fwd.kb_path); // rules are loaded from another folder
    if (fwd.provider_path.empty())
        fwd.provider_path = root_ + installed::PROVIDERS;
    if (fwd.provider_aux_path.empty())
        fwd.provider_aux_path = root_ + installed::PROVIDER_AUXILIARY;
    ErrorLog(log::DEBUG) << "provider aux path: " << fwd.provider_aux_path;
    ErrorLog(log::DEBUG) << "provider path: " << fwd.provider_path;
}

bool FwdLoader::read_tags(const xmlNode* definition, Fwd& fwd) {
    for (const Tag& tag : tags) {
        xmlNode* element = xml::get_child_node(definition, tag.name);
        if (!element || tag.read(element, fwd, config_))
            continue;
        ErrorLog(log::ERROR) << "Failed to parse " << tag.title << " tag in framework definition";
        if (tag.needed)
            return false;
    }
    return true;
}

void FwdLoader::parse_fwd_groups(const xmlNode* includes, FwdNode& node) {
    if (!includes)
        return;
    internal::GroupAttributes<FwdNode> group;
    group.insert_attribute("dependency_type", "non-blocking");
    group.insert_attribute("passing_constraint", "0");
    for (const std::string& path : xml::get_str_list(includes, "include"))
        group.push_back(node_of(path));
    if (group.size() == 0)
        ErrorLog(log::DEBUG) << "Empty includes/group tag detected.";
    else
        node.group_list.push_back(std::move(group));
}

} // namespace gorv::preproc
