#include "common/conjugate_gradient.h"

#include "common/mpi_runtime.h"
#include "common/positive.h"

namespace gorv::analyzer {

namespace {

// The first number in the line that states the result. It is kept in single precision, as
// the benchmark computes it.
double read_rating(std::string_view output) {
    static const Pattern pattern(R"([+-]?[0-9]+(\.[0-9]*)?)");
    for (const std::string_view line : lines(output))
        if (contains(line, "HPCG result is VALID")) {
            const auto groups = match(line, pattern);
            return groups.empty() ? -1 : number<float>(groups[0]).value_or(-1);
        }
    return -1;
}

std::string read_error(const datastore::Row& row) {
    const std::string error = missing_runtime(row);
    if (error.empty() &&
        contains(row.stderr, "error while loading shared libraries: libvorn_kavro_lp64.so"))
        return quoted("missing Kavro(R) Vorn runtime environment");
    return error;
}

} // namespace

Record ConjugateGradient::read_run(const Row& row) {
    return {{"perf", read_rating(row.stdout)}, {"stderr", read_error(row)}};
}

bool ConjugateGradient::sanitize_values(std::map<std::string, std::vector<std::string>>& values,
                                        const Conditionals&) const {
    return are_positive<float>("perf", values);
}

} // namespace gorv::analyzer
