#pragma once

#include "ui/controls/button/UIButtonMotion.h"

namespace LightQz {

/// Turns a transform while its node is hovered or pressed.
class UIButtonRotation : public UIButtonMotion {
public:
    static void Describe(runtime::TypeInfo<UIButtonRotation>& type);

private:
    void RememberRestPose(const runtime::Transform& target) override { mRot = target.LocalRotation(); }
    UITweener* BeginTween(runtime::Node& target, runtime::Vec3 change) override;
    void StopTween(runtime::Node& target) override;

    runtime::Quat mRot = runtime::kNoRotation;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIButtonRotation>();
