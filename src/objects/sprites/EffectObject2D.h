#pragma once

#include <utility>

#include "objects/animevent/UseEventData.h"
#include "objects/sprites/AnimationObject2D.h"

namespace LightQz {

/// An effect of a 2D game. Its animators, clips and particles play by themselves, so it ignores animation requests.
class EffectObject2D final : public AnimationObject2D {
public:
    using AnimationObject2D::AnimationObject2D;

    /// Waking restarts the effect's animations.
    void SetDeepSleep(bool sleep) override;

    void PlayAnimationFade(int32_t /*nameid*/, float /*fFadeLen*/, bool /*bForce*/, double /*fOffset*/ = 0) override {}
    void PassFullEvent(int32_t nEventTree, Pooled<UseEventData> usd) override {
        ObjectWrapper::PassFullEvent(nEventTree, std::move(usd));
    }
    bool HasAnimation(int32_t /*index*/) const override { return false; }
    float GetAnimationLifeByAnimID(int32_t /*index*/) override { return 0; }
    float GetAnimationClipLifeByAnimID(int32_t /*index*/) override { return 0; }

private:
    void ApplyUpdateScale() override;
};

}  // namespace LightQz
