// Which of the tools is running.
#pragma once

#include "model/config.h"

namespace gorv::preproc {

struct CommonHelpers {
    // No tool is C_ON_A.
    enum OPERATION_TYPE : int { NONE = 0, COLLECT = 1, ANALYZE = 2, BOTH = 3, C_ON_A = 4 };

    static OPERATION_TYPE set_to_enum(const Config& config) {
        return OPERATION_TYPE(config.operation_list[Config::ANALYZE] * ANALYZE +
                              config.operation_list[Config::COLLECT] * COLLECT);
    }
};

} // namespace gorv::preproc
