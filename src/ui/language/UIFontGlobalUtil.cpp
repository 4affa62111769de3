#include "ui/language/UIFontGlobalUtil.h"

#include "kernel/core/LDebug.h"
#include "kernel/data/WorldType.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/core/Text.h"
#include "runtime/scene/Node.h"
#include "ui/language/LanguageSingleton.h"
#include "ui/language/UIFontGlobalData.h"
#include "ui/resources/UIObjectSingleton.h"
#include "ui/text/UILabel.h"
#include "ui/text/font/UIFont.h"

namespace LightQz {

auto UIFontGlobalUtil::GetState() -> State& {
    // It is never destroyed, because its references must not outlive the runtime's objects at exit.
    static State& state = *new State;
    return state;
}

bool UIFontGlobalUtil::LoadGlobalFont(OnUIFontGlobalLoadedCom onLoaded) {
    State& state = GetState();
    state._onLoadedComCall = nullptr;
    const std::string& language = LanguageSingleton::Inst->GetCurLanguage();
    if (language.empty()) {
        LDebug::Error("uifont global get current language type fail!!");
        return false;
    }
    const std::string name = runtime::text::ToLower(std::string(s_uifontGLobalResNamePrefix) + language);
    const int32_t id = UIObjectSingleton::Inst->GetUIResourceId(name);
    if (id == 0) {
        LDebug::Error("uifont global get current language resID fail!!" + name);
        return false;
    }

    LDebug::Log("uifont global try load res:" + name);
    // An earlier request is released after the new one, so that the resource stays loaded.
    ResourceSingleton& resources = *ResourceSingleton::Inst;
    if (state._uifontRes != nullptr) {
        state._uifontRes->RemoveEvent(&OnLoaded);
    }
    resources.UnLoadResource(std::exchange(state._uifontRes, resources.LoadResourceByID(id, &OnLoaded)));
    LDebug::Log("uifont global res type:" + (state._uifontRes != nullptr ? state._uifontRes->name() : ""));
    if (state._uifontRes == nullptr) {
        LDebug::Error("uifont global get current language creat uiresource fail!!" + name);
        return false;
    }
    if (!state._uifontRes->IsLoaded()) {
        state._onLoadedComCall = std::move(onLoaded);
        return true;
    }
    LDebug::Log("uifont global has loaded!" + state._uifontRes->GetFullUrl());
    if (onLoaded) {
        onLoaded();
    }
    return true;
}

void UIFontGlobalUtil::InitGlobalResGO() {
    if (const std::shared_ptr<Resource> resource = GetState()._uifontRes) {
        SetGlobalGO(dynamic_cast<runtime::Node*>(
            resource->IsLoaded() ? resource->InstantiateSceneNodeAndCombine(eCullLayerDefine::eCL_UI) : nullptr));
    }
}

void UIFontGlobalUtil::SetGlobalGO(runtime::Node* node) {
    State& state = GetState();
    LDebug::Log("start set uifont global go!");
    state._globalBitMapRootGo = node;
    const UILabel* label = node != nullptr ? node->Get<UILabel>() : nullptr;
    if (label == nullptr) {
        LDebug::Error("uifont global get uilabel fail!!" + (node != nullptr ? node->Name() : ""));
        return;
    }
    const UIFont* font = label->bitmapFont();
    if (font == nullptr) {
        LDebug::Error("uifont global get uilabel fail bitmapFont is null!!" + node->Name());
        return;
    }
    state._globalBitMapFont = font->GetNode().Get<UIFontGlobalData>();
    if (state._globalBitMapFont) {
        LDebug::Log("set uifont global go suc!");
    } else {
        LDebug::Error("uifont global get uilabel fail get data is null!!" + node->Name());
    }
}

void UIFontGlobalUtil::DestroyGlobalFont() {
    const State old = std::exchange(GetState(), {});
    if (old._uifontRes == nullptr) {
        return;
    }
    if (runtime::Node* root = old._globalBitMapRootGo.Get()) {
        old._uifontRes->DestroySceneNode(root);
    }
    ResourceSingleton::Inst->UnLoadResource(old._uifontRes, &OnLoaded);
}

void UIFontGlobalUtil::OnLoaded(Resource& resource) {
    LDebug::Log("uifont global loadde success!" + resource.GetFullUrl());
    if (const OnUIFontGlobalLoadedCom callback = std::exchange(GetState()._onLoadedComCall, nullptr)) {
        callback();
    }
}

void UIFontGlobalUtil::UpdateGlobalUIFont(UILabel& label) {
    UIFontGlobalData* data = GetState()._globalBitMapFont.Get();
    if (UIFont* font = label.bitmapFont(); data != nullptr && font != nullptr && data->CanUseGlobalFont(*font)) {
        data->UpdateGlobalBMPFont(label);
    }
}

void UIFontGlobalUtil::UpdateGlobalUISprite(UISprite& sprite) {
    if (UIFontGlobalData* data = GetState()._globalBitMapFont.Get()) {
        data->UpdateGlobalUISprite(sprite);
    }
}

}  // namespace LightQz
