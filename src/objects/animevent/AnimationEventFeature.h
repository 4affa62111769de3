#pragma once

#include "objects/animevent/UseEventData.h"
#include "objects/display/features/Feature.h"

namespace LightQz {

class AnimationEventLeaf;
class AnimationObject;

/// Links a display to the animation-event state machine of its body. It remembers the last event, so that the displays
/// attached to this one can follow it.
class AnimationEventFeature final : public Feature {
public:
    using Feature::Feature;

    bool InitSelf() override;
    bool ResetFeatureBegin(int32_t /*nNewDisplayID*/) override { return true; }
    void ResetFeatureEnd(DynamicObject* body, std::shared_ptr<DISPLAYCONFIG> row) override;
    void WillDestroy() override;
    void Destroy() override;

    void PassEvent(Pooled<UseEventData> usd);
    /// Passes a copy of the last event, without its callbacks, to the other feature. Null is ignored.
    void UpdateEventTo(AnimationEventFeature* other) const;
    /// Forgets the last event and returns the tree to its root.
    void ReSetEvent(float fFadeTime);
    static void ResetEventTo(AnimationEventFeature* other, float fFadeTime);
    /// Remembers a copy of the record as the last event. Null is ignored.
    void SetUseData(const UseEventData* usd);
    void _ResetEvent();
    /// The feature's own copy of the last event, or null.
    const UseEventData* LastEvent() const { return m_bHasEvent ? &m_usd : nullptr; }

    /// Null unless the body is an animation object. The following operations then do nothing or return 0.
    AnimationObject* GetAnimationObject() const;
    const AnimationEventLeaf* GetCurAniEventLeaf() const;
    int32_t GetCurGameState() const;
    void SetCurGameState(int32_t uState);
    int32_t GetAnimationEventTree() const;
    void SetUseAnimationEventTree(bool bUse, int32_t uNewId);
    float GetAnimationProcess() const;
    bool IsAnimationProtected() const;
    void SetDefaultAnimName(int32_t u);
    /// Whether there is no animation to wait for: the one that was requested last has started, or it never will.
    bool AnimLoaded() const;
    bool IsDefaultAnimationLoaded() const;

private:
    // The body recycles the record that it receives, so the feature keeps the values and not the record.
    UseEventData m_usd;
    bool m_bHasEvent = false;
    runtime::Ref<AnimationObject> m_ani;
};

}  // namespace LightQz
