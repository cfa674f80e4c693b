#include "setting_values.h"

#include <libxml/xpath.h>

#include <cmath>

namespace gorv::preproc {

bool read_seconds(const xmlNode* element, std::time_t& seconds) {
    const double number = xmlXPathCastNodeToNumber(const_cast<xmlNode*>(element));
    if (!(std::abs(number) < 1e18)) // so also for NaN
        return false;
    seconds = std::time_t(number);
    return true;
}

} // namespace gorv::preproc
