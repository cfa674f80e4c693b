// Small base classes that say what an object can do: copy itself, make a new one
// of its kind, be shared by counted pointers (KESTA_2/memory/pointers.h).

#pragma once

#include <atomic>
#include <cstdint>
#include <utility>

namespace KESTA_2_18::memory::pointers {
template <class T, class Access>
class counted_pointer;
}

namespace KESTA_2_18::generic::abilities {

// Objects that can copy themselves. Each class declares its own clone().
class clone_ability {
public:
    virtual ~clone_ability() = default;
};

// Objects that can make a new, empty object of their own kind.
class create_ability {
public:
    virtual ~create_ability() = default;
};

// Whether an object belongs to its counted pointers, and how many there are.
// Both are facts about one object, so a copy starts afresh and an assignment
// leaves them alone.
class alloc_detection_ability {
public:
    alloc_detection_ability() = default;
    alloc_detection_ability(const alloc_detection_ability&) noexcept {}
    alloc_detection_ability& operator=(const alloc_detection_ability&) noexcept { return *this; }

    bool is_created_dynamic() const noexcept { return m_is_dynamic; }

protected:
    ~alloc_detection_ability() = default;

    bool m_is_dynamic = false;
    std::atomic<std::int32_t> m_rc_ref = 0;

    template <class T, class... Args>
    friend T* create_dynamic(Args&&... args);
};

class reference_count_pointer_ability_b : public alloc_detection_ability {
protected:
    ~reference_count_pointer_ability_b() = default;

    void inc_pointer_ref() noexcept { ++m_rc_ref; }
    int dec_pointer_ref() noexcept { return --m_rc_ref; }
    std::uint32_t get_ref_count() const noexcept { return m_rc_ref; }
    bool is_pointer_referenced() const noexcept { return m_rc_ref != 0; }

    template <class T, class Access>
    friend class memory::pointers::counted_pointer;
};

// Base of a class T that counted pointers to T may hold. The count is atomic, so each
// thread may have pointers of its own to one object; the object itself isn't guarded.
template <class T>
class reference_count_pointer_ability : public reference_count_pointer_ability_b {
protected:
    ~reference_count_pointer_ability() = default;
};

// A new heap object that its last counted pointer deletes. Until a pointer takes
// it, it belongs to the caller. Objects made in any other way are never deleted
// by a pointer.
template <class T, class... Args>
T* create_dynamic(Args&&... args) {
    T* object = new T(std::forward<Args>(args)...);
    static_cast<alloc_detection_ability*>(object)->m_is_dynamic = true;
    return object;
}

} // namespace KESTA_2_18::generic::abilities

namespace KESTA_2_18::generic {

class clone_interface : public abilities::clone_ability {
public:
    // A new heap copy, owned by the caller.
    virtual clone_interface* clone() const = 0;
};

} // namespace KESTA_2_18::generic
