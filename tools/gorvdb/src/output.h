// How rows are printed.
#pragma once

#include "model/row.h"

#include <ostream>
#include <string>
#include <vector>

constexpr size_t BRIEF_LENGTH = 20; // bytes

struct Format {
    std::vector<std::string> fields; // those shown; their order has no meaning
    bool brief_stdout = false;
    bool brief_stderr = false;
};

void print_csv_header(const Format& format);
void print_row_csv(std::ostream& out, const gorv::datastore::Row& row, const Format& format);
void print_row_linear(std::ostream& out, const gorv::datastore::Row& row, const Format& format);
