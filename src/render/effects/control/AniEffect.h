#pragma once

#include <string>
#include <string_view>

#include "render/effects/control/BaseEffect.h"

namespace runtime {
class Animator;
class ClipPlayer;
}  // namespace runtime

namespace LightQz {

/// Plays the clip player on its node, or else the animator, at the speed of its `EffectControl`.
class AniEffect final : public BaseEffect {
public:
    /// Looks up the node's clip player or animator and applies the speed.
    void F_Init();
    /// Unlike other effects, it accepts a factor of 0 or below.
    void F_SetSpeedZoom(float fZoom) override;
    void F_Play() override;

    /// Uses this clip player in place of the node's own player or animator.
    void F_SetAnimation(runtime::ClipPlayer* player);
    /// Selects the clip or the animator state to play. An empty name selects the default one.
    void F_SetAniName(std::string_view name) { m_AniName = name; }
    runtime::Animator* V_Ani() const;
    runtime::ClipPlayer* V_Anim() const;

    void Start() override { F_Init(); }
    static void Describe(runtime::TypeInfo<AniEffect>& type);

private:
    /// The clip player must have a default clip.
    const std::string& ClipName() const;

    runtime::Ref<runtime::Animator> m_Ani;
    runtime::Ref<runtime::ClipPlayer> m_Anim;
    std::string m_AniName;
};

}  // namespace LightQz
