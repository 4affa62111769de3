#include "ui/controls/scroll/SpringPanel.h"

#include "runtime/core/Scope.h"
#include "ui/controls/scroll/UIScrollView.h"
#include "ui/core/WgtMath.h"
#include "ui/core/panel/RealTime.h"
#include "ui/core/panel/UIPanel.h"

template const runtime::Type& runtime::TypeOf<LightQz::SpringPanel>();

namespace LightQz {

using namespace runtime;

static const Described<SpringPanel> describedSpringPanel;

void SpringPanel::Describe(TypeInfo<SpringPanel>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Internal.SpringPanel")
        .Base<StreamDataBehaviour>()
        .Field("target", &SpringPanel::target)
        .Field("strength", &SpringPanel::strength)
        .Message("AdvanceTowardsPosition", &SpringPanel::AdvanceTowardsPosition);
}

SpringPanel* SpringPanel::Begin(Node& node, Vec3 position, float strength) {
    auto* spring = node.GetOrAdd<SpringPanel>();
    spring->target = position;
    spring->strength = strength;
    spring->onFinished = nullptr;
    spring->m_parent = node.Parent();
    spring->m_position = node.Transform().LocalPosition();
    spring->SetEnabled(true);
    return spring;
}

void SpringPanel::Resume() {
    const Vec3 moved = Transform().LocalPosition() - m_position;
    if (Length(moved) < 1) {  // A press rounds the position.
        SetEnabled(true);
    }
}

void SpringPanel::AdvanceTowardsPosition() {
    const Vec3 before = Transform().LocalPosition();
    if (Node* parent = GetNode().Parent(); m_parent != parent) {
        if (m_parent) {  // The panel has been moved to another parent, which must not scroll it.
            target += before - m_position;
        }
        m_parent = parent;
    }
    const float deltaTime = RealTime::deltaTime();
    Vec3 after = WgtMath::SpringLerpVec3(before, target, strength, deltaTime);
    // Far from the origin, the last steps are smaller than a float can represent, and the spring would never arrive.
    const bool isStuck = after == before && WgtMath::SpringLerpStrength(strength, deltaTime) > 0;
    // The negation also ends the way to a target that is not a number.
    const bool hasArrived = !(Dot(after - target, after - target) >= 0.01f) || isStuck;
    if (hasArrived) {
        after = target;
        SetEnabled(false);
    }
    if (auto* panel = GetNode().Get<UIPanel>()) {
        panel->ScrollTo(after);
    }
    m_position = Transform().LocalPosition();
    if (hasArrived) {
        target = m_position;  // A view would start the spring again and again for a target that is not a number.
    }
    if (auto* view = GetNode().Get<UIScrollView>()) {
        view->UpdateScrollbars(false);
    }
    if (hasArrived && onFinished) {
        const ScopedAssign announcing(current, this);
        onFinished(SelectCallbackId(s_DicFinish, &GetNode()));
    }
}

}  // namespace LightQz
