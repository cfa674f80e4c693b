// Readers of the main configuration and of the report, knowledge-base and type
// files. Each returns 0, or 1 after logging what is wrong.
#pragma once

#include "model/config.h"

#include <string>

struct _xmlNode;

namespace gorv {

// Reads one "constraints" element of a report configuration: its attributes are the conditions,
// its children the slots and the message. 1 when there is nothing to report, or no element.
int parse_constraints(const _xmlNode* element, templates::Reports_kb_t& report);

} // namespace gorv

namespace gorv::preproc {

struct ConfigParser {
    static int parse_configuration_xml(Config& config);
    // Chooses health_base when neither the user nor the main configuration names a
    // definition. 1 for an analysis alone: it can't know what was collected.
    static int load_default_fwds(Config& config);

    static int parse_type_map(Config& config, const std::string& file, const std::string& schema);
    static int parse_tag_message_schema(Config& config, const std::string& schema);
    // Passes over files that describe reports. Throws log::AlreadyLogged for a broken one.
    static int parse_postproc_table_config(Config& config, const std::string& schema);
    static int parse_postproc_reports_config(Config& config, const std::string& schema);
    static int parse_kb_config(Config& config, const std::string& schema);

    // 0 for the name of a log level.
    static int check_valid_log_level(const std::string& name);
    // Other names change nothing.
    static void set_log_level(const std::string& name);
};

} // namespace gorv::preproc
