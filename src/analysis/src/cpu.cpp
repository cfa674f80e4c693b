#include "wessel/cpu.h"

#include <vector>

namespace gorv::cpu_utils {

namespace {

struct Model {
    int family, model, stepping;
    int cpu_type;
};

// No processor is known yet for which the knowledge base should expect another share of
// its peak than that of a generic one.
const std::vector<Model> models = {};

} // namespace

void Cpuinfo_data::update_cpu_type() {
    cpu_type = 6;
    for (const Model& known : models)
        if (known.family == family && known.model == model && known.stepping == stepping)
            cpu_type = known.cpu_type;
}

} // namespace gorv::cpu_utils
