/*
 * Registers widget members as functions of a Lua module and finds the widget that a call acts on.
 * The constructor stores the lookup rule, and `Add` copies it for each function and puts the
 * member into the copy. At call time `FindWidget` reads that copy back from the frame, so it needs
 * no `BridgeModule`.
 */
#include "lua_api/ui/WidgetBridge.h"

#include <deque>
#include <string>
#include <vector>

namespace luaBridge {

namespace {

std::string BridgePath(std::string_view name) {
    return "luaBridge.UIBridge." + std::string(name);
}

/// Lists the type of each Lua argument, by which overloads are told apart. The list is never freed.
const runtime::lua::LuaType* ListArgumentTypes(const detail::Parameter* parameters) {
    // Created on first use, so bridges that are constants in other source files can register
    // during static initialization.
    static auto& lists = *new std::deque<std::vector<runtime::lua::LuaType>>;
    std::vector<runtime::lua::LuaType>& types = lists.emplace_back();
    for (; parameters->count != 0; ++parameters) {
        // An `IdPair` and a `Vec3` take 2 + 3 = 5 entries.
        types.insert(types.end(), parameters->count, parameters->type);
    }
    // Only a pointer is returned, so this entry has to mark the end.
    types.push_back(runtime::lua::LuaType::None);
    return types.data();
}

}  // namespace

void detail::PushResult(lua_State* state, const runtime::Rect& result) {
    runtime::lua::Push(state, runtime::Vec4{result.x, result.y, result.width, result.height});
}

runtime::Object* detail::FindWidget(Frame& frame, IdPair address) {
    frame.argument = 0;
    const Target target = frame.Target<Target>();
    return target.onNode ? address.FindOnNode(*target.type, target.root, target.checked)
                         : address.FindComponent(*target.type, target.checked);
}

BridgeModule::BridgeModule(std::string_view name, const runtime::Type& type, bool onNode, RootIndex root)
    : m_module(BridgePath(name)) {
    m_lookup.type = &type;
    m_lookup.onNode = onNode;
    m_lookup.root = root;
}

void BridgeModule::AddBase(std::string_view name) {
    m_module.Base(BridgePath(name));
}

void BridgeModule::Add(std::string_view name, const detail::Binding& binding, Checked checked) {
    detail::Target target = m_lookup;
    target.checked = checked;
    // Copies the member alone, because assigning the whole target would overwrite the lookup rule.
    std::memcpy(target.member, binding.target.member, sizeof(target.member));
    m_module.RawFunction(name, binding.invoke, ListArgumentTypes(binding.parameters), target);
}

void BridgeModule::AddProperty(std::string_view name, const detail::Binding& get, const detail::Binding& set,
                               Checked checked) {
    // Keeps the default `Checked::No`, even if the setter tolerates a missing widget.
    Add(name, get);
    Add(std::string(name) + "Set", set, checked);
}

void BridgeModule::AddGetSet(std::string_view name, const detail::Binding& get, const detail::Binding& set,
                             Checked checked) {
    Add("Get" + std::string(name), get);
    Add("Set" + std::string(name), set, checked);
}

}  // namespace luaBridge
