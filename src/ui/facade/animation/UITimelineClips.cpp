#include "ui/facade/animation/UITimelineClips.h"

#include "runtime/animation/TimelinePlayer.h"
#include "ui/controls/animation/UISpriteAnimation.h"
#include "ui/controls/tween/TweenPosition.h"

namespace ZUroz {

static const runtime::Described<TweenPosAsset> describedTweenPosAsset;
static const runtime::Described<UISpriteAnimAsset> describedUISpriteAnimAsset;

void TweenPosAsset::Describe(runtime::TypeInfo<TweenPosAsset>& type) {
    type.Name("ZUroz.UI.TweenPosAsset").Field("tp", &TweenPosAsset::tp);
}

runtime::TimelineBehaviour* TweenPosAsset::CreatePlayable(runtime::TimelinePlayer& player, runtime::Node& /*owner*/) {
    auto* playable = runtime::Make<TweenPosPlayable>();
    playable->tp = player.Resolve<LightQz::TweenPosition>(tp);
    return playable;
}

void TweenPosPlayable::OnPlay() {
    if (LightQz::TweenPosition* tween = tp.Get()) {
        tween->ResetToBeginning();
        tween->PlayForward();
    }
}

void UISpriteAnimAsset::Describe(runtime::TypeInfo<UISpriteAnimAsset>& type) {
    type.Name("ZUroz.UI.UISpriteAnimAsset").Field("anim", &UISpriteAnimAsset::anim);
}

runtime::TimelineBehaviour* UISpriteAnimAsset::CreatePlayable(runtime::TimelinePlayer& player,
                                                              runtime::Node& /*owner*/) {
    auto* playable = runtime::Make<UISpriteAnimPlayable>();
    playable->anim = player.Resolve<LightQz::UISpriteAnimation>(anim);
    return playable;
}

void UISpriteAnimPlayable::OnPlay() {
    if (anim) {
        if (anim->frames() == 0) {  // A disabled animation has not collected them.
            anim->RebuildSpriteList();
        }
        anim->Play();
    }
}

void UISpriteAnimPlayable::OnFrame() {
    if (anim) {
        anim->Preview();
    }
}

void UISpriteAnimPlayable::OnPause() {
    if (anim) {
        anim->Pause();
    }
}

}  // namespace ZUroz
