#pragma once

#include "tests/support/UIFacadeFixture.h"
#include "ui/facade/TemplateBinder.h"
#include "ui/facade/UIUtilsFacade.h"
#include "ui/widgets/scroll/MyUIScrollView.h"

/// A UI instance for list widgets, and the item templates "item" and "other", which are widgets of 100 by 100 with the
/// pivot at the top left. In Lua, `h` is the instance's handle and `UI` is `luaBridge.UIBridge`. A test may add further
/// templates, and then calls `Open`.
class ListFixture : public UIFacadeFixture {
protected:
    ListFixture() {
        const std::string widget =
            tree::Component("Internal.UIWidget", R"("mWidth": 100, "mHeight": 100, "mPivot": "eTopLeft")");
        AddTemplate("list", tree::Node("list", tree::Binder("")));
        AddTemplate("item", tree::Node("item", widget));
        AddTemplate("other", tree::Node("other", widget));
    }

    void Open() {
        StartUI();
        const int32_t handle = NewInstance("list");
        instance = luaBridge::UIResFacade::GetObjByFindId(handle);
        luaBridge::UIUtilsFacade::SetSceneNodeParent(*instance,
                                                     luaBridge::UIShowFacade::inst()->uirootComponent->GetNode(), true);
        lua.Run("UI = luaBridge.UIBridge; h = " + std::to_string(handle));
    }
    /// Adds a child node with the component, by default below the instance, and binds it at the next index, from 1.
    template <class T>
    T* Bind(runtime::Node* parent = nullptr) {
        T* component = LightQz::WgtTools::AddChild_Wgt<T>(parent != nullptr ? parent : instance.Get());
        auto& variables = instance->Get<ZUroz::TemplateBinder>()->Variables;
        ZUroz::TemplateVariable& variable = variables.emplace_back();
        variable.Id = static_cast<int32_t>(variables.size());
        variable.gObj = &component->GetNode();
        variable.TypeName = component->ExactType().ShortName();
        return component;
    }
    /// Adds a vertical scroll view whose clip region has its top left corner at the origin of the view's node.
    runtime::Node* AddScrollView(float width, float height) {
        clip = LightQz::WgtTools::AddChild_Wgt<LightQz::UIPanel>(instance.Get());
        clip->Setclipping(LightQz::UIEnum::eClipping::eSoftClip);
        clip->SetclipSoftness({});
        clip->SetbaseClipRegion({width / 2, -height / 2, width, height});
        view = clip->GetNode().Add<LightQz::MyUIScrollView>();
        view->movement = LightQz::UIEnum::eMovement::eVertical;
        return &clip->GetNode();
    }
    /// Moves the content up by `distance` and runs a frame.
    void ScrollBy(float distance) {
        view->MoveRelative({0, distance, 0});
        Frames();
    }

    const UIShaders shaders;
    runtime::Ref<runtime::Node> instance;
    runtime::Ref<LightQz::UIPanel> clip;
    runtime::Ref<LightQz::MyUIScrollView> view;
};
