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

    /// Lays out the table above the node after every step. It is cleared if there is no table.
    bool updateTable = false;

protected:
    void OnUpdate(float factor, bool isFinished) override;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::TweenScale>();
