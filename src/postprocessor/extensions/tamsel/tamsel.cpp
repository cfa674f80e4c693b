// The results log: all findings by category, with everything known about each.
#include "pimmet/engine_helper.h"
#include "postprocessor/category_printing.h"
#include "postprocessor/print.h"
#include "postprocessor/utility_functions.h"

using namespace gorv::postprocessor;

namespace tamsel_extension {

class Tamsel : public PostprocessorExtension {
public:
    using PostprocessorExtension::PostprocessorExtension;

    int run() override {
        write(gorv::util::EngineHelper::format_header());
        const CategoryPrinting printing(data, true);
        printing.PrintReport();
        printing.PrintCategory("INFORMATIONAL");
        UtilityFunctions::PrintEnd(data);
        return 0;
    }
};

} // namespace tamsel_extension

PostprocessorExtension* create(PostprocessorExtensionData& data) {
    return new tamsel_extension::Tamsel(data);
}
