// The log of what couldn't run or be judged, and why.
#include "pimmet/engine_helper.h"
#include "postprocessor/category_printing.h"
#include "postprocessor/print.h"
#include "postprocessor/utility_functions.h"
#include "trindle/wrap.h"

using namespace gorv::postprocessor;

namespace gorv_execution_warnings_extension {

class GorvExecutionWarnings : public PostprocessorExtension {
public:
    using PostprocessorExtension::PostprocessorExtension;

    int run() override {
        write(gorv::util::EngineHelper::format_header());
        write(gorv::str::column_wrap(UtilityFunctions::filter_note(data), data.width, "", ':',
                                     false));
        if (!data.cmdline.empty())
            write("Command-line: " + data.cmdline + "\n");
        CategoryPrinting(data, true).PrintCategory("ERROR");
        UtilityFunctions::PrintEnd(data);
        return 0;
    }
};

} // namespace gorv_execution_warnings_extension

PostprocessorExtension* create(PostprocessorExtensionData& data) {
    return new gorv_execution_warnings_extension::GorvExecutionWarnings(data);
}
