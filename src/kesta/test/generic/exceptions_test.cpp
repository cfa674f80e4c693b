#include "KESTA_2/generic/exceptions.h"

#include <exception>
#include <memory>

#include <gtest/gtest.h>

using namespace KESTA_2_18::exceptions;

namespace {

// The outermost handler class that catches a thrown `Thrown`.
template <class Thrown>
std::string caught_as() {
    try {
        throw Thrown("why", 7, "a.cpp", "f");
    } catch (const std::exception&) {
        return "std::exception";
    } catch (const logic_error&) {
        return "logic_error";
    } catch (const runtime_error&) {
        return "runtime_error";
    }
}

} // namespace

TEST(Exceptions, FormATreeApartFromStandardExceptions) {
    EXPECT_EQ(caught_as<out_of_range>(), "logic_error");
    EXPECT_EQ(caught_as<length_error>(), "logic_error");
    EXPECT_EQ(caught_as<invalid_argument_value>(), "logic_error");
    EXPECT_EQ(caught_as<full_error>(), "runtime_error");
    EXPECT_EQ(caught_as<empty_error>(), "runtime_error");
    EXPECT_EQ(caught_as<underflow_error>(), "runtime_error");
    EXPECT_EQ(caught_as<overflow_error>(), "runtime_error");
}

TEST(Exceptions, KeepMessageAndPlaceWhenCopied) {
    const std::string long_path(300, 'p');
    auto original = std::make_unique<full_error>("", 42, long_path.c_str(), nullptr);
    const full_error copy(*original);
    const full_error moved_place("other", original->m_state);
    original.reset();

    EXPECT_STREQ(copy.get_message(), "");
    EXPECT_STREQ(moved_place.get_message(), "other");
    for (const exception* error : {&copy, &moved_place}) {
        EXPECT_EQ(error->m_state.m_line, 42u);
        EXPECT_EQ(error->m_state.m_file, std::string(255, 'p'));
        EXPECT_STREQ(error->m_state.m_function, "");
    }
}
