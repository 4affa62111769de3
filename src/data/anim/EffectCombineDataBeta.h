#pragma once

#include <array>
#include <span>
#include <vector>

#include "data/anim/InnerAnimationController.h"
#include "kernel/core/LeakTracker.h"
#include "runtime/graphics/Material.h"

namespace LightQz {

class RuvoStream;

/// An effect whose many small renderers were merged into a few objects, one per material. Each material receives arrays
/// with one element per original renderer (a "child"): its transform, colour and texture coordinates. This class holds
/// those arrays and animates them. All copies of the effect share the arrays, so each one evaluates them for its own
/// time before it passes them on.
///
/// A template reads and owns the data; the behaviour on the effect's root node plays it. Playback does not allocate.
/// Main thread only.
class EffectCombineDataBeta final : public LeakTracker {
public:
    /// Indexed by merged object.
    using Materials = std::span<const runtime::Ref<runtime::Material>>;

    /// Damaged data is logged and leaves an effect that cannot be played.
    void Read(RuvoStream& lf, int32_t version);
    /// Sets all arrays on the materials and applies time 0. Returns false if a material is missing or there is no data
    /// to play.
    bool InitCombineMat(Materials arrMat);
    /// Evaluates the effect at `time` seconds from its start and sets the changed arrays on the materials.
    void UpdateCombinedObject(double time, Materials arrMat);
    void Destory();

    int32_t combineObjectNum = 0;

private:
    /// Dirty flags of the arrays that a material receives.
    enum Change { kRows, kTint, kFrame1, kFrame2, kMultiplier, kScroll, kChanges };

    struct MergedObject {
        MergedObject(int32_t childNum, int32_t materialId);

        bool hasSecondLayer;  // whether the shader has a second UV layer
        int32_t renderQueue = 6000;
        std::array<bool, kChanges> needUpdate{};

        // Each array has one element per child.
        std::vector<runtime::Vec4> arrMatrixRow0, arrMatrixRow1, arrMatrixRow2;
        std::vector<runtime::Vec4> arrCol;
        std::vector<runtime::Vec4> arrUVTrans1, arrUVTrans2, arrScroll;
        std::vector<float> arrMultiplier, arrVisable;
        std::vector<float> arrShowResult;  // multiplier times visibility, as the material receives it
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

    /// Notes who plays the effect now. Returns whether another player has used the arrays in the meantime.
    bool ChangePlayer(Materials arrMat);
    void UpdateKeyFrame(double time, bool playerChanged);
    void SetObjectValue(MergedChild child, const runtime::Vec4& value, eAnimKeyFrameType eChangeType);
    void TransfromInterpolationUpdate(const InnerAnimationController& controller, double time, bool playerChanged);
    void UpdateMaterial(Materials arrMat);

    std::vector<MergedObject> objects_;
    std::vector<InnerAnimationController> m_listController;
    const void* m_player = nullptr;  // identifies the materials that were updated last
    bool m_bHaveAnimator = false;
    bool m_bDestroyed = false;
};

}  // namespace LightQz
