#pragma once

#include "ui/controls/tween/ValueTween.h"

namespace LightQz {
class UIRect;
}

namespace ZUroz {

/// Moves its node along a quadratic Bezier curve. UI data sets it up, and it plays like any tween. In local space, an
/// anchored rectangle is moved through its anchors, by whole pixels.
class TweenBezier : public LightQz::ValueTween<TweenBezier, runtime::Vec3> {
public:
    TweenBezier() : ValueTween({}) {}
    runtime::Vec3 value();
    void Setvalue(runtime::Vec3 value);
    static void Describe(runtime::TypeInfo<TweenBezier>& type);

    runtime::Vec3 controlPoint;
    bool worldSpace = false;

protected:
    void Wake() override;
    void OnUpdate(float factor, bool isFinished) override;

private:
    runtime::Ref<LightQz::UIRect> mRect;
};

}  // namespace ZUroz
