// A report extension for tests. Copies of it behave as their file names say:
// "throws", "shouts", "fails", "none"; any other one writes its width.
#include "postprocessor/extension.h"
#include "postprocessor/print.h"
#include "trindle/paths.h"

#include <dlfcn.h>

#include <stdexcept>

using namespace gorv::postprocessor;

namespace {

std::string own_name() {
    Dl_info info{};
    dladdr(reinterpret_cast<void*>(&create), &info);
    return gorv::str::get_lib_name(info.dli_fname);
}

class TestExtension : public PostprocessorExtension {
public:
    using PostprocessorExtension::PostprocessorExtension;

    int run() override {
        if (own_name() == "throws")
            throw std::runtime_error("out of ink");
        if (own_name() == "shouts")
            throw "no exception of the standard library";
        write(own_name() + " " + std::to_string(data.width) + "\n");
        return own_name() == "fails" ? 1 : 0;
    }
};

} // namespace

PostprocessorExtension* create(PostprocessorExtensionData& data) {
    return own_name() == "none" ? nullptr : new TestExtension(data);
}
