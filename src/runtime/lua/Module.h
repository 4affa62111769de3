#pragma once

#include <string_view>
#include <type_traits>

#include "runtime/lua/Function.h"

namespace runtime::lua {

/// Declares a table of C++ operations that every Lua state has under its path, and that `require` finds:
///     static const lua::Module module = lua::Module("luaBridge.load.UIShowFacade")
///         .Base("luaBridge.UIBase").Function("OpenView", &UIShowFacade::OpenView);
/// Arguments are converted before the operation runs. A C++ exception becomes a Lua error once C++ has unwound.
/// Several declarations of one path add up, in any order.
class Module {
public:
    explicit Module(std::string_view path);

    /// Includes everything of another module, found when the state is made.
    Module& Base(std::string_view path);
    /// Lua calls the functions of this module on objects of the class, too: `object:Open()`.
    template <class T>
    Module& Class() {
        return SetClass(&TypeOf<T>);
    }

    /// Operations of one name are told apart by the number and kinds of their arguments. Trailing arguments may be
    /// left out where the parameter is an optional.
    template <class Result, class... Arguments>
    Module& Function(std::string_view name, Result (*function)(Arguments...)) {
        return Add(Place::Function, name, &detail::InvokeFunction<Result, Arguments...>, detail::kLooks<Arguments...>,
                   &function, sizeof(function));
    }
    /// An operation of an object, which is the first argument in Lua.
    template <class Result, class C, class... Arguments>
    Module& Function(std::string_view name, Result (C::*method)(Arguments...)) {
        return Add(Place::Function, name, &detail::InvokeMethod<decltype(method), Result, C, Arguments...>,
                   detail::kLooks<C, Arguments...>, &method, sizeof(method));
    }
    template <class Result, class C, class... Arguments>
    Module& Function(std::string_view name, Result (C::*method)(Arguments...) const) {
        return Add(Place::Function, name, &detail::InvokeMethod<decltype(method), Result, C, Arguments...>,
                   detail::kLooks<C, Arguments...>, &method, sizeof(method));
    }
    /// A function object without state.
    template <class Lambda>
    requires std::is_class_v<Lambda> Module& Function(std::string_view name, Lambda lambda) {
        return Function(name, +lambda);
    }

    /// A static field; Lua cannot write a constant one.
    template <class T>
    Module& Property(std::string_view name, T* field) {
        using Plain = std::remove_const_t<T>;
        Add(Place::Getter, name, &detail::ReadVariable<Plain>, detail::kLooks<>, &field, sizeof(field));
        if constexpr (!std::is_const_v<T>) {
            Add(Place::Setter, name, &detail::WriteVariable<T>, detail::kLooks<T>, &field, sizeof(field));
        }
        return *this;
    }
    /// A field that reads with `get` and, unless `set` is null, writes with `set`.
    template <class Get, class Set>
    Module& Property(std::string_view name, Get get, Set set) {
        AddAccess(Place::Getter, name, +get);
        if constexpr (!std::is_same_v<Set, std::nullptr_t>) {
            AddAccess(Place::Setter, name, +set);
        }
        return *this;
    }
    Module& Constant(std::string_view name, const Value& value);

    /// Puts all modules into the state. Doing it again renews what scripts have replaced; the tables stay the same.
    static void BindAll(lua_State* state);
    /// Puts the functions of the class, or of its nearest base that has a module, on the stack; nil without any.
    static void PushMethods(lua_State* state, const Type& type);

private:
    enum class Place : char { Function, Getter, Setter };
    struct Content;

    Module& SetClass(const Type& (*type)());
    Module& Add(Place place, std::string_view name, int (*invoke)(detail::Frame&), const Look* looks,
                const void* target, std::size_t size);
    template <class Result, class... Arguments>
    void AddAccess(Place place, std::string_view name, Result (*function)(Arguments...)) {
        Add(place, name, &detail::InvokeFunction<Result, Arguments...>, detail::kLooks<Arguments...>, &function,
            sizeof(function));
    }

    Content* content_;  // kept for the life of the process
};

}  // namespace runtime::lua
