#pragma once

#include <memory>

#include "objects/sprites/BallObject2D.h"

namespace runtime {
class MeshRenderer;
class SkeletonAnimation;
struct TrackEntry;
}  // namespace runtime

namespace LightQz {

/// A body of the ball game with a 2D skeleton. All animations are in the skeleton's data, under their names in the
/// animation table. Each frame it passes the warp of its display to its material.
class SkeletonObject2D final : public BallObject2D {
public:
    SkeletonObject2D(uint32_t handle, Pooled<ObjectBaseInfo> info, OnCreated notify);

    void UpdateWarpData(runtime::Vec4 params) override { m_WarpData = params; }
    /// A rate that is set before the first animation applies to that one.
    void SetAnimationRate(float rate) override;
    bool HasAnimation(int32_t /*index*/) const override { return true; }

private:
    void _SetSleep() override;
    bool _CheckAnimation() override;
    bool _QuestAnimationByAnimID(int32_t /*index*/) override { return m_bAnimInited; }
    /// The running animation is not restarted. One with a fade follows the running one at the end of its pass.
    void __PlayAnim(int32_t nameid, float fFade, double offset) override;
    /// Applies the stored rate, not the argument.
    void InnerSetAnimationRate(float rate) override;
    void _UpdateWarpData(runtime::MeshRenderer& renderer);

    runtime::Ref<runtime::SkeletonAnimation> m_skAnim;
    std::shared_ptr<runtime::TrackEntry> m_lastTE;  // of the animation that was started last
    runtime::Vec4 m_WarpData;
    bool m_bAnimChecked = false;
};

}  // namespace LightQz
