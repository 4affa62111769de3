#pragma once

#include "ui/controls/button/UIButtonMotion.h"

namespace LightQz {

/// Shifts a transform while its node is hovered or pressed.
class UIButtonOffset : public UIButtonMotion {
public:
    UIButtonOffset() { pressed = {2, -2, 0}; }
    void OnDragOver();
    void OnDragOut();
    static void Describe(runtime::TypeInfo<UIButtonOffset>& type);

private:
    void RememberRestPose(const runtime::Transform& target) override { mPos = target.LocalPosition(); }
    UITweener* BeginTween(runtime::Node& target, runtime::Vec3 change) override;
    void StopTween(runtime::Node& target) override;

    runtime::Vec3 mPos;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIButtonOffset>();
