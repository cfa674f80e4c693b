// The files that describe reports: which texts are shown as tables, and what each
// class of records reports.
#include "pimmet/xml.h"
#include "preprocessor/config_parser.h"
#include "setting_values.h"
#include "trindle/log.h"

namespace gorv::preproc {

namespace {

using log::ErrorLog;
using templates::Reports_kb_t;
using templates::Reports_t;

std::vector<templates::Slot_expected_pair> read_columns(const xmlNode* table) {
    std::vector<templates::Slot_expected_pair> columns;
    for (const xmlNode* element : xml::elements(table)) {
        std::string name, message;
        const bool named = xml::get_attr(element, "name", name);
        if (xml::get_attr(element, "msg-id", message) && named)
            columns.emplace_back(name, message);
        else
            ErrorLog(log::WARNING)
                << place_of(element) << "Postprocessor table config parse fail for col name" << name
                << " col message-id" << message;
    }
    return columns;
}

// Adds the slots and takes the message. False when that is empty.
bool read_values(const xmlNode* parent, templates::Report_value_pair& values) {
    auto& [slots, message] = values;
    for (const xmlNode* element : xml::elements(parent)) {
        const std::string name = xml::char_to_str(element->name);
        if (name != "message_id") {
            if (name != "constraints")
                slots.push_back(name);
        } else if (!xml::get_txt(element, message)) {
            ErrorLog(log::ERROR) << "XML validation failed: <message_id> tag cannot be empty";
            return false;
        }
    }
    return true;
}

// One report for each "constraints" element, or one without conditions. What stands
// beside those elements belongs to all of them.
bool read_reports(const xmlNode* record_class, std::vector<Reports_kb_t>& reports) {
    templates::Report_value_pair common;
    if (!read_values(record_class, common))
        return false;
    for (const xmlNode* element : xml::get_child_nodes(record_class, "constraints")) {
        Reports_kb_t report;
        if (parse_constraints(element, report) == 0)
            reports.push_back(std::move(report));
    }
    if (reports.empty())
        reports.emplace_back();
    for (auto& [values, conditions] : reports) {
        auto& [slots, message] = values;
        slots.insert(slots.end(), common.first.begin(), common.first.end());
        if (message.empty())
            message = common.second;
    }
    return true;
}

} // namespace

int ConfigParser::parse_postproc_table_config(Config& config, const std::string& schema) {
    auto& files = config.post_opts.postproc_configs;
    if (files.empty())
        files.push_back(config.layer_config.install_path + installed::REPORT_SETTINGS +
                        "/table.xml");
    int result = 1;
    bool is_broken = false;
    for (const std::string& path : files) {
        ErrorLog(log::DEBUG) << "Postprocessor config file: " << path;
        if (const xml::File any(path); any && xml::char_to_str(any.root()->name) != "tables")
            continue;
        const xml::File file(path, schema);
        if (!file) {
            ErrorLog(log::ERROR) << "Failed to open and validate xml " << path;
            is_broken = true;
            continue;
        }
        result = 0;
        std::string id;
        for (const xmlNode* table : xml::elements(file.root()))
            if (xml::get_attr(table, "id", id))
                config.post_opts.tables[id] = read_columns(table);
            else
                ErrorLog(log::WARNING) << place_of(table) << "A table without an id has no effect.";
    }
    if (result != 0 && is_broken) // else it would be read as a report
        throw log::AlreadyLogged();
    return result;
}

int ConfigParser::parse_postproc_reports_config(Config& config, const std::string& schema) {
    for (const std::string& path : config.post_opts.postproc_configs) {
        ErrorLog(log::DEBUG) << "Postprocessor config file: " << path;
        const xml::File file(path, schema);
        if (!file) {
            ErrorLog(log::ERROR) << "Failed to open and validate xml " << path;
            return 1;
        }
        templates::Reports_Type reports;
        for (const xmlNode* element : xml::elements(file.root())) {
            Reports_t record_class;
            if (!read_reports(element, record_class.reports))
                return 1;
            reports[xml::char_to_str(element->name)] = std::move(record_class);
        }
        config.post_opts.reports = std::move(reports);
    }
    return 0;
}

} // namespace gorv::preproc

int gorv::parse_constraints(const xmlNode* element, templates::Reports_kb_t& report) {
    for (const auto& [name, value] : xml::get_attrs(element))
        if (!value.empty())
            report.evaluation_conditions.push_back({name, {value, "", ""}});
    return xml::get_num_element_children(element) > 0 &&
                   preproc::read_values(element, report.values)
               ? 0
               : 1;
}
