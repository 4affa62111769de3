#pragma once

#include <array>
#include <span>
#include <vector>

#include "data/anim/InnerAnimationController.h"
#include "kernel/core/LeakTracker.h"
#include "runtime/graphics/Material.h"

namespace LightQz {

class RuvoStream;

/// An effect whose many small parts were merged into a few objects, one for each material. The materials get arrays
/// with one element for each part, here called a child: where it stands, its colour, its place in the texture. This
/// holds the arrays and moves them in time.
///
/// A template reads it and keeps it; the behaviour on the effect's root node plays it. Main thread only. Playing
/// allocates nothing.
class EffectCombineDataBeta final : public LeakTracker {
public:
    /// Indexed by merged object.
    using Materials = std::span<const runtime::Ref<runtime::Material>>;

    /// Damaged data is logged and leaves an effect that cannot be played.
    void Read(RuvoStream& lf, int32_t version);
    /// Hands all arrays to the materials, as they are at the effect's start. False without a material for each object,
    /// and when there is nothing to play.
    bool InitCombineMat(Materials arrMat);
    /// The effect at so many seconds from its start. Hands over what has changed.
    void UpdateCombinedObject(float time, Materials arrMat);
    void Destory();

    int32_t combineObjectNum = 0;

private:
    /// The arrays of a material that changed since it last got them.
    enum Change { kRows, kTint, kFrame1, kFrame2, kMultiplier, kScroll, kChanges };

    struct MergedObject {
        MergedObject(int32_t childNum, int32_t materialId);

        bool hasSecondLayer;  // of texture
        int32_t renderQueue = 6000;
        std::array<bool, kChanges> needUpdate{};

        // An element for each child.
        std::vector<runtime::Vec4> arrMatrixRow0, arrMatrixRow1, arrMatrixRow2;
        std::vector<runtime::Vec4> arrCol;
        std::vector<runtime::Vec4> arrUVTrans1, arrUVTrans2, arrScroll;
        std::vector<float> arrMultiplier, arrVisable;
        std::vector<float> arrShowResult;  // the product of both, which the material gets
        std::vector<runtime::Vec4> uvTransform1, uvTransform2, sampleMode;
    };

    void ReadObjects(RuvoStream& lf);
    void CollectAnimationData(RuvoStream& lf);
    void ReadCurve(RuvoStream& lf, runtime::WrapMode wrapMode, ANIMCURVEESET& curve) const;
    void ReadInterpolateTransData(RuvoStream& lf, InnerAnimationController& controller) const;
    void CollectTransformData(RuvoStream& lf);
    void CollectTextureData(RuvoStream& lf);
    MergedChild ReadChild(RuvoStream& lf) const;
    std::vector<MergedChild> ReadTargets(RuvoStream& lf) const;

    void UpdateKeyFrame(float time);
    void SetObjectValue(MergedChild child, const runtime::Vec4& value, eAnimKeyFrameType eChangeType);
    void TransfromInterpolationUpdate(const InnerAnimationController& controller, float time);
    void UpdateMaterial(Materials arrMat);

    std::vector<MergedObject> objects_;
    std::vector<InnerAnimationController> m_listController;
    bool m_bHaveAnimator = false;
    bool m_bDestroyed = false;
};

}  // namespace LightQz
