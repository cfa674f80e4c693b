#include "pimmet/nodelist.h"

#include "KESTA_2/strings/utilities.h"
#include "model/constants.h"
#include "pimmet/command.h"
#include "trindle/hosts.h"
#include "trindle/log.h"
#include "trindle/strings.h"

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <set>
#include <sstream>

namespace gorv {

bool historic_subcluster_present(const Node& node) {
    return !node.subcluster.empty() && node.subcluster != DEFAULT_CLUSTER;
}

namespace node {

namespace {

// Adds a node unless its name is there. Capital and small letters are the same.
void add(Nodelist& list, std::set<std::string>& known, const Node& node) {
    if (!known.insert(str::lower(node.name)).second)
        return;
    list.name_map.emplace(node.name, list.nodes.size());
    list.nodes.push_back(node);
}

// Takes in one "name=value" of a node file.
bool describe(Node& node, const std::string& word) {
    const std::size_t equals = word.find('=');
    const std::string name = word.substr(0, equals);
    if (equals == std::string::npos)
        return false;
    const std::string value = word.substr(equals + 1);
    const std::vector<std::string> values = str::split(value, ',', true);
    if (name == "subcluster")
        node.subcluster = value;
    else if (name == "role")
        node.roles.insert(node.roles.end(), values.begin(), values.end());
    else if (name == "alias")
        node.aliases.insert(values.begin(), values.end());
    else
        return false;
    return true;
}

void ask_slurm(Nodelist& nodes) {
    util::cmd scontrol("scontrol show hostnames", 30);
    if (scontrol.popen3() != 0 || scontrol.exit_status() != 0) {
        log::ErrorLog(log::ERROR) << "scontrol doesn't tell the nodes of this job. "
                                  << str::stripws({scontrol.err().begin(), scontrol.err().end()});
        return;
    }
    std::istringstream lines(std::string(scontrol.out().begin(), scontrol.out().end()));
    nodes.parse(lines);
}

} // namespace

const std::map<std::string, std::uint64_t> role_str_map = {
    {ROLE_BOOT, 1 << 0},     {ROLE_COMPUTE, 1 << 1},
    {ROLE_ENHANCED, 1 << 2}, {ROLE_EXTERNAL, 1 << 3},
    {ROLE_HEAD, 1 << 4},     {ROLE_JOB_SCHEDULER, 1 << 5},
    {ROLE_LOGIN, 1 << 6},    {ROLE_NETWORK_ADDRESS, 1 << 7},
    {ROLE_STORAGE, 1 << 8}};

void complete(Node& node) {
    std::erase(node.roles, "");
    if (std::ranges::none_of(node.roles, [](auto& role) { return role_str_map.contains(role); }))
        node.roles.push_back(ROLE_COMPUTE);
    std::ranges::sort(node.roles);
    node.roles.erase(std::ranges::unique(node.roles).begin(), node.roles.end());
    if (node.subcluster.empty())
        node.subcluster = DEFAULT_CLUSTER;
    if (str::lower(node.name) == "localhost")
        node.aliases.insert(host_name());
}

Nodelist::Nodelist(const std::vector<std::string>& names) {
    std::set<std::string> known;
    for (const std::string& name : names) {
        Node node;
        node.name = name;
        add(*this, known, node);
    }
}

bool Nodelist::parse(std::istream& nodefile) {
    Nodelist result = *this; // a bad file adds nothing
    std::set<std::string> known;
    for (const Node& node : nodes)
        known.insert(str::lower(node.name));
    std::string line;
    for (int number = 1; std::getline(nodefile, line); ++number) {
        if (number == 1)
            line = KESTA_2_18::strings::remove_BOM(line);
        std::istringstream words(line.substr(0, line.find('#')));
        Node node;
        if (!(words >> node.name))
            continue;
        if (!hostname_valid(node.name)) {
            log::ErrorLog(log::ERROR)
                << "Invalid host name in line " << number << " of the node file: " << node.name;
            return false;
        }
        for (std::string word; words >> word;) {
            if (!describe(node, word)) {
                log::ErrorLog(log::ERROR) << "Invalid text in line " << number
                                          << " of the node file: " << word << ". A host may be "
                                          << "followed by subcluster=, role= and alias=.";
                return false;
            }
        }
        add(result, known, node);
    }
    *this = std::move(result);
    return true;
}

// Names become parts of file names, of shell commands and of pdsh's host lists.
bool Nodelist::hostname_valid(const std::string& name) {
    static const std::string letters_digits =
        "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";
    return !name.empty() && name.size() <= 253 &&
           letters_digits.find(name.front()) != std::string::npos &&
           name.find_first_not_of(letters_digits + ".-_") == std::string::npos;
}

bool read_nodefile(const std::string& path, Nodelist& nodes) {
    std::ifstream file(path);
    if (!file) {
        log::ErrorLog(log::ERROR) << str::errno_text("Unable to read the node file " + path);
        return false;
    }
    if (!nodes.parse(file)) {
        log::ErrorLog(log::ERROR) << "Unable to use the node file " << path;
        return false;
    }
    if (nodes.nodes.empty())
        log::ErrorLog(log::ERROR) << "No host in the node file " << path;
    return !nodes.nodes.empty();
}

void discoverNodes(std::vector<Node>& nodes) {
    Nodelist found;
    if (const char* file = std::getenv("PBS_NODEFILE"))
        read_nodefile(file, found);
    else if (std::getenv("SLURM_JOB_NODELIST"))
        ask_slurm(found);
    nodes = found.nodes;
}

} // namespace node
} // namespace gorv
