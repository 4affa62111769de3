#pragma once

#include <optional>
#include <vector>

#include "objects/sprites/AnimationObject2D.h"
#include "objects/sprites/SpriteResource.h"

namespace runtime {
class Animator;
class SpriteRenderer;
}  // namespace runtime

namespace LightQz {

/// A character of the 2D game, or something that it wears. The node never turns: the heading selects one of the eight
/// animator states "0", "45" to "315". Each animation is a `SpriteResource`, whose controller supplies the frames.
///
/// The directions 5 to 7 face right and are mirror images of 3 to 1. Anchors, feet and sorting orders therefore exist
/// for the five source directions 0 to 4; a missing entry leaves position or order as it is.
class SpriteObject2D final : public AnimationObject2D {
public:
    /// For each animation index, the feet in each source direction.
    using FootInfo = std::vector<std::vector<SPRITEFOOTINFO>>;

    SpriteObject2D(uint32_t handle, Pooled<ObjectBaseInfo> info, OnCreated notify);

    /// The direction from 0 to 7 for a heading in degrees. It changes at 23, 68 and so on.
    static int32_t DirectionOf(float heading);
    /// Turns at once, and passes the request to the followers.
    void RotateTo(float facing, float time) override;

    /// Passes the request to the followers. A sprite animation ignores fade and offset.
    void PlayAnimationFade(int32_t nameid, float fFadeLen, bool bForce, double fOffset = 0) override;
    /// Whether an animation has been started.
    bool IsPlaying() const override { return m_play.isPlaying; }
    void SetAnimTime(double /*seconds*/) override {}
    float GetAnimationLifeByAnimID(int32_t /*index*/) override { return 1; }

    bool QuestAnimationByAnimID(int32_t index) override { return _QuestAnimationByAnimID(index); }
    void AddSkeletonAnimation(int32_t index, int32_t resID, int32_t dependResID) override;
    bool HasAnimation(int32_t index) const override;

    /// Null keeps the renderer's present order.
    void SetSortingOrders(const std::vector<int32_t>* orders) override;
    /// The records place the foot node while the object follows no sprite.
    void SetFootInfo(FootInfo feet) { m_dress.feet = std::move(feet); }
    /// The child "foot" of the root, under which attachments hang, or null.
    runtime::Node* GetFootTransform() const { return m_footTransform.Get(); }

private:
    /// What an outline has replaced in the material.
    struct PlainLook {
        int32_t shaderId = 0;
        runtime::Color color;
        runtime::Color outlineColor;
        // The tint and the alpha of the record at that time.
        runtime::Vec4 tint;
        float alpha = 1;
    };

    /// What belongs to the present user of the object. It is reset when the object is parked.
    struct Dress {
        FootInfo feet;
        std::vector<int32_t> sortingOrders;
        std::optional<int32_t> plainOrder;  // The renderer had it before the list was applied.
        std::optional<PlainLook> plainLook;
    };

    void _SyncBone() override;
    void _SetSleep() override;
    void __InnerSetRot() override;
    void __InnerSetEuler() override { __InnerSetRot(); }
    void ChangeOutlineShaderWithoutBouns(runtime::Node& node, bool outline, const OutlineStyle& style) override;

    void _GetAnimation() override;
    bool _CheckAnimation() override;
    void InnerSetAnimationRate(float rate) override;
    void __PlayAnim(int32_t nameid, float fFade, double offset) override;
    void _StartPlay() override;
    bool CanPlay(const Resource& resource) const override;
    bool CreateAnimationClip(int32_t index) override;
    void DestroyAnimationClip(int32_t index) override { m_vrac[index] = nullptr; }

    void AngleToDir(float heading);
    void ___PlayDirAnim(bool restart);
    void PlaceByAnchors();
    void ApplySortingOrder();
    bool IsMirrored() const { return m_nDir > 4; }
    std::size_t SourceDirection() const { return static_cast<std::size_t>(IsMirrored() ? 8 - m_nDir : m_nDir); }
    /// Null if the animation has not been requested or has no such record.
    const SPRITEEXDATA* AnchorOf(int32_t index, std::size_t direction) const;

    int32_t m_nDir = 0;
    std::vector<runtime::Ref<runtime::AnimatorOverrideController>> m_vrac;  // by animation index
    runtime::Ref<runtime::Animator> m_animator;
    runtime::Ref<runtime::SpriteRenderer> m_sRenderer;
    runtime::Ref<runtime::Node> m_footTransform;
    Dress m_dress;
};

}  // namespace LightQz
