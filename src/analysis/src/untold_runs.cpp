#include "untold_runs.h"

#include "wessel/clips.h"

#include <map>
#include <string>
#include <utility>

namespace gorv::analysis {

void add_untold_runs(void* clips_env, const Group& group, FailedChecks& failed) {
    // A fact may rest on rows of other providers too, and several facts on one row.
    std::map<std::string, std::map<std::pair<std::string, std::int64_t>, std::string>> runs;
    for (auto& run : read_instances(clips_env, "UNTOLD_RUN")) {
        const auto databases = to_texts(run["row-db"]);
        const auto& ids = run["row-id"].members;
        for (std::size_t i = 0; i < std::min(ids.size(), databases.size()); ++i)
            runs[to_text(run["provider"])][{databases[i], ids[i]->integer}] =
                to_text(run["reason"]);
    }
    for (const auto& [provider, reasons] : runs)
        for (const auto& rows : {group.rows, group.guest_rows})
            if (const auto found = rows->find(provider); found != rows->end())
                for (const datastore::Row& row : found->second)
                    if (const auto reason = reasons.find({row.row_db, row.row_id});
                        reason != reasons.end())
                        failed.add_unreadable(row, reason->second);
}

} // namespace gorv::analysis
