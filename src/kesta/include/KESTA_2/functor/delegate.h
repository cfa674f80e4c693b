// Callbacks that an object owns: bind a member function with member_function_t and
// give it to a delegate_t.

#pragma once

#include <memory>
#include <utility>

#include "KESTA_2/generic/abilities.h"
#include "KESTA_2/traits/function_traits.h"

namespace KESTA_2_18::functor {

template <class Sig>
class function_type_interface;

template <class Result, class... Args>
class function_type_interface<Result(Args...)> : public traits::function_traits<Result(Args...)>,
                                                 public generic::abilities::clone_ability {
public:
    virtual Result invoke(Args... args) = 0;
    // Whether both call the same target.
    virtual bool do_equal(const function_type_interface& other) const = 0;
    // A new heap copy, owned by the caller.
    virtual function_type_interface* do_clone() const = 0;
};

template <class Class, class Sig>
class member_function_t;

// Calls a member function of an object, which must outlive every delegate that
// holds the call.
template <class Class, class Result, class... Args>
class member_function_t<Class, Result(Args...)> : public function_type_interface<Result(Args...)> {
public:
    using method_type = Result (Class::*)(Args...);

    member_function_t(Class* object, method_type method) : p_object(object), m_method(method) {}

    Result invoke(Args... args) override {
        return (p_object->*m_method)(std::forward<Args>(args)...);
    }
    bool do_equal(const function_type_interface<Result(Args...)>& other) const override {
        auto same_kind = dynamic_cast<const member_function_t*>(&other);
        return same_kind && same_kind->p_object == p_object && same_kind->m_method == m_method;
    }
    member_function_t* do_clone() const override { return new member_function_t(*this); }

private:
    Class* p_object;
    method_type m_method;
};

template <class Class, class Result, class... Args>
member_function_t(Class*, Result (Class::*)(Args...)) -> member_function_t<Class, Result(Args...)>;

template <class Sig>
class delegate_t;

// Holds its own copy of one callable, or nothing; then a call does nothing.
template <class... Args>
class delegate_t<void(Args...)> {
public:
    using callable_type = function_type_interface<void(Args...)>;

    delegate_t() = default;
    delegate_t(const callable_type& callable) : p_callable(callable.do_clone()) {}
    delegate_t(const delegate_t& other) : p_callable(other.copy()) {}
    delegate_t& operator=(const delegate_t& other) {
        p_callable = other.copy();
        return *this;
    }

    bool empty() const { return !p_callable; }
    void invoke(Args... args) const {
        if (p_callable)
            p_callable->invoke(std::forward<Args>(args)...);
    }

private:
    std::unique_ptr<callable_type> copy() const {
        return std::unique_ptr<callable_type>(p_callable ? p_callable->do_clone() : nullptr);
    }

    std::unique_ptr<callable_type> p_callable;
};

} // namespace KESTA_2_18::functor
