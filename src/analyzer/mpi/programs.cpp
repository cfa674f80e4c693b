#include "mpi/programs.h"

#include <algorithm>

namespace gorv::analyzer::mpi {

namespace {

static_assert(std::ranges::all_of(programs, [](const Program& program) {
    return &program == &programs[program.type];
}));

std::map<TestTypes, std::string> by_type(const char* (*text_of)(const Program&)) {
    std::map<TestTypes, std::string> texts;
    for (const Program& program : programs)
        if (program.table != Table::pairs)
            texts.emplace(program.type, text_of(program));
    return texts;
}

} // namespace

const std::map<TestTypes, std::string> test_names =
    by_type([](const Program& program) { return program.name; });

const std::map<TestTypes, std::string> test_categories = by_type([](const Program& program) {
    return program.table == Table::point_to_point ? "POINT_TO_POINT" : "COLLECTIVES";
});

} // namespace gorv::analyzer::mpi
