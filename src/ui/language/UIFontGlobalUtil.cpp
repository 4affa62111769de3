/*
 * Loads the global font template of the current language, instantiates it and passes labels and
 * sprites to the replacement data found on it. The order is LoadGlobalFont, then InitGlobalResGO
 * once the load has ended, then the two update methods, which do nothing while there is no data.
 * One shared State holds the resource, the instance, its data and the waiting callback, and
 * DestroyGlobalFont resets all of it.
 */
#include "ui/language/UIFontGlobalUtil.h"

#include "kernel/core/LDebug.h"
#include "kernel/data/WorldType.h"
#include "resources/core/Resource.h"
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
    // Drops the callback of an earlier request, so that the end of this load cannot run it.
    state._onLoadedComCall = nullptr;
    const std::string& language = LanguageSingleton::Inst->GetCurLanguage();
    if (language.empty()) {
        LDebug::Error("uifont global get current language type fail!!");
        return false;
    }
    // For the language "English" the name is "ui_uifontglobal_english".
    const std::string name = runtime::text::ToLower(std::string(s_uifontGLobalResNamePrefix) + language);
    const int32_t id = UIObjectSingleton::Inst->GetUIResourceId(name);
    if (id == 0) {
        LDebug::Error("uifont global get current language resID fail!!" + name);
        return false;
    }

    LDebug::Log("uifont global try load res:" + name);
    // If the load ends inside this call, OnLoadEnded finds no stored callback, and the code below
    // runs it instead. Storing it earlier could run it twice.
    state._uifontRes.Request(id, &OnLoadEnded);
    const std::shared_ptr<Resource> font = state._uifontRes.Get();
    LDebug::Log("uifont global res type:" + (font != nullptr ? font->name() : ""));
    if (font == nullptr) {
        LDebug::Error("uifont global get current language creat uiresource fail!!" + name);
        return false;
    }
    if (!state._uifontRes.HasEnded()) {
        state._onLoadedComCall = std::move(onLoaded);
        return true;
    }
    if (font->IsLoaded()) {
        LDebug::Log("uifont global has loaded!" + font->GetFullUrl());
    }
    if (onLoaded) {
        onLoaded();
    }
    return true;
}

void UIFontGlobalUtil::OnLoadEnded(bool loaded) {
    LDebug::Log(loaded ? "uifont global loadde success!" : "uifont global load fail!!");
    // The callback is taken out of the state before it runs, so it may start another load without
    // losing the callback stored for that one. It also runs after a failed load.
    if (const OnUIFontGlobalLoadedCom callback = std::exchange(GetState()._onLoadedComCall, nullptr)) {
        callback();
    }
}

void UIFontGlobalUtil::InitGlobalResGO() {
    if (const std::shared_ptr<Resource> font = GetState()._uifontRes.Get()) {
        // A resource that did not load gives a null node, which SetGlobalGO logs.
        SetGlobalGO(dynamic_cast<runtime::Node*>(
            font->IsLoaded() ? font->InstantiateSceneNodeAndCombine(eCullLayerDefine::eCL_UI) : nullptr));
    }
}

void UIFontGlobalUtil::SetGlobalGO(runtime::Node* node) {
    State& state = GetState();
    LDebug::Log("start set uifont global go!");
    // Stored before the checks, so DestroyGlobalFont can also remove an instance that turns out to
    // lack a label or font.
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
    // The data is looked up on the node of the label's font, not on that of the label.
    state._globalBitMapFont = font->GetNode().Get<UIFontGlobalData>();
    if (state._globalBitMapFont) {
        LDebug::Log("set uifont global go suc!");
    } else {
        LDebug::Error("uifont global get uilabel fail get data is null!!" + node->Name());
    }
}

void UIFontGlobalUtil::DestroyGlobalFont() {
    // The state is emptied first, while `old` keeps the resource alive until the instance has been
    // destroyed through it. A waiting callback is dropped without being run.
    const State old = std::exchange(GetState(), {});
    if (old._uifontRes && old._globalBitMapRootGo) {
        old._uifontRes.Get()->DestroySceneNode(old._globalBitMapRootGo.Get());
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
