#include "preprocessor/preprocessor.h"

namespace gorv {

namespace {

// Combines every record with every value: the first one goes into the records that
// are there, each further one into copies behind them.
template <class Field>
void combine(std::vector<Suppression>& records, Field Suppression::*field,
             const std::vector<Field>& values) {
    if (values.empty())
        return;
    if (records.empty())
        records.emplace_back();
    const std::vector<Suppression> before = records;
    records.clear();
    for (const Field& value : values)
        for (Suppression record : before) {
            record.*field = value;
            records.push_back(std::move(record));
        }
}

} // namespace

void init_api_config(Config& config) {
    preproc::Preprocessor::set_defaults_in_config(config);
}

bool set_suppressions(
    Config& config,
    const std::vector<std::map<std::string, std::vector<std::string>>>& descriptions) {
    for (const auto& description : descriptions) {
        auto values = [&](const char* key) {
            auto found = description.find(key);
            return found == description.end() ? std::vector<std::string>() : found->second;
        };
        std::vector<std::int32_t> severities;
        for (const std::string& name : values("severities"))
            if (!preproc::Options::setSeverity(name, severities.emplace_back()))
                return false;

        std::vector<Suppression> records;
        combine(records, &Suppression::node, values("nodes"));
        combine(records, &Suppression::severity, severities);
        combine(records, &Suppression::id, values("message_ids"));
        auto& all = config.a_opts.suppressions;
        all.insert(all.end(), records.begin(), records.end());
    }
    return true;
}

} // namespace gorv
