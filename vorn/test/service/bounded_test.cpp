#include "service/bounded.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <string>

namespace vorn {
namespace {

std::string reports;

template <char FAMILY>
void note(const char* message, void* pointer, int code) {
    EXPECT_EQ(pointer, nullptr);
    reports += FAMILY + (" " + std::to_string(code)) + " " + message;
}

TEST(Bounded, CopiesWhatFitsAndReportsTheRest) {
    char d[8];
    const char* const s = "uvwxyz";
    // Each row begins with "abc.efg."; a dot stands for a zero. The report begins with the family.
    const struct {
        std::function<int()> call;
        const char* after;
        std::string report = "";
    } rows[] = {
        {[&] { return memcpy_s(d, 4, s, 2); }, "uvc.efg."},
        {[&] { return memcpy_s(d, 8, d, 8); }, "abc.efg."},
        {[&] { return memcpy_s(d + 4, 4, d, 4); }, "abc.abc."},
        {[&] { return memcpy_s(nullptr, 0, s, 1); }, "abc.efg.", "m 400 memcpy_s: dest is NULL"},
        {[&] { return memcpy_s(d, 0, s, 1); }, "abc.efg.", "m 401 memcpy_s: dmax is 0"},
        {[&] { return memcpy_s(d, MEMORY_MAX + 1, s, 1); }, "abc.efg.",
         "m 403 memcpy_s: dmax exceeds max"},
        {[&] { return memcpy_s(d, 2, s, 0); }, "..c.efg.", "m 401 memcpy_s: smax is 0"},
        {[&] { return memcpy_s(d, 2, s, 3); }, "..c.efg.", "m 403 memcpy_s: smax exceeds dmax"},
        {[&] { return memcpy_s(d, 2, nullptr, 1); }, "..c.efg.", "m 400 memcpy_s: src is NULL"},
        {[&] { return memcpy_s(d, 5, d + 4, 1); }, ".....fg.", "m 404 memcpy_s: overlap undefined"},
        {[&] { return memcpy_s_unbounded(d + 1, 7, d, 2); }, "abc.efg.",
         "m 404 memcpy_s: overlap undefined"},
        {[&] { return memcpy_s_unbounded(d + 4, MEMORY_MAX + 1, d, 1); }, "abc.afg."},
        {[&] { return memmove_s(d + 2, 6, d, 5); }, "ababc.e."},
        {[&] { return memmove_s(d, 2, s, 3); }, "abc.efg.", "m 403 memmove_s: smax exceeds max"},
        {[&] { return memmove_s(d, 2, nullptr, 1); }, "abc.efg.", "m 400 memmove_s: src is null"},

        {[&] { return strncpy_s(d, 7, s, 4096); }, "uvwxyz.."},
        {[&] { return strncpy_s(d, 3, s, 2); }, "uv..efg."},
        {[&] { return strncpy_s(d, 3, s, 3); }, ".vw.efg.",
         "s 406 strncpy_s: not enough space for src"},
        {[&] { return strncpy_s(d, 4097, s, 1); }, "abc.efg.", "s 403 strncpy_s: dmax exceeds max"},
        {[&] { return strncpy_s(d, 8, nullptr, 1); }, ".bc.efg.", "s 400 strncpy_s: src is null"},
        {[&] { return strncpy_s(d, 8, s, 0); }, ".bc.efg.", "s 401 strncpy_s: slen is zero"},
        {[&] { return strncpy_s(d, 8, s, 4097); }, ".bc.efg.", "s 403 strncpy_s: slen exceeds max"},
        {[&] { return strncpy_s(d, 8, d + 1, 8); }, ".bc.efg.",
         "s 404 strncpy_s: overlapping objects"},
        {[&] { return strncpy_s(d + 2, 6, d, 8); }, "ab.befg.",
         "s 404 strncpy_s: overlapping objects"},

        {[&] { return strncat_s(d, 5, s, 1); }, "abcu.fg."},
        {[&] { return strncat_s(d, 4, s, 0); }, "abc.efg."},
        {[&] { return strncat_s(d, 5, s, 2); }, ".bcuvfg.",
         "s 406 strncat_s: not enough space for src"},
        {[&] { return strncat_s(d, 3, s, 1); }, ".bc.efg.", "s 407 strncat_s: dest unterminated"},
        {[&] { return strncat_s(d, 8, nullptr, 1); }, "abc.efg.", "s 400 strncat_s: src is null"},
        {[&] { return strncat_s(d, 8, d + 1, 1); }, ".bc.efg.",
         "s 404 strncat_s: overlapping objects"},
        {[&] { return strncat_s(d, 8, d + 4, 3); }, ".bceefg.",
         "s 404 strncat_s: overlapping objects"},
    };
    vorn_serv_set_mem_constraint_handler(note<'m'>);
    vorn_serv_set_str_constraint_handler(note<'s'>);
    for (const auto& row : rows) {
        SCOPED_TRACE(&row - rows);
        std::copy_n("abc\0efg", 8, d);
        reports.clear();
        EXPECT_EQ(row.call(), row.report.empty() ? 0 : std::stoi(row.report.substr(2)));
        std::ranges::replace(d, 0, '.');
        EXPECT_EQ(std::string(d, 8), row.after);
        EXPECT_EQ(reports, row.report);
    }
}

TEST(Bounded, MeasuresUpToItsLimit) {
    reports.clear();
    vorn_serv_set_str_constraint_handler(note<'s'>);
    EXPECT_EQ(strnlen_s("abcdef", 3), 3);
    EXPECT_EQ(strnlen_s("abcdef", 4096), 6);
    EXPECT_EQ(strnlen_s(nullptr, 0), 0);
    EXPECT_EQ(strnlen_s("abcdef", 0), 0);
    EXPECT_EQ(vorn_serv_set_str_constraint_handler(nullptr), note<'s'>);
    EXPECT_EQ(strnlen_s("abcdef", 4097), 0);
    EXPECT_EQ(reports, "s 401 strnlen_s: dmax is 0");
}

} // namespace
} // namespace vorn
