#pragma once

#include "runtime/scene/Node.h"
#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

/// Scales a transform while its node is pressed. Even a short tap plays the whole way to the pressed scale before the
/// transform returns.
class UIButtonScale : public StreamDataBehaviour {
public:
    void OnPress(bool isPressed);
    void Start() override;
    void LateUpdate() override;
    void OnFocus(bool hasFocus) override;
    static void Describe(runtime::TypeInfo<UIButtonScale>& type);

    /// The default is the own transform.
    runtime::Ref<runtime::Transform> tweenTarget;
    /// Factors of the rest scale. `hover` applies after a release, for as long as the node is still hovered.
    runtime::Vec3 hover{1.1f, 1.1f, 1.1f}, pressed{1.05f, 1.05f, 1.05f};
    float duration = 0.2f;

protected:
    void OnDisable() override;

private:
    enum class EffectState { Idle, Pressing, Held, Releasing, Hovered };

    runtime::Vec3 ReleasedScale() const;
    void ScaleTo(runtime::Vec3 scale, float seconds);

    /// The rest scale.
    runtime::Vec3 mScale{1, 1, 1};
    /// The scaled time at which the current tween ends.
    double mEndTime = 0;
    EffectState m_EffectState = EffectState::Idle;
    bool mStarted = false;
    bool mPressed = true;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIButtonScale>();
