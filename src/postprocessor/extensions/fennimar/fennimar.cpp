// The report on the screen: what is wrong, by category, one sentence an issue.
#include "postprocessor/category_printing.h"
#include "postprocessor/print.h"

using namespace gorv::postprocessor;

namespace fennimar_extension {

class Fennimar : public PostprocessorExtension {
public:
    using PostprocessorExtension::PostprocessorExtension;

    int run() override {
        newline();
        CategoryPrinting(data, false).PrintReport();
        return 0;
    }
};

} // namespace fennimar_extension

PostprocessorExtension* create(PostprocessorExtensionData& data) {
    return new fennimar_extension::Fennimar(data);
}
