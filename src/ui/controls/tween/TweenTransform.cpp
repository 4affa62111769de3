/*
 * Blends a node's pose between two transforms that are read again in every step, so the path
 * follows them if they move. Without a target transform, a step changes nothing.
 */
#include "ui/controls/tween/TweenTransform.h"

#include "ui/core/UISpace.h"
#include "ui/core/WgtTools.h"

template const runtime::Type& runtime::TypeOf<LightQz::TweenTransform>();

namespace LightQz {

static const runtime::Described<TweenTransform> describedTweenTransform;

void TweenTransform::Describe(runtime::TypeInfo<TweenTransform>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Tweening.TweenTransform")
        .Base<UITweener>()
        .Field("from", &TweenTransform::from)
        .Field("to", &TweenTransform::to)
        .Field("parentWhenFinished", &TweenTransform::parentWhenFinished);
}

TweenTransform* TweenTransform::Begin(runtime::Node& node, float duration, runtime::Transform* from,
                                      runtime::Transform* to) {
    auto* tween = UITweener::Begin<TweenTransform>(node, duration);
    if (tween != nullptr) {
        tween->from = from;
        tween->to = to;
        // Begin can get a tween that has run before. Its old pose would make the node jump back to
        // where that run began.
        tween->mOwnPose.reset();
        tween->FinishIfInstant();
    }
    return tween;
}

void TweenTransform::OnUpdate(float factor, bool isFinished) {
    if (!to) {
        return;
    }
    runtime::Transform& transform = Transform();
    if (!mOwnPose) {
        // Kept from the first step on, because later steps move the node and its current pose is
        // no longer the start.
        mOwnPose = PoseOf(transform);
    }
    const Pose start = from ? PoseOf(*from) : *mOwnPose;
    const Pose end = PoseOf(*to);
    UISpace::MoveTo(transform, start.position * (1 - factor) + end.position * factor);
    transform.SetLocalScale(start.scale * (1 - factor) + end.scale * factor);
    transform.SetRotation(runtime::Slerp(start.rotation, end.rotation, factor));
    // Looping and ping-pong tweens pass false for isFinished, so they do not change the parent.
    if (parentWhenFinished && isFinished) {
        UISpace::SetParent(GetNode(), &to->GetNode());
        WgtTools::MarkParentAsChanged(&GetNode());
    }
}

}  // namespace LightQz
