// The run configuration: what command line, files and embedding API ask for, and
// what the stages of a run hand on to each other. doc/architecture.md tells who writes what.
//
// Each record ends with the fields that are "without effect": no stage reads them, although an
// option or a file may set them.
#pragma once

#include "model/cluster_definition.h"
#include "model/constants.h"
#include "model/datastore.h"
#include "model/fwd.h"
#include "model/installation.h"
#include "model/node.h"
#include "model/provider.h"
#include "model/rule_generator.h"
#include "model/solution.h"
#include "model/suppression.h"

#include <atomic>
#include <bitset>
#include <cstddef>
#include <cstdint>
#include <ctime>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

namespace gorv {

namespace analysis {
struct AnalysisOutput;
}
using analysis::AnalysisOutput;

using MessageCategoryMap = std::unordered_map<std::string, std::string>; // by message id

struct CollectOptions {
    std::int32_t cluster_permutations = 1;
    bool ignore_subclusters = false;
    // The count came from the command line or the API and beats the providers' own.
    bool override_cluster_permutations = false;
    bool run_async = false; // results stay in files on the nodes; no option sets it
    bool env_propagation = true;
    std::int32_t database_close_delay = 1; // seconds
    std::string env_shared_file;           // the environment script in the shared folder

    // Without effect.
    bool run_all_providers = false;
    bool is_recollect = false; // every collection runs all its providers anew
    std::string shared_dir;    // the last collection's folder
};

// Which findings remain.
struct Filter {
    std::vector<std::string> nodes;

    // Without effect.
    std::int32_t confidence = 0;
    std::vector<std::string> ids;
    std::int32_t severity = 0;
    std::bitset<2> state = 3;
    std::bitset<2> suppressed = 2;
    std::bitset<2> type = 3;
};

struct AnalyzeOptions {
    Filter filter;
    std::vector<Sorting> sorting;
    std::vector<Suppression> suppressions;
    std::uint32_t data_age_threshold = 7; // days; in seconds once the configuration is read
    templates::KB_CONFIG_TYPE kb_configs;
    MessageCategoryMap message_category_map;

    // Without effect.
    std::string mode = "health";
    std::string diagnoses;
    std::string diagnosed_signs;
    std::string undiagnosed_signs;
};

struct CommonOptions {
    // Bits of option_flags.
    enum OPTION_FLAGS : std::size_t {
        FWD_CHOSEN = 0, // so the default definitions are not loaded
        PRINT_VERSION = 1,
        PRINT_PRODUCT = 2,
        PRINT_USAGE = 3,
        LIST_FWD = 4,
        PROVIDER_OPTION_FILE_SEEN = 5, // a second one is refused
    };

    bool api_ctrl_enabled = false; // the embedding API runs us: no command line
    // Whether the run needs nodes, definitions and databases. One that only reports doesn't.
    bool update_cluster_definitions = true;
    std::shared_ptr<FWDAttributes> fwd_attributes = std::make_shared<FWDAttributes>();
    ProviderConfigs m_provider_configs;
    std::string cmdline; // as reports show it
    std::string log_level;
    std::string configfile;
    std::string p_configfile; // provider option sets
    std::string configxsd;
    std::string nodefile;
    std::string node_group_path;
    std::vector<std::string> deprecation_messages;
    std::vector<std::string> datastores; // names, for display
    std::vector<std::string> db_files;   // as the user named them
    std::bitset<32> option_flags;
    datastore::DataStoreCfgList_type datastore_cfg_list;
    std::shared_ptr<ClusterDefinition> base_cluster_definition;
    ClusterDefinitionMapping_type subcluster_mapping;

    // Without effect.
    bool override_dependencies = true;
    bool debug = false;
    bool multiple_db = false;
    bool with_baseline_bool = false;
    bool config_parsed = false;
    std::string baseline_str;
    std::vector<std::string> baseline_str_vec;
};

struct PostprocessorOptions {
    using findings_type = std::vector<std::shared_ptr<AnalysisOutput>>;
    using names_type = std::map<std::string, std::vector<std::string>>;

    bool passed = false;
    std::int32_t severity = -1; // from here on a finding fails the run; -1: not given
    std::string outputFile;
    std::vector<PostprocessorExtension> postproc_extensions;
    std::vector<Node> nodes;
    std::set<std::string> nodes_without_results; // on which no check has ended well
    findings_type diagnoses;
    findings_type diagnosed_signs;
    findings_type undiagnosed_signs;
    findings_type analysis_outputs; // all of them
    std::vector<std::string> postproc_configs;
    std::vector<std::string> message_schema_configs;
    templates::Table_map_t tables;
    names_type mapped_diagnoses;                     // diagnosis id to the signs that lead to it
    names_type mapped_signs;                         // sign id to the rules that report it
    templates::Class_Reports_Map_Type final_reports; // by report name
    std::map<std::string, Solution> expected_data;
    templates::CLIPS_MAP_TYPE CLIPS_type_map;
    templates::CLIPS_MAP_TYPE CLIPS_data_type_map;
    std::set<std::string> message_categories;

    // Without effect.
    names_type mapped_fwds;
    names_type reports_structure;
    templates::Reports_Type reports;
};

struct LayerConfig {
    enum NODE_SOURCE : std::int32_t { DATABASE, NODELIST, INTERSECTION, UNION };

    std::string install_path;
    std::vector<Node> nodes;
    std::vector<ConfigParam> config_params;

    // Without effect.
    std::vector<Fwd> fwds;
    std::string bin_path;
    std::time_t expiration = 0;
    std::string language;
    NODE_SOURCE node_source = DATABASE;
    std::time_t now = std::time(nullptr);
};

struct CollectConfig {
    // Fill these with set_path.
    char provider_async_output_dir[4096] = {};
    char provider_path[4096] = {};
    char provider_aux_path[4096] = {};
    ScaleType scale = SCALE_CONSTANT;
    std::string network_interface;
    std::time_t timeout = 60;                     // of one provider, in seconds
    std::time_t gorv_collection_timeout = 604800; // of the collection: seven days
    provider_config_params_types provider_config_params;
    std::string extension; // the launcher plug-in's file
};

// Keeps what fits and always ends it with a zero.
template <std::size_t size>
void set_path(char (&target)[size], const std::string& path) {
    target[path.copy(target, size - 1)] = '\0';
}

struct RuleGeneratorConfig {
    std::string rules_xml;
    std::string rules_xsd;
    std::string rules_dir;
    std::string kb_path;
    std::string message_prefix;
    std::vector<Element> ruleVector;

    // Without effect.
    std::string analysis_xsd;
    std::string message_file;
};

struct Config {
    // Bits of operation_list: the stages of the run.
    enum OPERATION_BITS : std::size_t {
        COLLECT,
        ANALYZE,
        POSTPROCESSOR,
        RULES_GENERATOR,
        SNAPSHOT
    };

    std::bitset<8> operation_list;
    CollectOptions c_opts;
    AnalyzeOptions a_opts;
    CommonOptions common_opts;
    PostprocessorOptions post_opts;
    LayerConfig layer_config;
    CollectConfig collect_config;
    RuleGeneratorConfig rule_config;

    // The last run that has judged, as it ended: what it found, where, and by which definitions.
    // A run that only reports takes it whole. Null before.
    std::shared_ptr<const Config> judged;

    // Without effect.
    inline static std::atomic<bool> gorv_interrupted = false;
};

} // namespace gorv
