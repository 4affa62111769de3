#pragma once

#include <string_view>

#include "lua_api/ui/BridgeCall.h"
#include "runtime/lua/Module.h"

namespace luaBridge {

/// The part of `WidgetBridge` that does not depend on the widget's class.
class BridgeModule {
protected:
    BridgeModule(std::string_view name, const runtime::Type& type, bool onNode, RootIndex root);

    void AddBase(std::string_view name);
    void Add(std::string_view name, const detail::Binding& binding, Checked checked = Checked::No);
    /// Adds `name` and `nameSet`.
    void AddProperty(std::string_view name, const detail::Binding& get, const detail::Binding& set, Checked checked);
    /// Adds `GetName` and `SetName`.
    void AddGetSet(std::string_view name, const detail::Binding& get, const detail::Binding& set, Checked checked);

private:
    runtime::lua::Module m_module;
    detail::Target m_lookup;
};

/// Declares the Lua module "luaBridge.UIBridge.<name>", through which scripts use widgets of class `T`. A bridge is one
/// constant at the end of its source file, with one line for each property or operation; nothing has to call it:
///
///     const auto kUIPanelBridge =
///         WidgetBridge<UIPanel>("UIPanelBridge")
///             .Base("UIRectBridge")                                      // all functions of that bridge
///             .Property("depth", &UIPanel::depth, &UIPanel::Setdepth)    // depth, depthSet
///             .Property("alwaysOnScreen", &UIPanel::alwaysOnScreen)      // the same for a field
///             .GetSet("Normals", &UIPanel::generateNormals)              // GetNormals, SetNormals
///             .Function("clipCount", &UIPanel::clipCount)                // read-only; it may also name a field
///             .Function("Refresh", &UIPanel::Refresh)
///             .Function("SetRect", &UIPanel::SetRect, Checked::Fully)    // does nothing without a panel
///             .Function("Raise", [](UIPanel& panel, int by) { panel.Setdepth(panel.depth() + by); })
///             .Static("nextUnusedDepth", &UIPanel::nextUnusedDepth);     // takes no address
///
/// Wherever a member function can stand, so can a function or a lambda without captures that takes the widget first.
///
/// Scripts pass the widget's address (`IdPair`: two integers) and then the other arguments. These are converted before
/// the widget is looked up; surplus ones are ignored. A missing widget is a Lua error unless `Checked` tolerates it.
///
///     parameter               from Lua                                 result in Lua
///     Vec2, Vec3, Vec4, Quat  one number for each member               one vector
///     Rect                    x, y, width, height                      one 4D vector
///     Color                   an array of four numbers                 one colour
///     IdPair                  find id, component index
///     text                    a string; nil is the empty text      a string
///     anything else           as in runtime/lua/Convert.h
///
/// A function that needs the address itself, or a node, is a `Static` whose first parameter is an `IdPair`.
template <class T>
class WidgetBridge : BridgeModule {
public:
    /// The address names the widget.
    explicit WidgetBridge(std::string_view name) : BridgeModule(name, runtime::TypeOf<T>(), false, RootIndex::None) {}
    /// The address names a node, and the widget is that node's first component of class `T`.
    WidgetBridge(std::string_view name, RootIndex root) : BridgeModule(name, runtime::TypeOf<T>(), true, root) {}

    WidgetBridge& Base(std::string_view name) {
        AddBase(name);
        return *this;
    }

    /// Binds an operation or a getter. For a field, it binds a function that reads it.
    template <class Member>
    WidgetBridge& Function(std::string_view name, Member member, Checked checked = Checked::No) {
        Add(name, Bind(member), checked);
        return *this;
    }
    /// Binds a function that writes the field.
    template <class Field, class C>
    WidgetBridge& Setter(std::string_view name, Field C::*field, Checked checked = Checked::No) {
        Add(name, BindWrite(field), checked);
        return *this;
    }

    // `Property` binds `name` and `nameSet`, and `GetSet` binds `GetName` and `SetName`. Only the setter is checked.
    template <class Get, class Set>
    WidgetBridge& Property(std::string_view name, Get get, Set set, Checked checked = Checked::No) {
        AddProperty(name, Bind(get), Bind(set), checked);
        return *this;
    }
    template <class Field, class C>
    WidgetBridge& Property(std::string_view name, Field C::*field, Checked checked = Checked::No) {
        AddProperty(name, Bind(field), BindWrite(field), checked);
        return *this;
    }
    template <class Get, class Set>
    WidgetBridge& GetSet(std::string_view name, Get get, Set set, Checked checked = Checked::No) {
        AddGetSet(name, Bind(get), Bind(set), checked);
        return *this;
    }
    template <class Field, class C>
    WidgetBridge& GetSet(std::string_view name, Field C::*field, Checked checked = Checked::No) {
        AddGetSet(name, Bind(field), BindWrite(field), checked);
        return *this;
    }

    /// Binds a function or lambda for which no widget is looked up, or a function that reads a static variable.
    template <class Callable>
    WidgetBridge& Static(std::string_view name, Callable function) {
        Add(name, BindStatic(+function));
        return *this;
    }
    /// Binds `name` and `nameSet` without an address.
    template <class Get, class Set>
    WidgetBridge& StaticProperty(std::string_view name, Get get, Set set) {
        AddProperty(name, BindStatic(+get), BindStatic(+set), Checked::No);
        return *this;
    }
    template <class Variable>
    WidgetBridge& StaticProperty(std::string_view name, Variable* variable) {
        AddProperty(name, BindStatic(variable),
                    {&detail::WriteVariable<Variable>, detail::kParameters<Variable>, detail::Target(variable)},
                    Checked::No);
        return *this;
    }

private:
    using Binding = detail::Binding;

    /// Turns a member of `T` or of one of its bases into a member of `runtime::Object`.
    template <class Member, class C>
    static detail::Target Erase(Member C::*member) {
        Member T::*const ofWidget = member;
        return detail::Target(static_cast<Member runtime::Object::*>(ofWidget));
    }

    template <class Result, class C, class... Parameters>
    static Binding Bind(Result (C::*method)(Parameters...)) {
        return {&detail::InvokeMethod<Result (runtime::Object::*)(Parameters...), Result, Parameters...>,
                detail::kParameters<IdPair, Parameters...>, Erase(method)};
    }
    template <class Result, class C, class... Parameters>
    static Binding Bind(Result (C::*method)(Parameters...) const) {
        return {&detail::InvokeMethod<Result (runtime::Object::*)(Parameters...) const, Result, Parameters...>,
                detail::kParameters<IdPair, Parameters...>, Erase(method)};
    }
    template <class Result, class Widget, class... Parameters>
    static Binding Bind(Result (*function)(Widget&, Parameters...)) {
        static_assert(std::is_base_of_v<Widget, T>, "The first parameter must be the bridge's widget.");
        return {&detail::InvokeWithWidget<Result, Widget, Parameters...>, detail::kParameters<IdPair, Parameters...>,
                detail::Target(function)};
    }
    template <class Lambda>
    requires std::is_class_v<Lambda>
    static Binding Bind(Lambda lambda) { return Bind(+lambda); }
    template <class Field, class C>
    requires std::is_object_v<Field>
    static Binding Bind(Field C::*field) {
        return {&detail::ReadField<Field>, detail::kParameters<IdPair>, Erase(field)};
    }
    template <class Field, class C>
    static Binding BindWrite(Field C::*field) {
        static_assert(std::is_object_v<Field>, "Name a field, or a getter and a setter.");
        return {&detail::WriteField<Field>, detail::kParameters<IdPair, Field>, Erase(field)};
    }

    template <class Result, class... Parameters>
    static Binding BindStatic(Result (*function)(Parameters...)) {
        return {&detail::InvokeStatic<Result, Parameters...>, detail::kParameters<Parameters...>,
                detail::Target(function)};
    }
    template <class Variable>
    requires std::is_object_v<Variable>
    static Binding BindStatic(Variable* variable) {
        return {&detail::ReadVariable<Variable>, detail::kParameters<>, detail::Target(variable)};
    }
};

}  // namespace luaBridge
