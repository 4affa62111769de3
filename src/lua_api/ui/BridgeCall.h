#pragma once

#include <cstddef>
#include <cstring>
#include <type_traits>

#include "lua_api/ui/IdPair.h"
#include "runtime/lua/Function.h"

// The machinery behind WidgetBridge.h. Members of all widget classes are called through pointers to members of
// `runtime::Object`, so each `Invoke...` is instantiated once for a signature, whatever the class.

namespace luaBridge::detail {

using runtime::lua::LuaType;
using runtime::lua::detail::Frame;

/// The Lua arguments that one C++ parameter takes.
struct Parameter {
    LuaType type = LuaType::None;
    uint8_t count = 0;
};

/// Reads one C++ parameter from the next Lua arguments.
template <class T>
struct Argument {
    static constexpr Parameter kParameter{runtime::lua::Convert<T>::kLuaType, 1};
    static decltype(auto) Read(Frame& frame) { return runtime::lua::Convert<T>::Read(frame.state, ++frame.argument); }
};
/// Scripts pass nil where a table has no text. It counts as the empty text.
template <class Text>
struct TextArgument {
    static constexpr Parameter kParameter{LuaType::String, 1};
    static Text Read(Frame& frame) {
        const int index = ++frame.argument;
        return lua_isnil(frame.state, index) ? Text() : runtime::lua::Convert<Text>::Read(frame.state, index);
    }
};
template <>
struct Argument<std::string> : TextArgument<std::string> {};
template <>
struct Argument<std::string_view> : TextArgument<std::string_view> {};
/// A struct whose members arrive as separate numbers.
template <class T, class... Members>
struct SpreadArgument {
    static constexpr Parameter kParameter{LuaType::Number, sizeof...(Members)};
    static T Read(Frame& frame) { return T{Argument<Members>::Read(frame)...}; }
};
template <>
struct Argument<IdPair> : SpreadArgument<IdPair, int32_t, int32_t> {};
template <>
struct Argument<runtime::Vec2> : SpreadArgument<runtime::Vec2, float, float> {};
template <>
struct Argument<runtime::Vec3> : SpreadArgument<runtime::Vec3, float, float, float> {};
template <>
struct Argument<runtime::Vec4> : SpreadArgument<runtime::Vec4, float, float, float, float> {};
template <>
struct Argument<runtime::Quat> : SpreadArgument<runtime::Quat, float, float, float, float> {};
template <>
struct Argument<runtime::Rect> : SpreadArgument<runtime::Rect, float, float, float, float> {};

template <class T>
using ArgumentOf = Argument<std::remove_cvref_t<T>>;
template <class... Parameters>
inline constexpr Parameter kParameters[] = {ArgumentOf<Parameters>::kParameter..., {}};

template <class T>
void PushResult(lua_State* state, const T& result) {
    runtime::lua::Convert<T>::Push(state, result);
}
void PushResult(lua_State* state, const runtime::Rect& result);

/// What a bound function stores: how to find its widget, and the function or member to use.
struct Target {
    Target() = default;
    template <class Member>
    explicit Target(Member pointer) {
        static_assert(sizeof(pointer) <= sizeof(member));
        std::memcpy(member, &pointer, sizeof(pointer));
    }
    template <class Member>
    Member As() const {
        Member pointer;
        std::memcpy(&pointer, member, sizeof(pointer));
        return pointer;
    }

    alignas(void*) std::byte member[2 * sizeof(void*)] = {};
    const runtime::Type* type = nullptr;
    Checked checked = Checked::No;
    /// Whether the address names a node that carries the widget, rather than the widget itself.
    bool onNode = false;
    RootIndex root = RootIndex::None;
};

/// A function that is ready to be given a name.
struct Binding {
    int (*invoke)(Frame& frame);
    const Parameter* parameters;
    Target target;
};

/// Ends the conversion of arguments and looks up the widget. Returns null if the call is to do nothing.
runtime::Object* FindWidget(Frame& frame, IdPair address);

/// Runs a call and pushes its result. It is a struct because brace initialisation converts the arguments from left to
/// right, and all of them before the widget is looked up.
template <class Result>
struct Call {
    template <class Method, class... Arguments>
    requires std::is_member_function_pointer_v<Method> Call(Frame& frame, Method method, IdPair address,
                                                            Arguments&&... arguments) {
        if (runtime::Object* widget = FindWidget(frame, address)) {
            if constexpr (std::is_void_v<Result>) {
                (widget->*method)(static_cast<Arguments&&>(arguments)...);
            } else {
                PushResult(frame.state, (widget->*method)(static_cast<Arguments&&>(arguments)...));
                results = 1;
            }
        }
    }
    template <class Widget, class... Parameters, class... Arguments>
    Call(Frame& frame, IdPair address, Result (*function)(Widget&, Parameters...), Arguments&&... arguments) {
        if (runtime::Object* widget = FindWidget(frame, address)) {
            results =
                Call(frame, function, static_cast<Widget&>(*widget), static_cast<Arguments&&>(arguments)...).results;
        }
    }
    template <class... Parameters, class... Arguments>
    Call(Frame& frame, Result (*function)(Parameters...), Arguments&&... arguments) {
        frame.argument = 0;
        if constexpr (std::is_void_v<Result>) {
            function(static_cast<Arguments&&>(arguments)...);
        } else {
            PushResult(frame.state, function(static_cast<Arguments&&>(arguments)...));
            results = 1;
        }
    }

    int results = 0;
};

template <class Member>
Member MemberOf(const Frame& frame) {
    return frame.Target<Target>().As<Member>();
}

template <class Method, class Result, class... Parameters>
int InvokeMethod(Frame& frame) {
    return Call<Result>{frame, MemberOf<Method>(frame), Argument<IdPair>::Read(frame),
                        ArgumentOf<Parameters>::Read(frame)...}
        .results;
}
template <class Result, class Widget, class... Parameters>
int InvokeWithWidget(Frame& frame) {
    return Call<Result>{frame, Argument<IdPair>::Read(frame), MemberOf<Result (*)(Widget&, Parameters...)>(frame),
                        ArgumentOf<Parameters>::Read(frame)...}
        .results;
}
template <class Result, class... Parameters>
int InvokeStatic(Frame& frame) {
    return Call<Result>{frame, MemberOf<Result (*)(Parameters...)>(frame), ArgumentOf<Parameters>::Read(frame)...}
        .results;
}

template <class Field>
int ReadField(Frame& frame) {
    const runtime::Object* widget = FindWidget(frame, Argument<IdPair>::Read(frame));
    if (widget == nullptr) {
        return 0;
    }
    PushResult(frame.state, widget->*MemberOf<Field runtime::Object::*>(frame));
    return 1;
}
template <class Field>
int WriteField(Frame& frame) {
    const IdPair address = Argument<IdPair>::Read(frame);
    Field value = Argument<Field>::Read(frame);
    if (runtime::Object* widget = FindWidget(frame, address)) {
        widget->*MemberOf<Field runtime::Object::*>(frame) = static_cast<Field&&>(value);
    }
    return 0;
}
template <class Variable>
int ReadVariable(Frame& frame) {
    PushResult(frame.state, *MemberOf<Variable*>(frame));
    return 1;
}
template <class Variable>
int WriteVariable(Frame& frame) {
    *MemberOf<Variable*>(frame) = Argument<Variable>::Read(frame);
    return 0;
}

}  // namespace luaBridge::detail
