// Pointers that share an object and delete it with the last of them. The count lies
// in the object (KESTA_2/generic/abilities.h), so a plain pointer to a shared object
// can be taken again at any time. Only objects from create_dynamic() are deleted;
// one on the stack or inside another object stays.

#pragma once

#include <utility>

#include "KESTA_2/generic/abilities.h"
#include "KESTA_2/types/nil.h"

namespace KESTA_2_18::memory::pointers {

template <class T, class Access>
class counted_pointer {
public:
    counted_pointer() noexcept = default;
    counted_pointer(const types::nil_t&) noexcept {}
    counted_pointer(T* object) noexcept : p_ptr(object) {
        if (p_ptr)
            p_ptr->inc_pointer_ref();
    }
    counted_pointer(const counted_pointer& other) noexcept : counted_pointer(other.p_ptr) {}
    ~counted_pointer() {
        if (p_ptr && p_ptr->dec_pointer_ref() == 0 && p_ptr->is_created_dynamic())
            delete p_ptr;
    }

    // The new object is taken before the old one is released: the old one may own it.
    counted_pointer& assign(T* object) noexcept {
        counted_pointer taken(object);
        std::swap(p_ptr, taken.p_ptr);
        return *this;
    }
    counted_pointer& assign(const counted_pointer& other) noexcept { return assign(other.p_ptr); }
    counted_pointer& operator=(T* object) noexcept { return assign(object); }
    counted_pointer& operator=(const counted_pointer& other) noexcept { return assign(other); }

    T* get() const noexcept { return p_ptr; }
    operator T*() const noexcept { return p_ptr; }
    T* operator->() const { return Access::checked(p_ptr); }
    T& operator*() const { return *Access::checked(p_ptr); }

private:
    T* p_ptr = nullptr;
};

namespace _private {

struct unchecked_access {
    template <class T>
    static T* checked(T* object) noexcept {
        return object;
    }
};

struct checked_access {
    template <class T>
    static T* checked(T* object) {
        if (!object)
            throw "unreferanced object";
        return object;
    }
};

} // namespace _private

// Whoever uses an rc_pointer knows that it holds an object.
template <class T>
using rc_pointer = counted_pointer<T, _private::unchecked_access>;

// Reaching through an empty shared_pointer throws a C string.
template <class T>
using shared_pointer = counted_pointer<T, _private::checked_access>;

} // namespace KESTA_2_18::memory::pointers
