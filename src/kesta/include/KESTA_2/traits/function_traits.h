// The types in a function's signature, by name: function_type, result_type,
// argument1_type to argument3_type.

#pragma once

namespace KESTA_2_18::traits {

namespace _private {

template <class... Args>
struct argument_types {};

template <class A1>
struct argument_types<A1> {
    using argument1_type = A1;
};

template <class A1, class A2>
struct argument_types<A1, A2> : argument_types<A1> {
    using argument2_type = A2;
};

template <class A1, class A2, class A3>
struct argument_types<A1, A2, A3> : argument_types<A1, A2> {
    using argument3_type = A3;
};

} // namespace _private

template <class Sig>
struct function_traits;

template <class Result, class... Args>
struct function_traits<Result(Args...)> : _private::argument_types<Args...> {
    using function_type = Result(Args...);
    using result_type = Result;
};

} // namespace KESTA_2_18::traits
