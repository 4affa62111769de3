#pragma once

#include "objects/sprites/PlanarDisplay.h"

namespace LightQz {

class AnimationObject2D;

/// The display of the ball game. It is sized by its absolute size, which can change over time and which its body, its
/// attachments and its view range follow. Its body can warp against the direction of movement.
class DisplayObjectBolo final : public PlanarDisplay {
public:
    using PlanarDisplay::PlanarDisplay;

    bool Update(double fTime, float fDTime) override;
    void CloneSelf(DisplayObjectQz& copy, bool trueWorld) override;
    /// Only a 2D body plays animations.
    void PlayAnim(int32_t animID, float fadeTime, bool force, float offset = 0) override;
    /// Tests the display's bounding circle against the main camera.
    eIntersection IsInFrustum() const override;
    /// The body of a child of this class follows this body.
    void OnDisplayAttached(DisplayObjectQz& child, const DisplayObjectInfo& record) override;
    /// Creates the node of an empty slot under that of the slot `parentIndex`, or under the root if that is negative.
    bool AddBone(eBoneName bone, const BoneOffsets& offsets, int32_t parentIndex);

    /// The body keeps its size if the row has no physical radius.
    void SetAbsoluteSize(float x, float y, float z) override;
    void SetAbsoluteSizeTo(float x, float y, float z, float time) override;
    /// The row's physical radius on every axis.
    runtime::Vec3 GetAbsoluteScale() const override;
    void UpdateAbsSizeToAttach();

    // `WarpFeature` and `ViewFeature` explain the arguments.
    void ChangeWarpState(bool on);
    void SetWarpParams(runtime::Vec2 dir, float speed, float accTime);
    void SetViewSize(float viewSize, float fadeSize);
    void SetViewEnable(bool enable);

private:
    struct Resize {
        bool running = false;
        float elapsed = 0, duration = 0;
        runtime::Vec3 from{1, 1, 1}, to{1, 1, 1};
    };

    void _InitFeatures() override;
    AnimationObject2D* Body2D() const;

    Resize m_resize;
    float m_ViewSize = 1, m_FadeSize = 0.5f;
};

}  // namespace LightQz
