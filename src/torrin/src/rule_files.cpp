#include "rule_files.h"

#include "trindle/at_end.h"
#include "trindle/classic_locale.h"
#include "trindle/files.h"
#include "trindle/log.h"
#include "trindle/output_log.h"
#include "trindle/paths.h"
#include "trindle/strings.h"
#include "wessel/clips.h"
#include "wessel/environment.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <functional>
#include <iomanip>
#include <set>
#include <stdexcept>

namespace gorv {

namespace {

using log::ErrorLog;

// Names of classes and slots stand in the rule as code.
const std::string& symbol(const std::string& name) {
    const auto is_plain = [](unsigned char c) {
        return c < 128 && (std::isalnum(c) || c == '_' || c == '-');
    };
    if (name.empty() || !std::isalpha(static_cast<unsigned char>(name[0])) ||
        !std::ranges::all_of(name, is_plain))
        throw std::invalid_argument("'" + name + "' can't be the name of a class or slot");
    return name;
}

// The id of a sign is read from the rule's lines too, and a colon ends what the tables know of it.
const std::string& sign_id(const std::string& id) {
    const auto is_plain = [](unsigned char c) {
        return c > ' ' && c != 127 && !std::strchr("\"\\:()", c);
    };
    if (!std::ranges::all_of(id, is_plain))
        throw std::invalid_argument(
            "'" + str::printable(id) + "' can't be the id of a sign: it " +
            "holds a blank, a quote, a backslash, a colon or a parenthesis");
    return id;
}

const std::string& one_of(const std::vector<std::string>& words, const std::string& word) {
    if (word.empty())
        return words.front();
    if (!str::in_vect(words, word))
        throw std::invalid_argument("unknown constraint '" + word + "'");
    return word;
}

std::string quoted(const std::string& text) {
    TextStream result;
    result << std::quoted(text);
    return result.str();
}

// It stands in the rule as it is: 5, -.5 or +1e9, but neither "inf" nor "+-5".
std::string number(const std::string& value) {
    const std::string text = str::stripws(value);
    const char *begin = text.data(), *end = begin + text.size();
    if (text.starts_with('+') && !text.starts_with("+-"))
        ++begin;
    double number;
    if (text.find_first_not_of("0123456789.eE+-") != text.npos ||
        std::from_chars(begin, end, number).ptr != end || begin == end)
        throw std::invalid_argument("'" + str::printable(text) +
                                    "' is no number, and nothing else is greater or smaller");
    return text;
}

std::string holds(const std::string& how, const std::string& comparison, const std::string& text,
                  const std::string& slot) {
    return "(slot-holds " + how + " " + comparison + " " + text + " (send ?o get-" + slot + "))";
}

// "and" and "or" need two conditions at least.
std::string join(const std::string& function, const std::vector<std::string>& conditions) {
    return conditions.size() == 1 ? conditions.front()
                                  : "(" + function + " " + str::vect_to_str(conditions, " ") + ")";
}

std::vector<std::string> conditions_of(const std::vector<Element>& elements);

// Empty for a statement without conditions.
std::string condition_of(const Element& element) {
    if (element.type == ELEMENT_TYPE::SLOT) {
        const Slot& slot = element.internals.slot;
        const std::string comparison =
            one_of({"eq", "neq", "<", "<=", ">", ">="}, slot.value_constraint);
        const bool is_order = comparison.find_first_of("<>") != comparison.npos;
        return holds(one_of({"any", "all", "none"}, slot.multislot_constraint), comparison,
                     is_order ? number(slot.value) : quoted(slot.value),
                     symbol(str::stripws(slot.name)));
    }
    const ControlStatement& statement = element.internals.statement;
    const std::vector<std::string> parts = conditions_of(statement.elements);
    if (parts.empty())
        return "";
    const std::string all = join(statement.type == CONTROL_TYPE::OR ? "or" : "and", parts);
    return statement.type == CONTROL_TYPE::NOT ? "(not " + all + ")" : all;
}

std::vector<std::string> conditions_of(const std::vector<Element>& elements) {
    std::vector<std::string> conditions;
    for (const Element& element : elements)
        if (std::string condition = condition_of(element); !condition.empty())
            conditions.push_back(std::move(condition));
    return conditions;
}

const std::string ORIGIN = "Generated from "; // tells a generated rule from one written by hand

// The listing of rules reads these files by lines: it wants "(defrule" at the start of one
// and the sign's id on one of its own.
std::string rule_text(const RuleBlock& rule, const std::string& name, const std::string& sign,
                      const std::string& source) {
    std::vector<std::string> conditions = conditions_of(rule.elements), nodes;
    for (const std::string& text : rule.nodes)
        if (const std::string node = str::stripws(text); !node.empty())
            nodes.push_back(holds("any", "eq", quoted(node), "node_id"));
    if (!nodes.empty())
        conditions.push_back(join("or", nodes));

    TextStream text;
    text << "(defrule " << name << "\n"
         << "  " << quoted(ORIGIN + source) << "\n"
         << "  ?o <- (object (is-a " << symbol(rule.class_name) << "))\n";
    if (!conditions.empty())
        text << "  (test " << join("and", conditions) << ")\n";
    text << "  =>\n"
         << "  (make-instance of SIGN\n"
         << "    (id " << quoted(sign) << ")\n";
    if (rule.severity != -1)
        text << "    (severity " << rule.severity << ")\n";
    text << "    (node_id (send ?o get-node_id))\n"
         << "    (row-id (send ?o get-row-id))\n"
         << "    (row-db (send ?o get-row-db))))\n";
    return text.str();
}

std::string plain_name(std::string sign) {
    const auto is_plain = [](unsigned char c) {
        return c < 128 && (std::isalnum(c) || c == '.' || c == '-' || c == '_');
    };
    std::ranges::replace_if(sign, std::not_fn(is_plain), '_');
    return std::isalpha(static_cast<unsigned char>(sign.front())) ? sign : "rule-" + sign;
}

// Has the rule judge an empty fact, as CLIPS complains of a slot that the class lacks only then.
// Returns what is wrong with it. Without the installation's classes there is nothing to try it
// with.
std::string try_out(const std::string& path, const std::string& name, const std::string& class_name,
                    const std::string& classes) {
    if (!std::filesystem::is_directory(classes))
        return "";
    analysis::Environment clips;
    clips.load_folder(classes);
    clips.reset();
    clips.take_output();
    clips.load_rules(path, classes);
    clips_eval_string(clips.get(), "(make-instance of " + class_name + ")");
    const std::string output = clips.take_output();
    if (!clips.has_rule(name))
        return "there is no class " + class_name;
    const std::string unknown = "found for get-";
    if (const std::size_t at = output.find(unknown); at != output.npos) {
        const std::size_t slot = at + unknown.size();
        return "the class has no slot " + output.substr(slot, output.find('.', slot) - slot);
    }
    return clips.find_complaint(output);
}

bool is_generated(const std::string& path) {
    std::ifstream file(path);
    std::string head, comment;
    return std::getline(file, head) && std::getline(file, comment) &&
           comment.find(ORIGIN) != comment.npos;
}

std::string rules_directory(const Config& config) {
    const RuleGeneratorConfig& rules = config.rule_config;
    const std::string directory = str::expand_path(rules.rules_dir);
    if (directory.starts_with('/'))
        return directory;
    const std::string base = rules.kb_path.empty() ? config.layer_config.install_path +
                                                         util::AnalyzeConstants::DEFAULT_KB_PATH()
                                                   : str::expand_path(rules.kb_path);
    return std::filesystem::absolute(base + "/" + directory); // CLIPS reads it from another folder
}

} // namespace

int write_rule_files(Config& config) {
    RuleGeneratorConfig& rules = config.rule_config;
    if (rules.ruleVector.empty())
        return 0;
    const std::string directory = rules_directory(config);
    std::error_code error; // all who use the installation read them
    std::filesystem::create_directories(directory, error);
    if (error) {
        ErrorLog(log::ERROR) << "Unable to write rules to " << directory << ".";
        return 1;
    }

    const std::string classes =
        config.layer_config.install_path + util::AnalyzeConstants::DEFAULT_KB_PATH() + "/classes";
    int result = 0;
    std::set<std::string> taken;
    for (Element& element : rules.ruleVector) {
        RuleBlock& rule = element.internals.rule_block;
        try {
            if (rule.message_id.empty())
                throw std::invalid_argument("it has no msg_id");
            const std::string sign = sign_id(rules.message_prefix + rule.message_id);
            const std::string plain = plain_name(sign);
            std::string name = plain;
            for (int n = 2; !taken.insert(name).second; ++n)
                name = plain + "-" + std::to_string(n);
            const std::string text = rule_text(rule, name, sign, str::basename(rules.rules_xml));

            const std::string path = str::squeeze(directory + "/" + name + ".clp", '/');
            if (std::filesystem::exists(path) && !is_generated(path))
                throw std::invalid_argument("another rule stands in " + path);
            // Until the new rule has passed its trial the file keeps the old one.
            const std::string draft = path + ".new";
            std::filesystem::remove(draft);
            const AtEnd clean_up{[&] {
                std::error_code error;
                std::filesystem::remove(draft, error);
            }};
            std::ofstream file(draft);
            file << text;
            if (!file.flush())
                throw std::runtime_error(str::errno_text("unable to write " + path));
            if (const std::string mistake = try_out(draft, name, rule.class_name, classes);
                !mistake.empty())
                throw std::invalid_argument(mistake);
            std::filesystem::rename(draft, path);
            rule.rule_filename = name + ".clp";
            log::OutputLog() << "Rule written: " << path << "\n";
        } catch (const std::exception& error) {
            ErrorLog(log::ERROR) << "The rule for class " << rule.class_name << " with msg_id \""
                                 << rule.message_id << "\" is left out: " << error.what();
            result = 1;
        }
    }
    return result;
}

} // namespace gorv
