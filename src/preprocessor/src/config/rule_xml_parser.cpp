#include "preprocessor/rule_xml_parser.h"

#include "model/constants.h"
#include "pimmet/xml.h"
#include "setting_values.h"
#include "trindle/log.h"
#include "trindle/strings.h"

namespace gorv {

namespace {

using log::ErrorLog;

const std::map<std::string, CONTROL_TYPE> statements = {{"or_statement", CONTROL_TYPE::OR},
                                                        {"and_statement", CONTROL_TYPE::AND},
                                                        {"not_statement", CONTROL_TYPE::NOT}};

bool parseBlock(const xmlNode* parent, std::vector<Element>& conditions);

bool read_slot(const xmlNode* node, Slot& slot) {
    xml::get_attr(node, "value_constraint", slot.value_constraint);
    xml::get_attr(node, "multislot_constraint", slot.multislot_constraint);
    xml::get_attr(node, "value", slot.value);
    if (xml::get_txt(node, slot.name))
        return true;
    ErrorLog(log::ERROR) << "Content not found for slot.";
    return false;
}

// A statement stays whatever is wrong inside it.
void parseControlStatement(const xmlNode* node, ControlStatement& statement) {
    parseBlock(node, statement.elements);
    const auto count = statement.elements.size();
    if (statement.type == CONTROL_TYPE::NOT && count != 1)
        ErrorLog(log::ERROR) << "Control type <not> needs to have exactly 1 element";
    if (statement.type != CONTROL_TYPE::NOT && count < 2)
        ErrorLog(log::ERROR) << "Control types <and,or> need to have at least 2 elements";
}

// Stops at a slot without a name.
bool parseBlock(const xmlNode* parent, std::vector<Element>& conditions) {
    for (const xmlNode* node : xml::elements(parent)) {
        const std::string name = xml::char_to_str(node->name);
        Element element;
        if (preproc::look_up(statements, name, element.internals.statement.type)) {
            element.type = ELEMENT_TYPE::CONTROL_STATEMENT;
            parseControlStatement(node, element.internals.statement);
        } else if (name == "slot") {
            element.type = ELEMENT_TYPE::SLOT;
            if (!read_slot(node, element.internals.slot))
                return false;
        } else {
            continue;
        }
        conditions.push_back(std::move(element));
    }
    return true;
}

bool parseRuleAttrs(const xmlNode* node, RuleBlock& rule) {
    if (!xml::get_attr(node, "class", rule.class_name)) {
        ErrorLog(log::ERROR) << "Rule attribute \"class\" must be defined.";
        return false;
    }
    if (rule.class_name.empty()) {
        ErrorLog(log::ERROR) << "Attribute class cannot be empty.";
        return false;
    }
    xml::get_attr(node, "msg_id", rule.message_id);
    xml::get_attr(node, "analysis_extension", rule.analysis_extension);

    std::string nodes, severity, list;
    xml::get_attr(node, "nodes", nodes);
    for (const std::string& name : str::split(nodes, ','))
        rule.nodes.insert(name);
    xml::get_attr(node, "severity", severity);
    if (const auto band = util::SEVERITY_LEVELS.find(severity);
        band != util::SEVERITY_LEVELS.end()) {
        rule.severity = std::get<0>(band->second);
    } else if (!severity.empty()) {
        // The usual level shows no warnings, and this command has no other.
        ErrorLog(log::ERROR) << preproc::place_of(node) << "The severity \"" << severity
                             << "\" is neither informational, warning nor critical. The rule is "
                                "written without it.";
    }
    xml::get_attr(node, "list", list);
    rule.list = list == "1" || list == "true";
    return true;
}

void parseConfigTag(const xmlNode* root, RuleGeneratorConfig& rules) {
    if (const xmlNode* settings = xml::get_child_node(root, "config")) {
        rules.kb_path = xml::get_str(settings, "kb_path", "");
        rules.message_file = xml::get_str(settings, "message_file", "");
        rules.message_prefix = xml::get_str(settings, "message_prefix", "");
        rules.rules_dir = xml::get_str(settings, "rules_directory", "");
    }
}

// False when a rule is left out; the others are read all the same.
bool parseValuesTag(const xmlNode* root, std::vector<Element>& rules) {
    const xmlNode* values = xml::get_child_node(root, "values");
    if (!values) {
        ErrorLog(log::ERROR) << "No rules found.";
        return false;
    }
    bool all_read = true;
    for (const xmlNode* node : xml::get_child_nodes(values, "rule")) {
        Element element;
        element.type = ELEMENT_TYPE::RULE;
        RuleBlock& rule = element.internals.rule_block;
        if (parseRuleAttrs(node, rule) && parseBlock(node, rule.elements))
            rules.push_back(std::move(element));
        else
            all_read = false;
    }
    return all_read;
}

} // namespace

int parseRulesXML(Config& config) {
    RuleGeneratorConfig& rules = config.rule_config;
    const xml::File file(rules.rules_xml, rules.rules_xsd);
    if (!file) {
        ErrorLog(log::ERROR) << "Could not validate the xml file:" << rules.rules_xml;
        return 1;
    }
    parseConfigTag(file.root(), rules);
    return parseValuesTag(file.root(), rules.ruleVector) ? 0 : 1;
}

} // namespace gorv
