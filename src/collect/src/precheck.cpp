// Whether all nodes see the same shared directory, and may use it.
#include "collect/collect_extension.h"
#include "collect/collection_registry.h"
#include "provider/interrupt_thread.h"
#include "trindle/files.h"
#include "trindle/hosts.h"
#include "trindle/log.h"
#include "trindle/paths.h"
#include "trindle/strings.h"

#include <charconv>
#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

using namespace gorv;

namespace {

const std::string MISSING = "GORV_PRECHECK_ND";
const std::string FORBIDDEN = "GORV_PRECHECK_NON_RW";
const std::string SEPARATE = "GORV_PRECHECK_SEPARATE";
const std::string GOOD = "GORV_PRECHECK_OK";

// Values stand between these, as "#####SHAREDDIR_INODE 12#####".
const std::string INODE = "#####SHAREDDIR_INODE ";
const std::string HOST = "#####GORV_HOSTNAME ";
const std::string END = "#####";

using Labels = std::set<std::string>;

struct Answers {
    Labels labels; // all that said anything
    Labels missing, forbidden, separate, good;
    std::map<std::uint64_t, Labels> by_inode;
    std::map<std::string, std::string> hosts; // of labels that are other names

    void read(const std::string& label, const std::string& text);
};

std::optional<std::string_view> find_value(std::string_view text, std::string_view name) {
    const std::size_t begin = text.find(name);
    if (begin == std::string_view::npos)
        return {};
    text.remove_prefix(begin + name.size());
    const std::size_t end = text.find(END);
    if (end == 0 || end == std::string_view::npos)
        return {};
    return text.substr(0, end);
}

void Answers::read(const std::string& label, const std::string& text) {
    if (text.find(GOOD) != std::string::npos) {
        good.insert(label);
    } else if (text.find(FORBIDDEN) != std::string::npos) {
        forbidden.insert(label);
    } else if (text.find(MISSING) != std::string::npos) {
        missing.insert(label);
    } else if (text.find(SEPARATE) != std::string::npos) {
        separate.insert(label);
    } else if (const auto number = find_value(text, INODE)) {
        std::uint64_t inode = 0;
        const char* end = number->data() + number->size();
        if (std::from_chars(number->data(), end, inode).ptr == end)
            by_inode[inode].insert(label);
    } else if (const auto host = find_value(text, HOST)) {
        if (*host != label)
            hosts[label] = *host;
    }
}

// Each line is "LABEL: TEXT".
Answers read_answers(const std::string& output) {
    Answers answers;
    for (const std::string& line : str::split(output, '\n')) {
        const std::vector<std::string> pieces = str::split(line, ':');
        if (pieces.size() < 2)
            continue;
        const std::string label = str::stripws(pieces[0]);
        answers.labels.insert(label);
        for (std::size_t i = 1; i < pieces.size(); ++i)
            answers.read(label, pieces[i]);
    }
    return answers;
}

// Those that have answered, but neither with an inode nor that the directory is missing.
Labels undetected(const Answers& answers) {
    Labels labels = answers.labels;
    for (const auto& [inode, group] : answers.by_inode)
        for (const std::string& label : group)
            labels.erase(label);
    for (const std::string& label : answers.missing)
        labels.erase(label);
    return labels;
}

Labels unreachable(const Answers& answers, Labels nodes) {
    for (const Labels& answered :
         {answers.good, answers.forbidden, answers.missing, answers.separate})
        for (const std::string& label : answered) {
            nodes.erase(label);
            if (const auto host = answers.hosts.find(label); host != answers.hosts.end())
                nodes.erase(host->second);
        }
    return nodes;
}

const std::string NEEDED =
    "Kavro(R) Tessaly requires a readable and writable shared directory across all nodes";
const std::string OR_ANOTHER = ", or set the Kavro(R) Tessaly environment variable "
                               "GORV_SHARED_TEMP_DIR to a different shared directory that is";

std::string about(const std::string& directory) {
    return NEEDED + ". The shared directory " + directory;
}

std::string merged(const Labels& labels) {
    return TokenizedHost::get_merged_hosts({labels.begin(), labels.end()});
}

void report(const std::string& text) {
    log::ErrorLog(log::ERROR) << text;
}

void report_missing(const std::string& nodes, const std::string& directory) {
    report(about(directory) +
           " does not exist on certain nodes. Make the directory shared, readable and "
           "writable on nodes : " +
           nodes + ".");
}

void report_separate(const std::string& nodes, const std::string& directory) {
    report(about(directory) + " is not shared with the nodes " + nodes +
           ": they don't see what this host has just written there. Make it shared" + OR_ANOTHER +
           ".");
}

void report_not_shared(const Answers& answers, const std::string& directory) {
    const bool all_differ = answers.by_inode.size() == answers.labels.size();
    std::string text = about(directory) + " has unique inode values across " +
                       (all_differ ? "the" : "some") +
                       " nodes, meaning that it is not shared across all nodes.";
    std::vector<std::string> groups;
    for (const auto& [inode, group] : answers.by_inode)
        groups.push_back("[" + merged(group) + "]");
    if (!all_differ)
        text +=
            " The following groups have the same inode values: " + str::vect_to_str(groups, ",");
    report(text + "\nMake the directory " + directory + " shared on all the nodes" + OR_ANOTHER +
           " readable and writable on all nodes");
}

void report_undetected(const std::string& nodes, const std::string& directory) {
    report(NEEDED + " but was unable to detect if " + directory +
           " meets all these requirements on the nodes: " + nodes +
           ".\nIf the directory is not readable, writable and shared, data collection may "
           "fail.\nTo correctly detect the status of this directory, please ensure that the "
           "tool \"stat\" is installed and available.\nIf the data collection fails, make the " +
           directory + " readable, writable, and shared" + OR_ANOTHER + ".");
}

void report_forbidden(const std::string& nodes, const std::string& directory) {
    report(about(directory) +
           " is not having right permissions. Make the directory shared, readable and "
           "writable on nodes : " +
           nodes + ".");
}

void report_unreachable(const std::string& nodes, COLLECT_EXTENSION_TYPE type) {
    if (type == LAUNCHER_SSH) {
        report("Unable to access the following nodes: " + nodes + " using SSH.");
        report("Kavro Tessaly is configured to use key-based authentication of ssh between "
               "servers.");
        report("Verify passwordless ssh is enabled and does not take a long time to connect, in "
               "which case the connection could be timing out.");
        report("Otherwise, please configure Kavro(R) Tessaly to use Velloc Library for data "
               "collection. For more information about how to configure data collection, please "
               "refer to the Kavro(R) Tessaly User Guide.");
    } else if (type == LAUNCHER_MPI) {
        report("Unable to access the following nodes: " + nodes + " , using Velloc Library.");
        report("Please make sure that Velloc Library is installed and sourced and that all nodes "
               "are accessible via MPI.");
    } else {
        return;
    }
    report("Take them out of the node file to test the others.");
    report("For more information, please run with '-l debug'.");
}

} // namespace

std::string get_precheck_cmd(const std::string& directory, COLLECT_EXTENSION_TYPE type) {
    const std::string quoted = str::shell_quote(directory);
    std::string command;
    if (type == LAUNCHER_MPI)
        command = "echo \"" + HOST + "`hostname`" + END + "\";";
    command += "if [[ ! -d " + quoted + " ]]; then echo " + MISSING + ";";
    command += "elif [[ ! -w " + quoted + " ]] || [[ ! -x " + quoted + " ]] || [[ ! -r " + quoted +
               " ]]; then echo " + FORBIDDEN + ";";
    // Where each node has a file system of its own there, its root has the same inode everywhere.
    const auto registry = CollectCollection::ptr;
    const std::string run_dir = registry ? registry->get_value(registry->RUN_DIR_KEY) : "";
    if (!run_dir.empty() && str::dirname(run_dir) == fs::abspath(directory))
        command += "elif [[ ! -d " + str::shell_quote(run_dir) + " ]]; then echo " + SEPARATE + ";";
    command += "else echo " + GOOD + ";fi;";
    command += "stat -c \"" + INODE + "%i" + END + "\" " + quoted + ";";
    return command;
}

bool process_extension_output(const std::string& output, const std::set<std::string>& nodes,
                              std::map<std::string, std::string>& labels,
                              const std::string& directory, COLLECT_EXTENSION_TYPE type) {
    wait_if_interrupted(); // whoever didn't answer wasn't given the time
    labels.clear();
    if (nodes.empty())
        return false;
    const Answers answers = read_answers(output);
    labels = answers.hosts;

    if (!answers.missing.empty())
        report_missing(merged(answers.missing), directory);
    if (!answers.separate.empty())
        report_separate(merged(answers.separate), directory);
    else if (answers.by_inode.size() > 1)
        report_not_shared(answers, directory);
    if (const Labels unknown = undetected(answers); !unknown.empty())
        report_undetected(merged(unknown), directory);
    if (!answers.forbidden.empty())
        report_forbidden(merged(answers.forbidden), directory);
    const Labels silent = unreachable(answers, nodes);
    if (!silent.empty())
        report_unreachable(merged(silent), type);
    return answers.missing.empty() && answers.forbidden.empty() && answers.separate.empty() &&
           silent.empty();
}
