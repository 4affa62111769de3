#pragma once

#include "runtime/scene/Node.h"
#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

class UITweener;

/// Base of `UIButtonOffset` and `UIButtonRotation`, which tween a transform away from its rest pose while their node is
/// hovered or pressed.
class UIButtonMotion : public StreamDataBehaviour {
public:
    // The messages of the event camera.
    void OnHover(bool isOver);
    void OnPress(bool isPressed);
    void OnSelect(bool isSelected);

    void Start() override;
    static void Describe(runtime::TypeInfo<UIButtonMotion>& type);

    /// The default is the own transform.
    runtime::Ref<runtime::Transform> tweenTarget;
    /// Relative to the rest pose: an offset, or Euler angles.
    runtime::Vec3 hover, pressed;
    float duration = 0.2f;

protected:
    void OnEnable() override;
    void OnDisable() override;
    /// Starts a tween to the rest pose changed by `change`.
    void MoveTo(runtime::Vec3 change);

    virtual void RememberRestPose(const runtime::Transform& target) = 0;
    virtual UITweener* BeginTween(runtime::Node& target, runtime::Vec3 change) = 0;
    /// Stops the target's tween, if it has one, at the rest pose.
    virtual void StopTween(runtime::Node& target) = 0;

    bool mPressed = false;

private:
    bool mStarted = false;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIButtonMotion>();
