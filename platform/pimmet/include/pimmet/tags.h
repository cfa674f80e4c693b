// The four elements of configuration files that name files of a kind:
//
//     <postproc_extensions path="$HOME/reports">
//         <entry>summary</entry>
//         <config_file>tables.xml</config_file>
//     </postproc_extensions>
//
// Without a path they lie in a folder of the installation. The readers are false
// when the path can't be expanded; a file already listed isn't added again.
#pragma once

#include "model/config.h"

#include <libxml/tree.h>

#include <vector>

namespace gorv::xml {

// Analyzer extensions, into the definition.
bool parse_aExt_tag(xmlNode* tag, Fwd& fwd, Config& config);

// Report extensions, as one more record, and their configuration files, into
// post_opts.postproc_configs.
bool parse_pproc_tag(xmlNode* tag, std::vector<PostprocessorExtension>& extensions, Config& config);

// Message catalogues, into the definition.
bool parse_msg_tag(xmlNode* tag, Fwd& fwd, Config& config);

// Files that map messages to categories, into post_opts.message_schema_configs.
bool parse_msg_schema_tag(xmlNode* tag, Fwd& fwd, Config& config);

} // namespace gorv::xml
