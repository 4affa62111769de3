#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "runtime/lua/State.h"

namespace runtime::lua {

/// Declares a table of C++ operations that every Lua state has under its path, and that `require` finds:
///     static const lua::Module module = lua::Module("luaBridge.load.UIShowFacade")
///         .Base("luaBridge.UIBase").Function("OpenView", &UIShowFacade::OpenView);
/// Arguments are converted before the operation runs. A C++ exception becomes a Lua error once C++ has unwound.
class Module {
public:
    explicit Module(std::string_view path);

    /// Includes the functions of another module, found when the state is made.
    Module& Base(std::string_view path);
    template <class Result, class... Arguments>
    Module& Function(std::string_view name, Result (*function)(Arguments...));
    /// A field that reads with `get` and, unless `set` is null, writes with `set`.
    template <class Get, class Set>
    Module& Property(std::string_view name, Get get, Set set);
    template <class T>
    Module& Constant(std::string_view name, const T& value);

    /// Puts all modules into the state; binding twice is allowed.
    static void BindAll(lua_State* state);

private:
    struct Content;
    Content* content_;  // kept for the life of the process
};

}  // namespace runtime::lua
