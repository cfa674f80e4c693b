// The full log: all issues by severity, and again below the framework definitions
// whose rules found them.
#include "definition_tree.h"
#include "issue_printing.h"
#include "pimmet/engine_helper.h"
#include "postprocessor/print.h"
#include "postprocessor/utility_functions.h"
#include "trindle/strings.h"

using namespace gorv::postprocessor;

namespace gorv_output_log {

class GorvOutputLog : public PostprocessorExtension {
public:
    using PostprocessorExtension::PostprocessorExtension;

    int run() override {
        write(gorv::util::EngineHelper::format_header());
        rule(80);
        UtilityFunctions::print_validation(data);
        if (UtilityFunctions::Summarize(data) == 1)
            return 1;
        write("Issues contributing to FAIL\n");
        PrintSection(true);
        rule(80);
        write("Other issues (not contributing to FAIL)\n");
        PrintSection(false);
        rule(80);
        FwdOutputFunctions::print_full_tree(data);
        UtilityFunctions::PrintEnd(data);
        return 0;
    }

private:
    // The issues that fail the run, or the others.
    void PrintSection(bool fails) const {
        if (data.count_issues(fails) == 0) {
            write("No issues detected.\n\n");
            return;
        }
        newline();
        for (const SeverityBand& band : severity_bands()) {
            const issue_list diagnoses = data.issues(band, Type::DIAGNOSIS);
            const issue_list observations = data.issues(band, Type::OBSERVATION);
            if (band.fails(data.fail_level) != fails || diagnoses.size() + observations.size() == 0)
                continue;
            write(gorv::str::upper(band.name) + ":\n");
            print_list("Diagnoses", diagnoses);
            print_list("Observations", observations);
        }
    }

    void print_list(const std::string& heading, const issue_list& issues) const {
        if (issues.empty())
            return;
        write(heading + "\n");
        for (std::size_t i = 0; i < issues.size(); ++i) {
            IssuePrinting::PrintOutput(*issues[i], data, item_number(i + 1, issues.size()));
            newline();
        }
    }
};

} // namespace gorv_output_log

PostprocessorExtension* create(PostprocessorExtensionData& data) {
    return new gorv_output_log::GorvOutputLog(data);
}
