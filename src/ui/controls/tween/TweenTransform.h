#pragma once

#include <optional>

#include "ui/controls/tween/UITweener.h"
#include "ui/core/UISpace.h"

namespace LightQz {

/// Takes its node's position, rotation and local scale from one transform to another. Both may move meanwhile.
class TweenTransform : public UITweener {
public:
    static TweenTransform* Begin(runtime::Node& node, float duration, runtime::Transform* from, runtime::Transform* to);
    static TweenTransform* BeginNoFrom(runtime::Node& node, float duration, runtime::Transform* to) {
        return Begin(node, duration, nullptr, to);
    }
    static void Describe(runtime::TypeInfo<TweenTransform>& type);

    /// Without `from`, the tween starts where the node was in the first step.
    runtime::Ref<runtime::Transform> from, to;
    /// Make the node a child of `to` in the last step.
    bool parentWhenFinished = false;

protected:
    void OnUpdate(float factor, bool isFinished) override;

private:
    struct Pose {
        runtime::Vec3 position;
        runtime::Quat rotation;
        runtime::Vec3 scale;
    };
    static Pose PoseOf(const runtime::Transform& transform) {
        return {UISpace::PositionOf(transform), transform.Rotation(), transform.LocalScale()};
    }

    std::optional<Pose> mOwnPose;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::TweenTransform>();
