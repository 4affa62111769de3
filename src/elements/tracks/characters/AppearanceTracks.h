#pragma once

#include <vector>

#include "elements/records/CharacterRecords.h"
#include "elements/tracks/ElementTrack.h"
#include "elements/tracks/characters/DisplayClaim.h"

// The tracks that change how the bound display object looks.

namespace LightQz {

class DynamicObject;

/// Passes an animation event to the display object. The animation goes on after the track has ended.
class AnimationElementTrack final : public ElementTrack {
public:
    explicit AnimationElementTrack(const TrackContext& context)
        : ElementTrack(context), m_data(context.As<ANIMATION_ELEMENTDATA>()) {}

protected:
    void OnPrepareStart() override { AddDependSrcObjectDestory(); }
    bool TryEffectLocation() override;

private:
    const ANIMATION_ELEMENTDATA& m_data;
};

/// Makes the display object flash. With overlapping tracks the latest one sets the level, and the last one resets it.
class ColorElementTrack final : public ElementTrack {
public:
    explicit ColorElementTrack(const TrackContext& context)
        : ElementTrack(context), m_data(context.As<COLOR_ELEMENTDATA>()) {}

protected:
    bool TryEffectLocation() override;
    void OnDestroy(bool toTargetState) override;

private:
    const COLOR_ELEMENTDATA& m_data;
    DisplayClaim<ColorElementTrack> m_claim;
};

/// Switches the after-image on. With overlapping tracks the latest one sets its look, and the last one switches it off.
class AfterImageElementTrack final : public ElementTrack {
public:
    explicit AfterImageElementTrack(const TrackContext& context)
        : ElementTrack(context), m_data(context.As<AFTERIMAGE_ELEMENTDATA>()) {}

protected:
    bool TryEffectLocation() override;
    void OnDestroy(bool toTargetState) override;

private:
    const AFTERIMAGE_ELEMENTDATA& m_data;
    DisplayClaim<AfterImageElementTrack> m_claim;
};

/// Shows or hides the display object. The end of the last such track restores what the game wants.
class ShowObjectElementTrack final : public ElementTrack {
public:
    explicit ShowObjectElementTrack(const TrackContext& context)
        : ElementTrack(context), m_data(context.As<VISIBLE_ELEMENTDATA>()) {}
    ~ShowObjectElementTrack() override { std::erase(s_acting, this); }

protected:
    void OnPrepareStart() override { AddDependSrcObjectDestory(); }
    bool TryEffectLocation() override;
    void OnDestroy(bool toTargetState) override;

private:
    /// The tracks that have changed a display object, in the order of their starts.
    static inline std::vector<ShowObjectElementTrack*> s_acting;

    const VISIBLE_ELEMENTDATA& m_data;
};

/// Lets the display object sink and fade.
class DisplayDeadElementTrack final : public ElementTrack {
public:
    explicit DisplayDeadElementTrack(const TrackContext& context)
        : ElementTrack(context), m_data(context.As<DISPLAY_DEAD_ELEMENTDATA>()) {}

protected:
    bool TryEffectLocation() override;
    bool UpdateCustom(float fDTime) override;
    void OnDestroy(bool toTargetState) override;

private:
    const DISPLAY_DEAD_ELEMENTDATA& m_data;
    bool m_isUsed = false;
    runtime::Vec3 m_position, m_targetPos;
    float m_curDisAlpha = 1, m_alphaSpeed = 0;
};

/// Turns the display object about the vertical axis with a constant acceleration.
class ObjectRotateElementTrack final : public ElementTrack {
public:
    explicit ObjectRotateElementTrack(const TrackContext& context)
        : ElementTrack(context), m_data(context.As<OBJECT_ROTATE_ELEMENTDATA>()) {}

protected:
    bool TryEffectLocation() override;
    bool UpdateCustom(float fDTime) override;
    void OnDestroy(bool toTargetState) override;

private:
    float Acceleration() const { return m_data._fRotateAcc * 2 * 360; }

    const OBJECT_ROTATE_ELEMENTDATA& m_data;
    bool m_isUsed = false;
    float m_curSpeed = 0, m_objectRotate = 0, m_objectTargetAngle = 0;  // degrees
};

/// Scales the body of the display object. A second such track on the same object ends at once.
class ObjectScaleElementTrack final : public ElementTrack {
public:
    explicit ObjectScaleElementTrack(const TrackContext& context)
        : ElementTrack(context), m_scaleData(context.As<OBJECT_SCALE_ELEMENTDATA>()) {}

protected:
    bool TryEffectLocation() override;
    bool UpdateCustom(float fDTime) override;
    void OnDestroy(bool toTargetState) override;

private:
    // Both return the scale after this frame.
    float TweenNormalType(float fDTime) const;
    float TweenInOutType(float fDTime) const;
    /// The body while the track is scaling it, otherwise null.
    DynamicObject* ScaledBody() const;

    const OBJECT_SCALE_ELEMENTDATA& m_scaleData;
    DisplayClaim<ObjectScaleElementTrack> m_claim;
    float m_curScale = 1, m_startSpeed = 0, m_finishSpeed = 0;
    float m_hasRuntime = 0;
};

}  // namespace LightQz
