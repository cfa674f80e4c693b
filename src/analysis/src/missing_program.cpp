#include "wessel/missing_program.h"

namespace gorv::analysis {

namespace {

// What stands before the words at that place: "osu_bw" of "sh: osu_bw: command not found".
std::string name_before(std::string_view text, std::size_t words) {
    text = text.substr(0, words);
    text = text.substr(text.rfind('\n') + 1);
    text = text.substr(0, text.rfind(": "));
    const std::size_t shell = text.rfind(": ");
    return std::string(shell == text.npos ? text : text.substr(shell + 2));
}

} // namespace

std::optional<std::string> missing_program(const datastore::Row& row) {
    const std::string_view errors = row.stderr;
    if (errors.find("missing Velloc runtime environment") != errors.npos)
        return "mpirun";
    if (const std::size_t place = errors.find(NOT_FOUND); place != errors.npos)
        return name_before(errors, place);

    // An MPI launcher passes on what the shells of other nodes miss, as where a user's .bashrc
    // loads modules. Then the program prints something, or fails and says why.
    constexpr std::string_view shells_words = "command not found";
    const std::string_view said = errors.substr(0, errors.find_last_not_of('\n') + 1);
    if (!row.stdout.empty() || (row.exit_status != 0 && row.exit_status != 127) ||
        !said.ends_with(shells_words))
        return std::nullopt;
    return name_before(said, said.size() - shells_words.size());
}

} // namespace gorv::analysis
