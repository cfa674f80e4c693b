// A kernel as the parameter of a test that calls it by name.
//
//     using Small = OnRoutine<Routine<Dgemm>>;
//     TEST_P(Small, IsExact) { routine.call(...); }
//     INSTANTIATE_TEST_SUITE_P(All, Small, testing::ValuesIn(SMALL),
//     testing::PrintToStringParamName());
#pragma once

#include "service/processor.h"

#include <gtest/gtest.h>

#include <ostream>

namespace vorn::test {

template <class Function>
struct Routine {
    const char* name;
    Function* call;
    Features needs = 0;

    friend std::ostream& operator<<(std::ostream& out, const Routine& routine) {
        return out << routine.name;
    }
};

// For a Routine, or a record that is derived from one.
template <class Parameter>
class OnRoutine : public testing::TestWithParam<Parameter> {
protected:
    void SetUp() override {
        if (!processor().has(routine.needs))
            GTEST_SKIP() << "this processor can't run " << routine.name;
    }

    const Parameter& routine = this->GetParam();
};

} // namespace vorn::test
