#pragma once

#include "ui/controls/tween/ValueTween.h"

namespace LightQz {

/// Changes the field of view of its node's camera.
class TweenFOV : public ValueTween<TweenFOV, float> {
public:
    TweenFOV() : ValueTween(1) {}
    static TweenFOV* Begin(runtime::Node& node, float duration, float target);
    float value();
    void Setvalue(float value);
    static void Describe(runtime::TypeInfo<TweenFOV>& type);
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::TweenFOV>();
