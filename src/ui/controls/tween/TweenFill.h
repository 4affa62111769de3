#pragma once

#include "ui/controls/tween/ValueTween.h"

namespace LightQz {

/// Changes the fill amount of its node's sprite.
class TweenFill : public ValueTween<TweenFill, float> {
public:
    TweenFill() : ValueTween(1) {}
    static TweenFill* Begin(runtime::Node& node, float duration, float target);
    float value();
    void Setvalue(float value);
    static void Describe(runtime::TypeInfo<TweenFill>& type);
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::TweenFill>();
