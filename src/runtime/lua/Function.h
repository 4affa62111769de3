#pragma once

#include <cstddef>
#include <cstring>
#include <memory>
#include <string>
#include <type_traits>
#include <utility>

#include "runtime/lua/Convert.h"

// The machinery through which Lua calls C++ functions; Module.h includes it. The program binds thousands of functions,
// so one `Invoke...` is instantiated per signature rather than per function, and all code that does not depend on types
// is in the source file.

namespace runtime::lua::detail {

struct Frame;

/// A C++ function that is bound under a name.
struct Function {
    const std::string* module = nullptr;
    std::string name;
    int (*invoke)(Frame& frame) = nullptr;
    const LuaType* argumentTypes = nullptr;  // terminated by LuaType::None
    alignas(void*) std::byte target[4 * sizeof(void*)] = {};
    std::unique_ptr<Function> next;  // the next overload with the same name
};

/// A call from Lua that has not returned yet.
struct Frame {
    Frame(lua_State* state, const Function* function)
        : state(state), function(function), depth(last != nullptr ? last->depth + 1 : 1), caller(last) {
        last = this;
    }
    ~Frame() { last = caller; }
    Frame(const Frame&) = delete;
    Frame& operator=(const Frame&) = delete;

    template <class T>
    T Target() const {
        static_assert(sizeof(T) <= sizeof(function->target));
        T target;
        std::memcpy(&target, function->target, sizeof(T));
        return target;
    }

    lua_State* state;
    const Function* function;
    int argument = 0;  // the argument being converted; 0 once the function runs
    int depth;
    Frame* caller;

    static Frame* last;
};

/// Runs C++ code on behalf of Lua. An exception becomes a Lua error, which is raised after the C++ stack has unwound.
int Protected(lua_State* state, const Function* function, int (*body)(Frame& frame));
/// Calls the overload that best matches the arguments, which start at stack index 1.
int Call(lua_State* state, const Function& function);
/// The lua_CFunction behind every bound function. Its upvalue identifies the function to call.
int CallUpvalue(lua_State* state);

template <class... Arguments>
inline constexpr LuaType kArgumentTypes[] = {Convert<std::remove_cvref_t<Arguments>>::kLuaType..., LuaType::None};

template <class Argument>
decltype(auto) ReadNext(Frame& frame, int& index) {
    using Plain = std::remove_cvref_t<Argument>;
    frame.argument = ++index;
    if constexpr (std::is_lvalue_reference_v<Argument> && !std::is_const_v<std::remove_reference_t<Argument>>) {
        return Convert<Plain>::ReadInPlace(frame.state, index);
    } else {
        return Convert<Plain>::Read(frame.state, index);
    }
}

/// Calls the function and pushes its result. It is a struct because brace initialisation guarantees that the arguments
/// are converted from left to right.
struct Run {
    template <class Result, class... Parameters, class... Arguments>
    Run(Frame& frame, Result (*function)(Parameters...), Arguments&&... arguments) {
        frame.argument = 0;
        if constexpr (std::is_void_v<Result>) {
            function(static_cast<Arguments&&>(arguments)...);
        } else {
            Push(frame.state, function(static_cast<Arguments&&>(arguments)...));
        }
    }
    template <class Method, class Class, class... Arguments>
    requires std::is_member_function_pointer_v<Method> Run(Frame& frame, Method method, Class& object,
                                                           Arguments&&... arguments) {
        frame.argument = 0;
        if constexpr (std::is_void_v<decltype((object.*method)(static_cast<Arguments&&>(arguments)...))>) {
            (object.*method)(static_cast<Arguments&&>(arguments)...);
        } else {
            Push(frame.state, (object.*method)(static_cast<Arguments&&>(arguments)...));
        }
    }
};

template <class Result, class... Arguments>
int InvokeFunction(Frame& frame) {
    [[maybe_unused]] int index = 0;
    Run{frame, frame.Target<Result (*)(Arguments...)>(), ReadNext<Arguments>(frame, index)...};
    return std::is_void_v<Result> ? 0 : 1;
}
template <class Method, class Result, class Class, class... Arguments>
int InvokeMethod(Frame& frame) {
    [[maybe_unused]] int index = 0;
    Run{frame, frame.Target<Method>(), ReadNext<Class&>(frame, index), ReadNext<Arguments>(frame, index)...};
    return std::is_void_v<Result> ? 0 : 1;
}
template <class T>
int ReadVariable(Frame& frame) {
    Push(frame.state, *frame.Target<const T*>());
    return 1;
}
template <class T>
int WriteVariable(Frame& frame) {
    int index = 0;
    *frame.Target<T*>() = ReadNext<T>(frame, index);
    return 0;
}

}  // namespace runtime::lua::detail
