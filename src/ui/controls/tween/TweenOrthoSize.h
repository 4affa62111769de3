#pragma once

#include "ui/controls/tween/ValueTween.h"

namespace LightQz {

/// Changes the orthographic size of its node's camera.
class TweenOrthoSize : public ValueTween<TweenOrthoSize, float> {
public:
    TweenOrthoSize() : ValueTween(1) {}
    static TweenOrthoSize* Begin(runtime::Node& node, float duration, float target);
    float value();
    void Setvalue(float value);
    static void Describe(runtime::TypeInfo<TweenOrthoSize>& type);
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::TweenOrthoSize>();
