#pragma once

#include <string>

#include "runtime/animation/Timeline.h"

namespace LightQz {
class TweenPosition;
class UISpriteAnimation;
}  // namespace LightQz

namespace ZUroz {

/// A timeline clip that restarts a position tween when it begins.
class TweenPosAsset : public runtime::TimelineClip {
public:
    runtime::TimelineBehaviour* CreatePlayable(runtime::TimelinePlayer& player, runtime::Node& owner) override;
    static void Describe(runtime::TypeInfo<TweenPosAsset>& type);

    /// The name of the tween in the player's references.
    std::string tp;
};

/// Plays a `TweenPosAsset` for one timeline player.
class TweenPosPlayable : public runtime::TimelineBehaviour {
public:
    void OnPlay() override;

    runtime::Ref<LightQz::TweenPosition> tp;
};

/// A timeline clip that plays a sprite animation for as long as it lasts.
class UISpriteAnimAsset : public runtime::TimelineClip {
public:
    runtime::TimelineBehaviour* CreatePlayable(runtime::TimelinePlayer& player, runtime::Node& owner) override;
    static void Describe(runtime::TypeInfo<UISpriteAnimAsset>& type);

    /// The name of the animation in the player's references.
    std::string anim;
};

/// Plays a `UISpriteAnimAsset` for one timeline player. It advances the animation in addition to the animation's own
/// update, so that a disabled animation moves too.
class UISpriteAnimPlayable : public runtime::TimelineBehaviour {
public:
    void OnPlay() override;
    void OnFrame() override;
    void OnPause() override;

    runtime::Ref<LightQz::UISpriteAnimation> anim;
};

}  // namespace ZUroz
