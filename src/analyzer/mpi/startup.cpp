#include "mpi/startup.h"

#include "common/text.h"

#include <algorithm>

namespace gorv::analyzer::mpi {

std::vector<RankLine> read_rank_table(Lines lines) {
    std::vector<RankLine> table;
    for (const std::string_view line : lines) {
        if (contains(line, "VELLOC_DEBUG") || contains(line, "Node name"))
            break;
        if (const auto fields = words(line); fields.size() == 7)
            table.push_back({line, fields[3], fields[5]});
    }
    return table;
}

std::vector<Host> parse_hosts(Lines lines, std::initializer_list<std::string_view> titles) {
    std::vector<Host> hosts;
    for (std::size_t i = 0; i < lines.size(); ++i) {
        const auto has = [&](std::string_view title) { return contains(lines[i], title); };
        if (!std::ranges::all_of(titles, has))
            continue;
        for (const RankLine& line : read_rank_table(lines.subspan(i + 1))) {
            const bool is_number = line.rank.find_first_not_of("0123456789") == line.rank.npos;
            const auto rank = number<int>(line.rank);
            if (is_number && rank && contains(line.line, "MPI startup():"))
                hosts.push_back({*rank, std::string(line.host)});
        }
    }
    return hosts;
}

std::string get_fabric(std::string_view line) {
    const auto fields = words(line);
    if (fields.size() < 4)
        return "";
    std::string fabric(fields[3]);
    if (fields.size() > 4 && fields[4] == "and")
        fabric.append(":").append(fields.size() > 5 ? fields[5] : "");
    return fabric;
}

std::string get_provider(std::string_view line, std::string& fabric) {
    const auto word_from_end = [&](std::size_t position) {
        const auto fields = words(line);
        return std::string(fields.size() < position ? "" : fields[fields.size() - position]);
    };
    if (contains(line, "MPI startup(): libfabric provider")) {
        fabric = "shm:ofi";
        return word_from_end(1);
    }
    static const struct {
        std::string fabric;
        std::string_view labels[2]; // both are in the line
        std::size_t position;       // of the provider, from the end
    } kinds[] = {{"dapl", {"MPI startup(): DAPL provider"}, 1},
                 {"tmi", {"init_tmi_provider(): TMI provider initialized"}, 2},
                 {"ofi", {"used OFI provider:"}, 1},
                 {"ofa", {"Open", "IB device:"}, 1}};
    for (const auto& [name, labels, position] : kinds)
        if ((fabric == name || fabric == "shm:" + name) && contains(line, labels[0]) &&
            contains(line, labels[1]))
            return word_from_end(position);
    return "";
}

std::optional<std::string> greeting_host(std::string_view line) {
    static const Pattern RE_MPI("Hello world: rank [0-9]+ of [0-9]+ running on (.*)");
    const auto groups = match(line, RE_MPI);
    return groups.empty() ? std::nullopt : std::optional(std::string(trimmed(groups[1])));
}

} // namespace gorv::analyzer::mpi
