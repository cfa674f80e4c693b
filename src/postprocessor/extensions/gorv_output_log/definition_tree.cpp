#include "definition_tree.h"

#include "issue_printing.h"
#include "postprocessor/print.h"
#include "postprocessor/string_interface.h"
#include "trindle/strings.h"
#include "trindle/wrap.h"

using namespace gorv::postprocessor;
using gorv::Fwd;
namespace str = gorv::str;

namespace gorv_output_log {

namespace {

// Writes below the lines of one definition; the prefix draws the tree beside them.
class DefinitionPrinter {
public:
    DefinitionPrinter(const PostprocessorExtensionData& data, const Fwd& fwd,
                      const std::string& prefix)
        : data_(data), fwd_(fwd), prefix_(prefix) {}

    void print_issue_num() const {
        if (fwd_.issue_map.empty())
            return;
        const std::string gap(5, ' ');
        std::string text;
        for (const SeverityBand& band : severity_bands()) {
            const int diagnoses = count(band, Type::DIAGNOSIS);
            const int observations = count(band, Type::OBSERVATION);
            if (diagnoses + observations > 0)
                text += prefix_ + std::to_string(diagnoses + observations) + " " +
                        str::upper(band.name) + gap + "(" + std::to_string(diagnoses) +
                        (diagnoses > 1 ? " diagnoses" : " diagnosis") + gap +
                        std::to_string(observations) +
                        (observations > 1 ? " observations)\n" : " observation)\n");
        }
        print(str::space_wrap(text, data_.width - int(prefix_.size()), ""));
        print(prefix_);
    }

    void print_details() const {
        for (const SeverityBand& band : severity_bands()) {
            const issue_list diagnoses = own_issues(band, Type::DIAGNOSIS);
            const issue_list observations = own_issues(band, Type::OBSERVATION);
            if (diagnoses.empty() && observations.empty())
                continue;
            print(prefix_ + str::upper(band.name) + ":");
            print_fwd_body("Diagnoses", diagnoses);
            print_fwd_body("Observations", observations);
            print(prefix_);
        }
    }

private:
    void print(const std::string& text) const { print(text, prefix_); }
    void print(const std::string& text, const std::string& indent) const {
        write(str::word_wrap(text, data_.width, indent) + "\n");
    }

    int count(const SeverityBand& band, Type type) const {
        const auto found = fwd_.issue_map.find(band_key(band, type, data_.fail_level));
        return found == fwd_.issue_map.end() ? 0 : found->second;
    }

    issue_list own_issues(const SeverityBand& band, Type type) const {
        issue_list issues = data_.issues(band, type);
        std::erase_if(
            issues, [&](const auto& issue) { return !issue->fwd_paths.contains(fwd_.full_path); });
        return issues;
    }

    void print_fwd_body(const std::string& heading, const issue_list& issues) const {
        if (issues.empty())
            return;
        print(prefix_ + heading);
        for (std::size_t i = 0; i < issues.size(); ++i)
            print_issue(*issues[i], item_number(i + 1, issues.size()));
    }

    void print_issue(const CollapsedAnalysisOutput& issue, const std::string& number) const {
        const std::size_t nodes = issue.nodes.size();
        print(prefix_ + number + issue.get_id() + " (appears on " + std::to_string(nodes) +
                  (nodes > 1 ? " nodes)" : " node)"),
              prefix_ + "   " + number.substr(number.find(' ')));

        // The texts begin in one column, behind the longest label.
        const std::string links_label = IssuePrinting::links_label(issue) + ":";
        const std::string indent = prefix_ + std::string(number.size(), ' ');
        const auto print_labelled = [&](std::string label, const std::string& text) {
            label.resize(links_label.size() + 1, ' ');
            print(indent + label + text, indent + std::string(label.size(), ' '));
        };
        if (const std::string& message = issue.get_message(); !message.empty())
            print_labelled("Message:", StringInterface::remove_endl(message));
        if (const std::string& remedy = issue.first().remedy; !remedy.empty())
            print_labelled("Remedy:", with_whole_commands(StringInterface::remove_endl(remedy)));
        print_labelled("Nodes:", IssuePrinting::nodes_text(issue));
        const std::string links = IssuePrinting::links_text(issue, issue.type != Type::DIAGNOSIS);
        if (!links.empty())
            print_labelled(links_label, links);
    }

    const PostprocessorExtensionData& data_;
    const Fwd& fwd_;
    const std::string prefix_;
};

std::string result(const Fwd& fwd) {
    return fwd.skipped ? "SKIPPED" : fwd.has_passed() ? "PASS" : "FAIL";
}

// The connector leads to the definition, the indent draws what stands left of the
// lines below it.
void print_tree(const PostprocessorExtensionData& data, const Fwd& fwd,
                const std::string& connector, const std::string& indent) {
    const auto& groups = fwd.fwdNode->group_list;
    const std::string prefix = indent + (groups.empty() ? "   " : "|  ");
    write(str::word_wrap(connector + StringInterface::get_short_name(fwd.full_path) + ": " +
                             result(fwd) + "\n",
                         data.width, prefix));
    if (!fwd.skipped) {
        const DefinitionPrinter printer(data, fwd, prefix);
        printer.print_issue_num();
        printer.print_details();
    }

    std::vector<const Fwd*> included;
    for (const auto& group : groups)
        for (const auto& member : group)
            included.push_back(member->fwd.get());
    for (const Fwd* const& member : included) {
        const bool last = &member == &included.back();
        print_tree(data, *member, indent + (last ? "`-- " : "|-- "),
                   indent + (last ? "    " : "|   "));
    }
}

} // namespace

void FwdOutputFunctions::print_full_tree(const PostprocessorExtensionData& data) {
    write(str::word_wrap(
        "Issues (repeated from above) ordered in the framework definition hierarchy\n\n",
        data.width, ""));
    const auto& roots = data.fwd_attributes->fwd_roots;
    for (const auto& root : roots) {
        print_tree(data, *root->fwd, "", "");
        if (roots.size() > 1)
            newline();
    }
}

} // namespace gorv_output_log
