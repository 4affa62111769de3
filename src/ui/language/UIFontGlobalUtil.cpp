#include "ui/language/UIFontGlobalUtil.h"

#include "kernel/core/LDebug.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/scene/Node.h"
#include "ui/language/UIFontGlobalData.h"

namespace LightQz {

auto UIFontGlobalUtil::GetState() -> State& {
    // It is never destroyed, because its references must not outlive the runtime's objects at exit.
    static State& state = *new State;
    return state;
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

void UIFontGlobalUtil::UpdateGlobalUISprite(UISprite& sprite) {
    if (UIFontGlobalData* data = GetState()._globalBitMapFont.Get()) {
        data->UpdateGlobalUISprite(sprite);
    }
}

}  // namespace LightQz
