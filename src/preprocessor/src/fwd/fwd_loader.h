// The include tree of a run's framework definitions.
#pragma once

#include "model/config.h"
#include "preprocessor/fwd_parser.h"

#include <libxml/tree.h>

#include <string>
#include <vector>

namespace gorv::preproc {

// The file of a definition that a user names: a path that ends in ".xml", or the
// short name of one that is installed.
std::string process_fwd(const Config& config, const std::string& name);

// Fills fwd_attributes. Each file is read once, however many others include it.
class FwdLoader {
public:
    FwdLoader(Config& config, const FWDParser& defaults)
        : config_(config), defaults_(defaults), root_(config.layer_config.install_path),
          all_(*config.common_opts.fwd_attributes) {}

    // Loads a chosen definition and all that it includes. False after logging why not.
    bool recurse_fwd(const std::string& path);

private:
    FwdNode::ptr_type node_of(const std::string& path);
    bool recurse_fwd_impl(const FwdNode::ptr_type& node);
    bool read_file(FwdNode& node);
    void set_fwd_paths(const xmlNode* definition, Fwd& fwd) const;
    bool read_tags(const xmlNode* definition, Fwd& fwd);
    void parse_fwd_groups(const xmlNode* includes, FwdNode& node);

    Config& config_;
    const FWDParser& defaults_;
    const std::string& root_;
    FWDAttributes& all_;
    std::vector<FwdNode::ptr_type> open_; // from the chosen definition down to here
};

} // namespace gorv::preproc
