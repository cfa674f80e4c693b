// The shortest report: result, nodes and issue counts on the screen.
#include "postprocessor/print.h"
#include "postprocessor/utility_functions.h"

using namespace gorv::postprocessor;

namespace summary_extension {

class Summary : public PostprocessorExtension {
public:
    using PostprocessorExtension::PostprocessorExtension;

    int run() override {
        rule(80);
        UtilityFunctions::print_validation(data);
        return UtilityFunctions::Summarize(data);
    }
};

} // namespace summary_extension

PostprocessorExtension* create(PostprocessorExtensionData& data) {
    return new summary_extension::Summary(data);
}
