#pragma once

#include "ui/controls/tween/ValueTween.h"

namespace LightQz {

class UIRect;

/// Moves its node. In local space, an anchored rectangle is moved through its anchors, by whole pixels.
class TweenPosition : public ValueTween<TweenPosition, runtime::Vec3> {
public:
    TweenPosition() : ValueTween({}) {}
    static TweenPosition* Begin(runtime::Node& node, float duration, runtime::Vec3 target);
    runtime::Vec3 value();
    void Setvalue(runtime::Vec3 value);
    static void Describe(runtime::TypeInfo<TweenPosition>& type);
    static TweenPosition* BeginWorldSpace(runtime::Node& node, float duration, runtime::Vec3 target, bool worldSpace);
    /// Moves a node as Setvalue does. `rect` is the node's rectangle, or null.
    static void Place(runtime::Transform& transform, UIRect* rect, runtime::Vec3 position, bool worldSpace);
    /// Looks up the node's rectangle. Lua may call it again.
    void Wake() override;

    bool worldSpace = false;

protected:
    void OnUpdate(float factor, bool isFinished) override;

private:
    runtime::Ref<UIRect> mRect;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::TweenPosition>();
