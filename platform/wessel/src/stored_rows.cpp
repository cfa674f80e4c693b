#include "stored_rows.h"

#include "keeve/select.h"
#include "trindle/log.h"

#include <algorithm>
#include <charconv>
#include <utility>

namespace gorv::analysis {

namespace {

time_t oldest_age(const Config& config) {
    constexpr time_t day = 86400;
    time_t age = config.a_opts.data_age_threshold;
    for (const ConfigParam& param : config.layer_config.config_params)
        if (param.key == "data-age-threshold" && !param.values.empty()) {
            const std::string& text = param.values.front();
            std::from_chars(text.data(), text.data() + text.size(), age);
        }
    return age < day ? age * day : age;
}

} // namespace

std::vector<datastore::Row> read_rows(const Config& config) {
    std::vector<datastore::Row> rows;
    datastore::get_latest_rows_provider_data({}, rows, "");
    if (rows.empty())
        return rows;

    const auto time = [](const datastore::Row& row) { return row.unique_timestamp; };
    const time_t oldest = time(*std::ranges::max_element(rows, {}, time)) - oldest_age(config);
    const auto old = std::ranges::remove_if(rows, [&](auto& row) { return time(row) < oldest; });
    if (!old.empty())
        log::ErrorLog(log::WARNING) << old.size() << " stored results are too old to be analyzed";
    rows.erase(old.begin(), old.end());
    // Row ids count within one datastore only.
    std::ranges::sort(rows, {},
                      [](const auto& row) { return std::pair(row.unique_timestamp, row.row_id); });
    return rows;
}

} // namespace gorv::analysis
