#pragma once

#include <type_traits>
#include <utility>

namespace runtime {

/// Gives a variable a value until the end of the scope, and then restores the previous one, also after an exception.
template <class T>
class ScopedAssign {
public:
    ScopedAssign(T& variable, std::type_identity_t<T> value)
        : variable_(variable), previous_(std::exchange(variable, std::move(value))) {}
    ~ScopedAssign() { variable_ = std::move(previous_); }
    ScopedAssign(const ScopedAssign&) = delete;
    ScopedAssign& operator=(const ScopedAssign&) = delete;

private:
    T& variable_;
    T previous_;
};

/// Calls a function at the end of the scope, also after an exception. The function must not throw.
template <class Function>
class ScopeExit {
public:
    explicit ScopeExit(Function function) : function_(std::move(function)) {}
    ~ScopeExit() { function_(); }
    ScopeExit(const ScopeExit&) = delete;
    ScopeExit& operator=(const ScopeExit&) = delete;

private:
    Function function_;
};

}  // namespace runtime
