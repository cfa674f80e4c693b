// Data providers: the commands that run on the nodes, and their option sets.
#pragma once

#include "model/constants.h"
#include "model/fwd.h"

#include <sys/time.h>

#include <cstdint>
#include <ctime>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

namespace gorv {

enum target_arch_t : std::int32_t { ARCH_X86_64 = 1, ARCH_ANY = 2 };
// Whether the nodes of one run must have the same architecture.
enum target_cluster_arch_t : std::int32_t { CLUSTER_UNIFORM = 1, CLUSTER_ANY = 2 };

struct provider_info {
    std::string provider_name;
    std::string provider_cfg_file;
    std::string provider_path;
    std::string provider_aux_path;
    std::string filename_checksum; // without effect
};

// One provider as its description says it. Definitions that name the same provider
// share the record.
struct provider_config {
    using identifier_type = std::string;

    provider_info baseinfo;
    std::string command;
    std::string command_checksum; // without effect
    timeval tv{};                 // without effect
    std::uint16_t max_nodes = 1;
    std::uint16_t min_nodes = 1;
    std::string nodefile_path;
    provider::encoding encoding = provider::ENCODING_NONE;
    std::time_t timeout = 60; // seconds
    target_arch_t target_arch = ARCH_ANY;
    target_cluster_arch_t target_cluster_arch = CLUSTER_ANY; // read, but without effect
    ScaleType scale = SCALE_CONSTANT;
    std::int32_t version = 1;
    nodelist_method_t nodelist_method = NONE;
    std::uint32_t number_permutations = 1;
    std::set<std::string> roles_to_run_on;
    std::set<std::int32_t> success_codes = {0};
    std::set<std::shared_ptr<FwdNode>> blocking_fwd_list; // always empty
    std::set<std::shared_ptr<FwdNode>> nb_fwd_list;
    ExecutionAttributes exec_attributes; // without effect
};

using ProviderConfigs = std::unordered_map<std::string, std::shared_ptr<provider_config>>;

struct BaseProviderAttributes {
    ScaleType scale = SCALE_CONSTANT;
    std::time_t base_timeout = 0; // seconds, before scaling
    std::string id = "None";
};

using option_vars_type = std::map<std::string, std::string>;

// Variables that one run of a provider gets.
struct ProviderOptionset {
    BaseProviderAttributes attributes;
    option_vars_type provider_option_vars;
};

using provider_optionsets_type = std::vector<ProviderOptionset>;
// By the provider's name in upper case.
using provider_config_params_types = std::map<std::string, provider_optionsets_type>;

namespace preproc {

// An option set ready to run: its variables as assignments in front of a command.
struct ProcessedProviderAttributes : BaseProviderAttributes {
    std::string env_string;
};

} // namespace preproc
} // namespace gorv
