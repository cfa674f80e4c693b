// Which kind of processor a node has.
#pragma once

#include <string>

namespace gorv::cpu_utils {

// Recognised kinds by cpu_type.
inline const std::string cpu_type_names[] = {"hexon_vimbra",  "hexon_vimbra_r", "hexon_tarsa",
                                             "hexon_tarsa_k", "hexon_tarsa_kv", "hexon_tarsa_n",
                                             "generic"};

struct Cpuinfo_data {
    int number_of_cores = 0;
    int cpu_type = 6;
    int family = 0;
    int model = 0;
    int stepping = 0;
    std::string architecture;
    std::string vendor_id;

    // Sets cpu_type from the other fields; 6 ("generic") is what isn't recognised.
    void update_cpu_type();
};

} // namespace gorv::cpu_utils
