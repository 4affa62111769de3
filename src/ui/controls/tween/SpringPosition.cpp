#include "ui/controls/tween/SpringPosition.h"

#include "runtime/core/Scope.h"
#include "ui/controls/scroll/UIScrollView.h"
#include "ui/core/UISpace.h"
#include "ui/core/WgtMath.h"
#include "ui/core/panel/RealTime.h"

template const runtime::Type& runtime::TypeOf<LightQz::SpringPosition>();

namespace LightQz {

static const runtime::Described<SpringPosition> describedSpringPosition;

void SpringPosition::Describe(runtime::TypeInfo<SpringPosition>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Tweening.SpringPosition")
        .Base<StreamDataBehaviour>()
        .Field("target", &SpringPosition::target)
        .Field("strength", &SpringPosition::strength)
        .Field("worldSpace", &SpringPosition::worldSpace)
        .Field("ignoreTimeScale", &SpringPosition::ignoreTimeScale)
        .Field("updateScrollView", &SpringPosition::updateScrollView)
        .Field("evtReceiver", &SpringPosition::evtReceiver)
        .Field("callWhenFinished", &SpringPosition::callWhenFinished);
}

SpringPosition* SpringPosition::Begin(runtime::Node& node, runtime::Vec3 position, float strength) {
    auto* spring = node.GetOrAdd<SpringPosition>();
    spring->target = position;
    spring->strength = strength;
    spring->onFinished = nullptr;
    if (!spring->Enabled()) {
        spring->mThreshold = 0;
        spring->SetEnabled(true);
    }
    return spring;
}

void SpringPosition::SetAtRest(bool isAtRest) {
    if (isAtRest) {
        mPosition = Transform().LocalPosition();
        MoveTo(target);
    } else {
        Transform().SetLocalPosition(mPosition);
    }
}

void SpringPosition::Start() {
    mSv = updateScrollView ? GetNode().GetAbove<UIScrollView>(true) : nullptr;
}

void SpringPosition::Update() {
    const float delta = ignoreTimeScale ? RealTime::deltaTime() : runtime::Time::Delta();
    const float squaredDistance = SquaredDistance();
    if (mThreshold == 0) {
        mThreshold = squaredDistance * 0.001f;
    }
    bool hasArrived = squaredDistance <= mThreshold;
    if (!hasArrived) {
        MoveTo(WgtMath::SpringLerpVec3(CurrentPosition(), target, strength, delta));
        // Far from the origin, the last steps are smaller than a float can represent, and the spring would never
        // arrive.
        hasArrived = SquaredDistance() >= squaredDistance && WgtMath::SpringLerpStrength(strength, delta) > 0;
    }
    if (hasArrived) {
        MoveTo(target);
        SetEnabled(false);  // This comes first, so that a listener can start the spring again.
        NotifyListeners();
    }
    if (mSv) {
        mSv->UpdateScrollbarsLater();
    }
}

runtime::Vec3 SpringPosition::CurrentPosition() const {
    return worldSpace ? UISpace::PositionOf(Transform()) : Transform().LocalPosition();
}

float SpringPosition::SquaredDistance() const {
    const runtime::Vec3 way = target - CurrentPosition();
    return runtime::Dot(way, way);
}

void SpringPosition::MoveTo(runtime::Vec3 position) {
    if (worldSpace) {
        UISpace::MoveTo(Transform(), position);
    } else {
        Transform().SetLocalPosition(position);
    }
}

void SpringPosition::NotifyListeners() {
    const runtime::ScopedAssign announcing(current, this);
    if (onFinished) {
        onFinished();
    }
    if (evtReceiver && !callWhenFinished.empty()) {
        evtReceiver->Send(callWhenFinished, this);
    }
}

}  // namespace LightQz
