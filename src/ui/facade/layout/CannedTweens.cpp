#include "ui/facade/layout/CannedTweens.h"

#include "ui/controls/drag/UIDragDropRoot.h"
#include "ui/controls/tween/TweenAlpha.h"
#include "ui/controls/tween/TweenPosition.h"
#include "ui/controls/tween/TweenScale.h"
#include "ui/core/UISpace.h"
#include "ui/core/WgtTools.h"
#include "ui/facade/UIResFacade.h"
#include "ui/facade/UIUtilsFacade.h"

namespace luaBridge::CannedTweens {

using namespace LightQz;
using namespace runtime;
using Easing = UIEnum::eUITweenerMethod;

namespace {

constexpr float kFlySeconds = 0.8f;
constexpr Vec3 kUnitScale{1, 1, 1};

/// Completes the setup of a tween. `Begin` gives null for a node that is being destroyed.
void Configure(UITweener* tween, Easing method, float delay, EventCallback onFinished = {}) {
    if (tween != nullptr) {
        tween->method = method;
        tween->delay = delay;
        if (onFinished) {
            tween->SetOnFinished(std::move(onFinished));
        }
    }
}

TweenPosition* BeginFlight(Node& node, float seconds, Vec3 to) {
    return TweenPosition::BeginWorldSpace(node, seconds, to, true);
}

EventCallback Destroying(Node& node) {
    return [flying = Ref<Node>(&node)](int32_t) { Destroy(flying.Get()); };
}

/// Returns null for a hidden node. Its copy would never move, and so never be destroyed.
Node* CopyForFlight(Node& original) {
    if (!original.Active()) {
        return nullptr;
    }
    Node& copy = *WgtTools::AddChildTemplate(&UIDragDropRoot::root->GetNode(), &original, -1);
    UISpace::MoveTo(copy.Transform(), UISpace::PositionOf(original.Transform()));
    copy.Transform().SetLocalRotation(original.Transform().LocalRotation());
    copy.Transform().SetLocalScale(original.Transform().LocalScale());
    return &copy;
}

void FlyAway(Node& copy, const Node* target, float delay) {
    if (target == nullptr) {  // The view of the target was closed in the meantime.
        Destroy(&copy);
        return;
    }
    Configure(BeginFlight(copy, 1, UISpace::PositionOf(target->Transform())), Easing::eEaseOut, delay,
              Destroying(copy));
    Configure(TweenAlpha::Begin(copy, 0.9f, 0.1f), Easing::eEaseOut, delay);
    Configure(TweenScale::Begin(copy, 0.9f, kUnitScale * 0.8f), Easing::eEaseOut, delay);
}

}  // namespace

void FlyToPosTween(Node& node, int32_t findId, Vec3 to) {
    node.SetParent(&UIDragDropRoot::root->GetNode(), Keep::World);
    WgtTools::MarkParentAsChanged(&node);
    UIUtilsFacade::ResetTransform(node.Transform(), false);
    UISpace::MoveTo(node.Transform(), {});
    Configure(BeginFlight(node, kFlySeconds, to), Easing::eEaseInOut, 0, [findId, flown = Ref<Node>(&node)](int32_t) {
        UIResFacade::DestroyObject(findId);
        Destroy(flown.Get());  // Unless it is the root of the instance, it has left the instance's tree.
    });
}

void FlyToPosTweenClone(Node& node, const Node& target) {
    if (Node* copy = CopyForFlight(node)) {
        Configure(BeginFlight(*copy, kFlySeconds, UISpace::PositionOf(target.Transform())), Easing::eEaseInOut, 0,
                  Destroying(*copy));
    }
}

void FlyToPosTweenArrClone(std::span<Node* const> nodes, Node& target) {
    const auto secondsFor = [](std::size_t index) { return 0.5f + 0.1f * static_cast<float>(index); };
    const float delay = secondsFor(nodes.size());
    for (std::size_t i = 0; i < nodes.size(); ++i) {
        if (const Ref<Node> copy = CopyForFlight(*nodes[i])) {
            Configure(BeginFlight(*copy, secondsFor(i), {}), Easing::eEaseIn, 0,
                      [copy, goal = Ref<Node>(&target), delay](int32_t) { FlyAway(*copy, goal.Get(), delay); });
        }
    }
}

void ShakeGo(Node& node, float time) {
    // A tween without a duration does not report its end, so the node would stay enlarged.
    const Vec3 enlarged = time > 0 ? kUnitScale * 1.3f : kUnitScale;
    Configure(TweenScale::Begin(node, 0.2f * time, enlarged), Easing::eLinear, 0,
              [shaken = Ref<Node>(&node), time](int32_t) {
                  Configure(TweenScale::Begin(*shaken, 0.8f * time, kUnitScale), Easing::eBounceIn, 0);
              });
}

}  // namespace luaBridge::CannedTweens
