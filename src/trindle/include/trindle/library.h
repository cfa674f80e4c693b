// Extensions: files of code that are opened at run time.
//
//     Library library(file, RTLD_NOW);
//     const auto create = library.function<Extension*()>("create");
//     if (!create)
//         log::ErrorLog(log::ERROR) << library.error();
#pragma once

#include <dlfcn.h>

#include <memory>
#include <string>

namespace gorv {

// Closes its file at the end; whoever keeps objects or functions of it for longer adds
// RTLD_NODELETE to the flags, which are those of dlopen(3).
class Library {
public:
    Library(const std::string& file, int flags) : handle_(dlopen(file.c_str(), flags)) {
        note_error(handle_.get());
    }

    explicit operator bool() const { return handle_ != nullptr; }

    // A function with C linkage. Null when there is none, or no file was opened.
    template <class Function>
    Function* function(const char* name) {
        void* found = handle_ ? dlsym(handle_.get(), name) : nullptr;
        note_error(found);
        return reinterpret_cast<Function*>(found);
    }

    // What went wrong first; empty when nothing did.
    const std::string& error() const { return error_; }

private:
    void note_error(const void* result) {
        const char* reason = result ? nullptr : dlerror();
        if (reason && error_.empty())
            error_ = reason;
    }

    struct Close {
        void operator()(void* handle) const { dlclose(handle); }
    };
    std::unique_ptr<void, Close> handle_;
    std::string error_;
};

} // namespace gorv
