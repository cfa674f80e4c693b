#include "postprocessor/subcluster_printing.h"

#include "model/version.h"
#include "postprocessor/print.h"
#include "postprocessor/string_interface.h"
#include "trindle/strings.h"
#include "trindle/wrap.h"

namespace gorv::postprocessor {

namespace {

void print_group(const ClusterDefinition& group, const std::string& number, int width) {
    const std::string indent(number.size(), ' ');
    write(str::word_wrap(number + "Group \"" + group.subcluster + "\"\n", width, indent));

    std::string text;
    if (const std::string description = node_group_description(group, "group ");
        !description.empty())
        text += indent + "Description: " + description + "\n";
    text += indent + "Nodes: " + StringInterface::GetNodeStringSet(group.get_node_names()) + "\n";
    if (const std::string tests = node_group_tests(group, " "); !tests.empty())
        text += indent + "Tests: " + tests + "\n";
    write(str::column_wrap(text, width, indent, ':', false));
}

// Either the groups that the system made, or those that the user named.
void print_groups(const PostprocessorExtensionData& data, bool generated) {
    std::vector<const ClusterDefinition*> groups;
    for (const auto& [name, group] : *data.subclusters)
        if (group->generated == generated)
            groups.push_back(group.get());
    if (groups.empty())
        return;

    std::string heading = "User-Configured Groups";
    if (generated)
        heading = "Automatically Configured Groups, with remaining nodes not listed in " + heading;
    else if (!data.node_group_path.empty())
        heading += " (Defined in " + data.node_group_path + ")";
    write(str::word_wrap(heading + "\n", data.width, ""));
    for (std::size_t i = 0; i < groups.size(); ++i)
        print_group(*groups[i], item_number(i + 1, groups.size()), data.width);
    newline();
}

} // namespace

void SubclusterPrinting::PrintNodeGroups(const PostprocessorExtensionData& data) {
    if (data.subclusters->empty() || data.default_subcluster_only)
        return;
    write(str::word_wrap(std::string(version::product_name) +
                             " completed analysis with the following groups:\n",
                         data.width, ""));
    print_groups(data, false);
    print_groups(data, true);
    rule(data.width);
}

std::string node_group_description(const ClusterDefinition& group, const std::string& label) {
    if (!group.generated || group.subcluster == "All" || group.excluded_groups.empty())
        return "";
    std::set<std::string> names;
    for (const std::string& name : group.excluded_groups)
        names.insert(label + "\"" + name + "\"");
    return "All nodes excluding " + str::join_set_strings(names);
}

std::string node_group_tests(const ClusterDefinition& group, const std::string& separator) {
    std::string text;
    const std::set<std::string> tests = group.get_root_fwd_names();
    for (const std::string& test : tests) {
        const bool last = test == *tests.rbegin();
        text += test + (last ? "" : ",");
        const auto excluded = group.excluded_fwds.find(test);
        if (excluded != group.excluded_fwds.end() && !excluded->second.empty())
            text += " (excluding " + str::join_set_strings(excluded->second) + ")";
        text += last ? "" : separator;
    }
    return text;
}

} // namespace gorv::postprocessor
