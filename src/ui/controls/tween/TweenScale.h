#pragma once

#include "ui/controls/tween/ValueTween.h"

namespace LightQz {

/// Changes the local scale of its node.
class TweenScale : public ValueTween<TweenScale, runtime::Vec3> {
public:
    TweenScale() : ValueTween({1, 1, 1}) {}
    static TweenScale* Begin(runtime::Node& node, float duration, runtime::Vec3 target);
    runtime::Vec3 value();
    void Setvalue(runtime::Vec3 value);
    static void Describe(runtime::TypeInfo<TweenScale>& type);

    bool updateTable = false;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::TweenScale>();
