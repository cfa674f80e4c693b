#include "preprocessor/node_group_parser.h"

#include "installation.h"
#include "preprocessor/fwd_parser.h"

using namespace gorv;
using preproc::NodeGroupParser;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Pair;

namespace {

class NodeGroups : public Installation {
protected:
    // The definition "all" includes "disk" and "net"; the run has the nodes n1 to n5.
    NodeGroups() {
        write_fwd("disk", "");
        write_fwd("net", "");
        write_fwd("all", "<includes><include>fwd/disk.xml</include>"
                         "<include>fwd/net.xml</include></includes>");
        config.common_opts.fwd_attributes->fwd_file_list = {"all"};
        EXPECT_EQ(preproc::FWDParser().load_fwds(config, true), 0);
        for (const char* name : {"n1", "n2", "n3", "n4", "n5"})
            config.layer_config.nodes.emplace_back().name = name;
        config.common_opts.nodefile = "nodes";
    }

    int read(const std::string& groups) {
        config.common_opts.node_group_path =
            write("groups.xml", "<configuration>" + groups + "</configuration>");
        return run([&] { return NodeGroupParser::parse_group_file(config); });
    }
    static std::string group(const std::string& name, const std::string& node) {
        return "<nodegroup name='" + name + "'><nodes><node>" + node +
               "</node></nodes></nodegroup>";
    }
    static std::string fwd(const std::string& name, const std::string& group) {
        return "<fwd name='" + name + "'><nodegroups><group>" + group +
               "</group></nodegroups></fwd>";
    }
    // Each group as "NAME: NODES; DEFINITIONS".
    std::vector<std::string> groups() {
        std::vector<std::string> result;
        for (const auto& [name, group] : config.common_opts.subcluster_mapping) {
            std::string text = name + ":";
            for (const std::string& node : group->get_node_names())
                text += " " + node;
            text += ";";
            for (const std::string& fwd : group->get_root_fwd_names())
                text += " " + fwd;
            result.push_back(text);
        }
        return result;
    }
};

} // namespace

TEST_F(NodeGroups, RemainingNodesRunWhatTheGroupsRun) {
    write("rack", "n1\nn2 # the second\n");
    const std::string rack =
        "<nodegroup name='rack'><nodefiles><path>" + root + "/rack</path></nodefiles></nodegroup>";
    ASSERT_EQ(read(rack + group("gpu", "n3") + "<nodegroup/><nodegroup name='none'/>" +
                   fwd("disk", "gpu") + fwd(root + "/etc/fwd/net.xml", "rack</group><group>gpu") +
                   fwd("health_base", "gpu")),
              0)
        << errors;
    EXPECT_THAT(groups(), ElementsAre("All-except-nodegroup-gpu: n1 n2 n4 n5; disk",
                                      "All-except-nodegroups-gpu-rack: n4 n5; net",
                                      "gpu: n3; disk net", "rack: n1 n2; net"));

    // What the groups run below "all" is taken out of it there.
    EXPECT_EQ(NodeGroupParser::create_node_groups(config), 0);
    const ClusterDefinition& all = *config.common_opts.subcluster_mapping.at("All");
    EXPECT_EQ(all.get_node_names().size(), 5u);
    EXPECT_THAT(all.get_root_fwd_names(), ElementsAre("all"));
    EXPECT_EQ((*all.mappedFwd.begin())->group_list.at(0).size(), 0u);
    EXPECT_THAT(all.excluded_fwds, ElementsAre(Pair(root + "/etc/fwd/all.xml",
                                                    ElementsAre(root + "/etc/fwd/disk.xml",
                                                                root + "/etc/fwd/net.xml"))));
    EXPECT_EQ(config.common_opts.fwd_attributes->fwd_roots[0]->group_list.at(0).size(), 2u);
}

TEST_F(NodeGroups, NodesComeFromTheDatabaseWithoutANodeFile) {
    config.common_opts.nodefile.clear();
    config.layer_config.nodes.clear();
    ASSERT_EQ(read(group("gpu", "n3") + group("idle", "n4") + fwd("all", "gpu")), 0);
    EXPECT_THAT(groups(),
                ElementsAre("All-except-nodegroup-gpu:; all", "gpu: n3; all", "idle: n4;"));

    auto base = std::make_shared<ClusterDefinition>();
    for (const Node& node : node::Nodelist({"n1", "n3"}).nodes)
        base->insert_node_instance(node);
    config.common_opts.base_cluster_definition = base;
    EXPECT_EQ(NodeGroupParser::create_node_groups(config), 0);
    EXPECT_THAT(groups(), ElementsAre("All-except-nodegroup-gpu: n1; all", "gpu: n3; all"));
}

TEST_F(NodeGroups, NodesWithSubclustersLeaveNoRoomForGroups) {
    config.layer_config.nodes[2].subcluster = "gpu";
    EXPECT_EQ(read(group("gpu", "n3") + fwd("disk", "gpu")), 0);
    EXPECT_EQ(NodeGroupParser::create_node_groups(config), 0);
    EXPECT_THAT(groups(), IsEmpty());
}

TEST_F(NodeGroups, FaultsAreNamed) {
    const std::string gpu = group("gpu", "n3");
    const struct {
        std::string groups;
        int result;
        std::string expected;
        std::size_t count;
    } cases[] = {
        {"<nodegroup>", 1, "Failed to open and validate group file " + root + "/groups.xml\n", 0},
        {group("x", "$(reboot)"), 1, "Failed to open and validate group file ", 0},
        {gpu + group("gpu", "n4"), 0, "Failed to add gputo list of groups\n", 1},
        {group("All", "n4") + fwd("all", "All"), 0, "Failed to add Allto list of groups\n", 0},
        {gpu + "<nodegroup/>", 0, "/groups.xml:1: A node group without a name has no effect.\n", 1},
        {gpu + "<nodegroup name='x'/>", 0, "The node group x has no nodes.\n", 1},
        {gpu + fwd("disk", "gqu"), 0, "There is no node group gqu to run disk.\n", 1},
        {gpu + fwd("dsk", "gpu"), 0, "There is no framework definition " + root, 1},
        {gpu + "<fwd/>", 0, "The framework definition: was not found for this run.", 1},
        {gpu + "<nodegroup name='x'><nodefiles><path>none</path></nodefiles></nodegroup>", 1,
         "Please check the hostfile included by the <nodefiles> tag in: " + root + "/groups.xml\n",
         1},
        {gpu + fwd("disk", "gpu") + fwd(root + "/etc/fwd/disk.xml", "gpu"), 1,
         "ERROR: The framework definition " + root +
             "/etc/fwd/disk.xml has been declared multiple times in the node group file.\n",
         0},
    };
    log::LOG_LEVEL = log::WARNING;
    for (const auto& [text, result, expected, count] : cases) {
        config.common_opts.subcluster_mapping.clear();
        EXPECT_EQ(read(text), result) << text;
        EXPECT_THAT(errors + output, HasSubstr(expected));
        EXPECT_EQ(config.common_opts.subcluster_mapping.size(), count) << text;
    }
}
