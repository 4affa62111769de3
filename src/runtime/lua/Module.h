#pragma once

#include <string_view>
#include <type_traits>

#include "runtime/lua/Function.h"

namespace runtime::lua {

/// Declares a table of C++ functions that every Lua state has under the given path, and that `require` finds:
///     static const lua::Module module = lua::Module("luaBridge.load.UIShowFacade")
///         .Base("luaBridge.UIBase").Function("OpenView", &UIShowFacade::OpenView);
/// All arguments are converted before the function runs. A C++ exception becomes a Lua error after C++ has unwound.
/// Several declarations of the same path are merged, in any order.
class Module {
public:
    explicit Module(std::string_view path);

    /// Includes all members of another module. The path is resolved when a state is created.
    Module& Base(std::string_view path);
    /// Makes the module's functions callable as methods on objects of the class: `object:Open()`.
    template <class T>
    Module& Class() {
        return SetClass(&TypeOf<T>);
    }

    /// Binds a function. Overloads are chosen by the number and types of the arguments. Lua may omit trailing arguments
    /// whose parameters are optionals.
    template <class Result, class... Arguments>
    Module& Function(std::string_view name, Result (*function)(Arguments...)) {
        return Add(MemberKind::Function, name, &detail::InvokeFunction<Result, Arguments...>,
                   detail::kArgumentTypes<Arguments...>, &function, sizeof(function));
    }
    /// Binds a member function. The object is the first argument in Lua.
    template <class Result, class C, class... Arguments>
    Module& Function(std::string_view name, Result (C::*method)(Arguments...)) {
        return Add(MemberKind::Function, name, &detail::InvokeMethod<decltype(method), Result, C, Arguments...>,
                   detail::kArgumentTypes<C, Arguments...>, &method, sizeof(method));
    }
    template <class Result, class C, class... Arguments>
    Module& Function(std::string_view name, Result (C::*method)(Arguments...) const) {
        return Add(MemberKind::Function, name, &detail::InvokeMethod<decltype(method), Result, C, Arguments...>,
                   detail::kArgumentTypes<C, Arguments...>, &method, sizeof(method));
    }
    /// Binds a lambda without captures.
    template <class Lambda>
    requires std::is_class_v<Lambda> Module& Function(std::string_view name, Lambda lambda) {
        return Function(name, +lambda);
    }

    /// Binds a function that converts its own arguments. `invoke` gets a copy of `target` from its frame and returns
    /// the number of results. `argumentTypes` must stay valid for the life of the process.
    template <class Target>
    Module& RawFunction(std::string_view name, int (*invoke)(detail::Frame&), const LuaType* argumentTypes,
                        const Target& target) {
        static_assert(std::is_trivially_copyable_v<Target> && sizeof(Target) <= sizeof(detail::Function::target));
        return Add(MemberKind::Function, name, invoke, argumentTypes, &target, sizeof(target));
    }

    /// Binds a static variable. A const variable is read-only in Lua.
    template <class T>
    Module& Property(std::string_view name, T* field) {
        using Plain = std::remove_const_t<T>;
        Add(MemberKind::Getter, name, &detail::ReadVariable<Plain>, detail::kArgumentTypes<>, &field, sizeof(field));
        if constexpr (!std::is_const_v<T>) {
            Add(MemberKind::Setter, name, &detail::WriteVariable<T>, detail::kArgumentTypes<T>, &field, sizeof(field));
        }
        return *this;
    }
    /// Binds a property that is read with `get` and, unless `set` is null, written with `set`.
    template <class Get, class Set>
    Module& Property(std::string_view name, Get get, Set set) {
        AddAccess(MemberKind::Getter, name, +get);
        if constexpr (!std::is_same_v<Set, std::nullptr_t>) {
            AddAccess(MemberKind::Setter, name, +set);
        }
        return *this;
    }
    Module& Constant(std::string_view name, const Value& value);

    /// Binds all modules into the state. Calling it again restores members that scripts replaced, in the same tables.
    static void BindAll(lua_State* state);
    /// Pushes the method table of the class, or of its nearest base that has a module, or nil if there is none.
    static void PushMethods(lua_State* state, const Type& type);

private:
    enum class MemberKind : char { Function, Getter, Setter };
    struct Content;

    Module& SetClass(const Type& (*type)());
    Module& Add(MemberKind kind, std::string_view name, int (*invoke)(detail::Frame&), const LuaType* argumentTypes,
                const void* target, std::size_t size);
    template <class Result, class... Arguments>
    void AddAccess(MemberKind kind, std::string_view name, Result (*function)(Arguments...)) {
        Add(kind, name, &detail::InvokeFunction<Result, Arguments...>, detail::kArgumentTypes<Arguments...>, &function,
            sizeof(function));
    }

    Content* content_;  // kept for the life of the process
};

}  // namespace runtime::lua
