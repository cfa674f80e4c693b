// Every code path with native kernels, in each of its forms and both widths, whatever the library
// itself would choose. All but the kernels is plain x86-64, so a form whose instructions are rare
// runs whole with the kernels' models in their place.
#pragma once

#include "level3/int/paths.h"
#include "support/integers.h"
#include "support/process.h"

#include <vector>

namespace vorn::test {

// Of one path and width.
struct PathRoutines {
    int path;
    bool is_16_bit;
    SetBlocking* set_blocking;
    InitKernelDesc* init_kernel_desc;
    InitCopy* init_copy;
};

struct NativeForm : PathRoutines {
    std::string_view name;
    Features needs;
    enum { plain, vnni, tiles } flag = plain;
    IntFamily::Kernel* model = nullptr;

    // Both are finished, with the form's flag.
    Blocking blocking(const Plan& plan) const;
    Blocking serial_blocking() const;
    // The work record for such a product, without memory.
    Work work_for(IntShape shape, const Blocking& blocking) const;

    friend void PrintTo(const NativeForm& form, std::ostream* out) { *out << form.name; }
};

const std::vector<NativeForm>& native_forms();
// By a name such as "avx512_vnni_8" or "zep_16".
const NativeForm& native_form(std::string_view name);

// What the routines below run on.
struct Machine {
    const NativeForm* form = nullptr;
    int cores = 8;
    i64 mb = 0; // if given, in place of the path's: threads take many blocks of rows at once
};
extern Machine machine;

// Sets `machine`, or skips the case on a processor that lacks the form's instructions.
void use_form(const NativeForm& form);

class OnForm : public testing::TestWithParam<NativeForm> {
protected:
    void SetUp() override { use_form(GetParam()); }
};

// Calls `body` with S8U8 or S16S16.
template <class Body>
void with_types(Body body) {
    machine.form->is_16_bit ? body(S16S16()) : body(S8U8());
}

// The form's `init_kernel_desc`, with its model if it has one.
InitKernelDesc bind_form;

void run_serially(const Operands& operands);
// Gives the plan of thread 0, before the grid was cut.
Plan run_on_threads(const Operands& operands, int threads);
// The same plan, without running anything.
Plan plan_for(const Operands& operands, int threads);
// Its modes and sizes, as in "columns 3" or "teams 4 x 2".
std::string summary(const Plan& plan);

// Runs the product with its first, second, ... request for memory refused, and at last with none.
// Gives the number of requests of that last run.
template <class Types, class Run>
int refuse_each_request(Integers<Types>& x, Run run) {
    const auto before = x.cells(), expected = x.plain_product();
    for (int number = 1;; ++number) {
        const MemoryWatch watch(refuse_nth(number));
        x.restore(before);
        run();
        EXPECT_TRUE(x.c_is(expected)) << "with request " << number << " refused";
        EXPECT_EQ(watch.outstanding(), 0) << "with request " << number << " refused";
        if (watch.refused() == 0)
            return number - 1;
    }
}

} // namespace vorn::test
