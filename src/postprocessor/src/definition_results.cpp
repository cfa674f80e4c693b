#include "definition_results.h"

#include "trindle/strings.h"

#include <algorithm>
#include <tuple>

namespace gorv::postprocessor {

namespace {

class DefinitionResults {
public:
    explicit DefinitionResults(const PostprocessorExtensionData& data) : data_(data) {
        for (const SeverityBand& band : severity_bands()) {
            for (const auto& sign : data.issues(band, Type::OBSERVATION))
                for (const std::string& path : sign->fwd_paths)
                    own_[path].push_back(sign);
            if (band.fails(data.fail_level))
                for (const Type type : {Type::OBSERVATION, Type::DIAGNOSIS})
                    anybodys_failure_ |=
                        std::ranges::any_of(data.issues(band, type), [](const auto& issue) {
                            return issue->fwd_paths.empty();
                        });
        }
        for (const auto& finding : *data.analysis_outputs)
            if (!finding->suppressed)
                incomplete_.insert(finding->fwd_paths.begin(), finding->fwd_paths.end());
    }

    void PopulateFWD(Fwd& fwd) {
        fwd.issue_map.clear();
        // What a check that couldn't run would have found is unknown, so the fail level doesn't
        // count.
        fwd.pass = !anybodys_failure_ && !holds(fwd, incomplete_);
        const auto count = [&](const SeverityBand& band, Type type) {
            ++fwd.issue_map[band_key(band, type, data_.fail_level)];
            fwd.pass = fwd.pass && !band.fails(data_.fail_level);
        };
        std::set<std::string> observed;
        for (const auto& observation : FWDObservations(fwd)) {
            observed.insert(str::remove_sub_id(observation->get_id()));
            count(*find_band(observation->get_severity()), Type::OBSERVATION);
        }
        const auto rests_on_them = [&](const CollapsedAnalysisOutput& diagnosis) {
            const std::vector<std::string>& causes = data_.causes(diagnosis.get_id());
            return holds(fwd, diagnosis.fwd_paths) ||
                   std::ranges::find_first_of(causes, observed) != causes.end();
        };
        for (const SeverityBand& band : severity_bands())
            for (const auto& diagnosis : data_.issues(band, Type::DIAGNOSIS))
                if (rests_on_them(*diagnosis))
                    count(band, Type::DIAGNOSIS);
    }

private:
    // Whether the definition or one that it includes is among them.
    static bool holds(const Fwd& fwd, const std::set<std::string>& paths) {
        return paths.contains(fwd.full_path) ||
               std::ranges::any_of(fwd.fwdNode->group_list, [&](const auto& group) {
                   return std::ranges::any_of(
                       group, [&](const auto& included) { return holds(*included->fwd, paths); });
               });
    }

    // What its own rules and those of the definitions that it includes observed.
    const issue_list& FWDObservations(const Fwd& fwd) {
        const auto [found, is_new] = with_includes_.try_emplace(&fwd);
        issue_list& observations = found->second;
        if (!is_new)
            return observations;

        observations = own_[fwd.full_path];
        const auto content = [](const CollapsedAnalysisOutput& issue) {
            return std::tuple(issue.get_id(), issue.get_severity(), issue.get_message());
        };
        std::set<std::tuple<std::string, int, std::string>> known;
        for (const auto& observation : observations)
            known.insert(content(*observation));
        for (const auto& group : fwd.fwdNode->group_list)
            for (const auto& included : group)
                for (const auto& observation : FWDObservations(*included->fwd))
                    if (known.insert(content(*observation)).second)
                        observations.push_back(observation);
        return observations;
    }

    const PostprocessorExtensionData& data_;
    std::map<std::string, issue_list> own_; // by full path
    std::set<std::string> incomplete_;      // the same
    bool anybodys_failure_ = false;         // an issue of which no definition is known
    std::map<const Fwd*, issue_list> with_includes_;
};

} // namespace

void judge_definitions(const PostprocessorExtensionData& data) {
    DefinitionResults results(data);
    for (const auto& [path, fwd] : data.fwd_attributes->fwds)
        results.PopulateFWD(*fwd);
}

} // namespace gorv::postprocessor
