#pragma once

#include <memory>

namespace gorv::util {

// Base of objects that are handed around by pointer: neither copied nor moved.
template <class T>
class NonDeepCopyable {
public:
    using createFunction = T* (*)();
    using destroyFunction = void (*)(T*);
    using nonowned_export_type = const std::weak_ptr<T>;

    NonDeepCopyable(const NonDeepCopyable&) = delete;
    NonDeepCopyable& operator=(const NonDeepCopyable&) = delete;

protected:
    NonDeepCopyable() = default;
    virtual ~NonDeepCopyable() = default;
};

} // namespace gorv::util
