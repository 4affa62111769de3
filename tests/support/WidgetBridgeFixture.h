#pragma once

#include <string>

#include "lua_api/ui/UIEventListenerBridge.h"
#include "tests/support/TestLua.h"
#include "tests/support/UIFixture.h"
#include "ui/facade/TemplateBinder.h"
#include "ui/facade/UIResFacade.h"
#include "ui/facade/UIShowFacade.h"

/// An empty UI instance below the root of `UIFixture`, registered under a handle, and Lua to run against it. In Lua,
/// `h` is the handle and `UI` is `luaBridge.UIBridge`:
///
///     UIPanel* inner = Bind<UIPanel>(1);
///     lua.Run("UI.UIPanelBridge.depthSet(h, 1, 7)");
///     EXPECT_EQ(inner->depth(), 7);
///     EXPECT_THAT(lua.ErrorOf("UI.UIPanelBridge.depth(h, 2)"), HasSubstr("has no UIPanel"));
class WidgetBridgeFixture : public UIFixture {
protected:
    WidgetBridgeFixture() { lua.Run("UI = luaBridge.UIBridge; h = " + std::to_string(handle)); }
    ~WidgetBridgeFixture() override {
        luaBridge::UIEventListenerBridge::Reset();
        luaBridge::UIShowFacade::Reset();
        luaBridge::UIResFacade::Reset();
    }

    /// Adds a child node with the component, by default below the instance, and binds the component.
    template <class T>
    T* Bind(int32_t id, runtime::Node* parent = nullptr) {
        T* component = Add<T>(parent != nullptr ? parent : instance);
        Bind(id, *component);
        return component;
    }
    /// Binds the component, by default in the instance's own binder.
    void Bind(int32_t id, runtime::Component& component, ZUroz::TemplateBinder* in = nullptr) {
        AddVariable(in, id, component.GetNode(), std::string(component.ExactType().ShortName()));
    }
    void Bind(int32_t id, runtime::Node& node, ZUroz::TemplateBinder* in = nullptr) {
        AddVariable(in, id, node, "SceneNode");
    }

    TestLua lua;
    ZUroz::TemplateBinder* const binder = Add<ZUroz::TemplateBinder>();
    runtime::Node* const instance = &binder->GetNode();
    const int32_t handle = luaBridge::UIResFacade::inst()->CreateCellBySceneNode(*instance);

private:
    void AddVariable(ZUroz::TemplateBinder* in, int32_t id, runtime::Node& node, const std::string& typeName) {
        ZUroz::TemplateVariable& variable = (in != nullptr ? in : binder)->Variables.emplace_back();
        variable.Id = id;
        variable.gObj = &node;
        variable.TypeName = typeName;
    }
};
