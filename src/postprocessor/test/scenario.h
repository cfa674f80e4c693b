// A run on five nodes: a diagnosis on node1 and node2 with the observation that it
// rests on, a warning on node3, and on node4 a provider that failed.
#pragma once

#include "model/analysis_output.h"
#include "model/config.h"

#include "temporary_directory.h"

#include <filesystem>
#include <fstream>
#include <memory>
#include <string>
#include <vector>

struct Scenario {
    static constexpr char messages[] = R"(<?xml version="1.0" encoding="UTF-8"?>
<xmc version="1.0"><catalog lang="en">
<msg name="fabric-is-unusable">The fabric  cannot be used.</msg>
<msg name="raise-memlock">Raise the limit in /etc/security/limits.conf.</msg>
<msg name="restart">Run <arg name="1"/> times "systemctl restart <arg name="0"/>" on the node.</msg>
<msg name="resize">The 3.5" disk <arg name="1"/> has <arg name="0" type="int"/> kB, so run "resize <arg name="1"/> <arg name="0" type="int"/>" or take another 3.5" disk that is as large as those of the other nodes.</msg>
<msg name="memlock-is-low">The limit of locked memory is <arg name="0" type="int"/> kB.</msg>
<msg name="memlock-value"><arg name="0" type="int"/> kB</msg>
<msg name="clock-is-late">The clock is late.</msg>
<msg name="silent"><arg name="0"/></msg>
</catalog></xmc>
)";
    static constexpr char own_messages[] = R"(<?xml version="1.0" encoding="UTF-8"?>
<xmc version="1.0"><catalog lang="en">
<msg name="provider-error-code">Provider <arg name="0"/> ended with status <arg name="1"/>.</msg>
</catalog></xmc>
)";
    using findings_type = gorv::PostprocessorOptions::findings_type;

    Scenario() {
        std::ofstream(directory / "messages.xmc") << messages;
        std::filesystem::create_directories(directory / "etc/messages");
        std::ofstream(directory / "etc/messages/execution.xmc") << own_messages;
        config->layer_config.install_path = directory.path;
        auto& common = config->common_opts;
        auto& post = config->post_opts;
        common.cmdline = "gorv -f health";
        common.datastores = {"\"/db/gorv.db\""};

        const std::vector<std::string> names = {"node1", "node2", "node3", "node4", "node5"};
        for (const std::string& name : names) {
            post.nodes.emplace_back().name = name;
            post.nodes.back().subcluster = gorv::DEFAULT_CLUSTER;
        }
        add_group(gorv::DEFAULT_CLUSTER, names);

        add_definition("health", {"memlock-limit"});
        add_definition("clock", {"clock-offset"});

        post.message_categories = {"ERROR", "FUNCTIONALITY", "INFORMATIONAL", "PERFORMANCE"};
        config->a_opts.message_category_map = {{"provider-error-code", "ERROR"},
                                               {"clock-is-late", "PERFORMANCE"}};
        post.mapped_signs = {{"memlock-is-low", {"memlock-limit"}},
                             {"clock-is-late", {"clock-offset"}},
                             {"provider-error-code", {}}};
        post.mapped_diagnoses = {{"fabric-is-unusable", {"memlock-is-low"}}};

        for (const char* node : {"node1", "node2"}) {
            add(post.diagnoses, "fabric-is-unusable", 90, node)->remedy_id = "raise-memlock";
            add(post.diagnosed_signs, "memlock-is-low", 80, node)->message_args = {64};
        }
        add(post.undiagnosed_signs, "clock-is-late", 30, "node3");
        add(post.analysis_outputs, "provider-error-code", 25, "node4")->message_args = {"uname",
                                                                                        "1"};
    }

    std::shared_ptr<gorv::ClusterDefinition> add_group(const std::string& name,
                                                       const std::vector<std::string>& nodes) {
        auto group = std::make_shared<gorv::ClusterDefinition>();
        group->subcluster = name;
        for (const std::string& node_name : nodes) {
            gorv::Node node;
            node.name = node_name;
            group->insert_node_instance(node);
        }
        return config->common_opts.subcluster_mapping[name] = group;
    }

    // A root definition with these rules.
    std::shared_ptr<gorv::Fwd> add_definition(const std::string& name,
                                              const std::vector<std::string>& rules) {
        auto fwd = std::make_shared<gorv::Fwd>();
        fwd->name = name;
        fwd->full_path = "/fwd/" + name + ".xml";
        fwd->custom_result = "Solution " + name;
        fwd->message_catalogs = {{{"messages.xmc"}, directory / ""}};
        for (const std::string& rule : rules)
            fwd->rule_list.insert({rule, "", ""});
        fwd->fwdNode = std::make_shared<gorv::FwdNode>();
        fwd->fwdNode->fwd = fwd;
        auto& attributes = *config->common_opts.fwd_attributes;
        attributes.fwds[fwd->full_path] = fwd;
        attributes.fwd_roots.push_back(fwd->fwdNode);
        return fwd;
    }

    std::shared_ptr<gorv::AnalysisOutput> add(findings_type& findings, const std::string& id,
                                              int severity, const std::string& node) {
        auto finding = std::make_shared<gorv::AnalysisOutput>();
        finding->id = id;
        finding->severity = severity;
        finding->nodes = {node};
        finding->subcluster = gorv::DEFAULT_CLUSTER;
        findings.push_back(finding);
        if (&findings != &config->post_opts.analysis_outputs)
            config->post_opts.analysis_outputs.push_back(finding);
        return finding;
    }

    ~Scenario() { config->common_opts.fwd_attributes->resetComputedFields(); }

    TemporaryDirectory directory;
    std::shared_ptr<gorv::Config> config = std::make_shared<gorv::Config>();
};
