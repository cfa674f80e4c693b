#include "definition_results.h"

#include "trindle/strings.h"

#include <algorithm>
#include <tuple>

namespace gorv::postprocessor {

namespace {

class DefinitionResults {
public:
    explicit DefinitionResults(const PostprocessorExtensionData& data) : data_(data) {
        for (const SeverityBand& band : severity_bands())
            for (const auto& sign : data.issues(band, Type::OBSERVATION))
                for (const std::string& path : sign->fwd_paths)
                    own_[path].push_back(sign);
        for (const auto& finding : *data.analysis_outputs)
            if (!finding->suppressed)
                incomplete_.insert(finding->fwd_paths.begin(), finding->fwd_paths.end());
    }

    void PopulateFWD(Fwd& fwd) {
        fwd.issue_map.clear();
        if (lacks_a_check(fwd))
            fwd.pass = false;
        std::set<std::string> observed;
        for (const auto& observation : FWDObservations(fwd)) {
            observed.insert(str::remove_sub_id(observation->get_id()));
            const int severity = observation->get_severity();
            if (severity >= data_.fail_level)
                fwd.pass = false;
            ++fwd.issue_map[band_key(*find_band(severity), Type::OBSERVATION, data_.fail_level)];
        }
        const auto rests_on_them = [&](const CollapsedAnalysisOutput& diagnosis) {
            const std::vector<std::string>& causes = data_.causes(diagnosis.get_id());
            return std::ranges::find_first_of(causes, observed) != causes.end();
        };
        for (const SeverityBand& band : severity_bands())
            for (const auto& diagnosis : data_.issues(band, Type::DIAGNOSIS))
                if (rests_on_them(*diagnosis))
                    ++fwd.issue_map[band_key(band, Type::DIAGNOSIS, data_.fail_level)];
    }

private:
    // What a check that couldn't run would have found is unknown, so the fail level doesn't count.
    bool lacks_a_check(const Fwd& fwd) const {
        return incomplete_.contains(fwd.full_path) ||
               std::ranges::any_of(fwd.fwdNode->group_list, [&](const auto& group) {
                   return std::ranges::any_of(
                       group, [&](const auto& included) { return lacks_a_check(*included->fwd); });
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
    std::map<const Fwd*, issue_list> with_includes_;
};

} // namespace

void judge_definitions(const PostprocessorExtensionData& data) {
    DefinitionResults results(data);
    for (const auto& [path, fwd] : data.fwd_attributes->fwds)
        results.PopulateFWD(*fwd);
}

} // namespace gorv::postprocessor
