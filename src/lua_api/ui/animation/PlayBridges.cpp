#include "lua_api/ui/EventHandlers.h"
#include "lua_api/ui/WidgetBridge.h"
#include "runtime/animation/Animator.h"
#include "runtime/core/Log.h"
#include "ui/controls/play/UIPlayAnimation.h"
#include "ui/controls/play/UIPlaySound.h"
#include "ui/widgets/animation/MyUIAnimationGroup.h"

namespace luaBridge {

namespace {

using LightQz::UIPlayAnimation;
using LightQz::UIPlaySound;
using ZUroz::MyUIAnimationGroup;

void SetResetOnPlay(IdPair address, bool value) {
    if (auto* player = address.Find<UIPlayAnimation>()) {
        player->resetOnPlay = value;
        return;
    }
    const char* reason = address.Find<runtime::Component>() == nullptr
                             ? "对应的物体为空"
                             : "对应的物体为不为空，但是转为UIPlayAnimation失败";
    runtime::Log::Error("FatherId：" + std::to_string(address.fatherId) + ";ComponentId：" +
                        std::to_string(address.componentId) + reason);
}

void SetAnimProgress(UIPlayAnimation& player, const std::string& stateName, int32_t layer, float normalizedTime) {
    player.animator->Play(stateName, layer, normalizedTime);
}

const auto kUIPlayAnimationBridge =
    WidgetBridge<UIPlayAnimation>("UIPlayAnimationBridge")
        .GetSet("ClipName", &UIPlayAnimation::clipName)
        .Function("GetResetOnPlay", &UIPlayAnimation::resetOnPlay)
        .Static("SetResetOnPlay", &SetResetOnPlay)
        // Whether a play deselects the node.
        .GetSet("ClearSelection", &UIPlayAnimation::clearSelection)
        .Setter("SetLoopEnable", &UIPlayAnimation::loopEnable)
        // (callbackId): called when the animation has ended.
        .Function("AddEventHandler", &AddEventHandler<&UIPlayAnimation::onFinished, UIPlayAnimation>)
        .Function("RemoveEventHandler", &RemoveEventHandler<&UIPlayAnimation::onFinished, UIPlayAnimation>)
        // (forward, onlyIfDifferent): with the second flag, nothing happens if the last play had the same direction.
        .Function("Play", &UIPlayAnimation::Play)
        .Function("PlayForward", &UIPlayAnimation::PlayForward)
        .Function("PlayReverse", &UIPlayAnimation::PlayReverse)
        .Function("StopAnim", [](UIPlayAnimation& player) { player.animator->speed = 0; })
        // (speed): 1 for normal.
        .Function("ResumeAnim", [](UIPlayAnimation& player, float speed) { player.animator->speed = speed; })
        // (stateName, layer, progress): from 0 to 1.
        .Function("SetAnimProgress", &SetAnimProgress);

const auto kUIPlaySoundBridge = WidgetBridge<UIPlaySound>("UIPlaySoundBridge")
                                    .Property("volume", &UIPlaySound::volume)
                                    .Property("pitch", &UIPlaySound::pitch)
                                    // The client calls the following four itself.
                                    .Function("OnHover", &UIPlaySound::OnHover)
                                    .Function("OnPress", &UIPlaySound::OnPress)
                                    .Function("OnClick", &UIPlaySound::OnClick)
                                    .Function("OnSelect", &UIPlaySound::OnSelect)
                                    .Function("Play", &UIPlaySound::Play);

void SetUIAnimScaleData(MyUIAnimationGroup& group, const std::string& animationName, const std::string& clipName,
                        const std::string& path, const std::string& propertyName, float valFrom, float valTo,
                        float timeScale, float speedScale, bool isFixTime, bool isFixSpeed) {
    group.SetUIAnimScaleData(animationName, clipName, path, propertyName,
                             {valFrom, valTo, isFixTime, timeScale, isFixSpeed, speedScale});
}

const auto kMyUIAnimationGroupBridge = WidgetBridge<MyUIAnimationGroup>("MyUIAnimationGroupBridge")
                                           // Scales one curve of a clip, so that it runs from `valFrom` to `valTo`.
                                           // `path` and `propertyName` name the curve. Its length changes in
                                           // proportion, unless `isFixTime` is set. The other arguments are for a curve
                                           // that has one value only.
                                           .Function("SetUIAnimScaleData", &SetUIAnimScaleData, Checked::Component)
                                           .Function("PlayUIAnim", &MyUIAnimationGroup::PlayUIAnim, Checked::Component);

}  // namespace

}  // namespace luaBridge
