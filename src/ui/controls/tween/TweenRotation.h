#pragma once

#include "ui/controls/tween/UITweener.h"

namespace LightQz {

/// Changes the local rotation of its node.
class TweenRotation : public UITweener {
public:
    static TweenRotation* Begin(runtime::Node& node, float duration, runtime::Quat target);
    runtime::Quat value() const { return Transform().LocalRotation(); }
    void Setvalue(runtime::Quat value) { Transform().SetLocalRotation(value); }
    void SetStartToCurrentValue() override { from = runtime::ToEuler(value()); }
    void SetEndToCurrentValue() override { to = runtime::ToEuler(value()); }
    void SetCurrentValueToStart() { Setvalue(runtime::FromEuler(from)); }
    void SetCurrentValueToEnd() { Setvalue(runtime::FromEuler(to)); }
    static void Describe(runtime::TypeInfo<TweenRotation>& type);

    /// Euler angles in degrees.
    runtime::Vec3 from, to;
    /// Turn along the shortest arc instead of interpolating each angle.
    bool quaternionLerp = false;

protected:
    void OnUpdate(float factor, bool isFinished) override;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::TweenRotation>();
