// The hit test, which finds the node under a screen point.

#include <limits>
#include <span>

#include "components/collision/Collider2DQuick.h"
#include "components/collision/ColliderManager.h"
#include "components/collision/UPhysics.h"
#include "kernel/config/GlobalConfig.h"
#include "runtime/core/Scope.h"
#include "runtime/graphics/Camera.h"
#include "runtime/physics/Collider.h"
#include "runtime/physics/Collider2D.h"
#include "runtime/screen/ScreenCanvas.h"
#include "runtime/screen/ScreenImage.h"
#include "ui/core/UIWidget.h"
#include "ui/core/WgtTools.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/input/UICameraState.h"

namespace LightQz {
namespace {

/// Whether the node is shown and accepts a hit at the point.
bool AcceptsHit(const runtime::Node& node, runtime::Vec3 point) {
    if (const auto* widget = node.Get<UIWidget>()) {
        return (widget->isVisible() || widget->isBlankWidgeNode) && (!widget->hitCheck || widget->hitCheck(point));
    }
    const auto* rect = node.GetAbove<UIRect>();
    return rect == nullptr || rect->finalAlpha >= UIWidget::kMinVisibleAlpha;
}

/// The greater depth wins. After a radius query, ties go to a priority collider and then to the nearer one.
bool ComesBefore(const UIDepthEntry& a, const UIDepthEntry& b) {
    if (a.depth != b.depth || !GlobalConfig::s_bOpenSpeCamreaRay) {
        return a.depth > b.depth;
    }
    return a.isPriortyCollider != b.isPriortyCollider ? a.isPriortyCollider : a.colliderRadius < b.colliderRadius;
}

/// Fills `hits` with the candidates that can be hit, the best first. Equal ones keep their order.
void RankCandidates(std::span<Collider2DQuick*> candidates, runtime::Vec3 point, uint32_t mask,
                    std::vector<UIDepthEntry>& hits) {
    for (const Collider2DQuick* collider : candidates) {
        runtime::Node& node = collider->GetNode();
        if (!AcceptsHit(node, point) || !UICamera::LayerIsEquail(mask, node) || !UICamera::IsVisible(point, node)) {
            continue;
        }
        UIDepthEntry entry{WgtTools::CalculateRaycastDepth(&node),
                           &node,
                           node.Get<UIWidget>(),
                           collider->colliderRadius,
                           collider->isPriortyCollider,
                           collider->isThrough};
        if (entry.depth != std::numeric_limits<int32_t>::max()) {
            const auto position = std::upper_bound(hits.begin(), hits.end(), entry, ComesBefore);
            hits.insert(position, std::move(entry));
        }
    }
}

/// Widgets that the previous hit test found stay in the log for one more, so that they learn that the pointer left.
void ResetForceRayHit() {
    auto& log = UICameraState::Get().s_logHitWidges;
    std::erase_if(log, [](const UICameraState::ForcedHit& hit) { return !hit.isOver; });
    for (UICameraState::ForcedHit& hit : log) {
        hit.isOver = false;
    }
}

/// Sends hover events to the widgets with `isForceRayHit`, even if another node covers them.
void JudgeForceRayHit(const std::vector<UIDepthEntry>& hits) {
    UICameraState& state = UICameraState::Get();
    auto& log = state.s_logHitWidges;
    for (const UIDepthEntry& hit : hits) {
        if (!hit.uiWidget || !hit.uiWidget->isForceRayHit) {
            continue;
        }
        const auto found = std::ranges::find(log, hit.uiWidget, &UICameraState::ForcedHit::widget);
        if (found != log.end()) {
            found->isOver = true;
        } else {
            log.push_back({hit.uiWidget, true});
        }
    }
    for (std::size_t i = 0; i < log.size(); ++i) {  // A receiver may run another hit test.
        if (log[i].widget && state.mRayHitObject != &log[i].widget->GetNode()) {
            UICamera::Notify(&log[i].widget->GetNode(), "OnHover", log[i].isOver);
        }
    }
}

/// Returns the best of several candidates, or null, and collects the nodes that the hit passes through to.
runtime::Node* ChooseHit(std::span<Collider2DQuick*> candidates, runtime::Vec3 point, uint32_t mask) {
    // The buffer is taken out of the shared state, because a receiver of a forced hit may run another hit test.
    UICameraState& state = UICameraState::Get();
    std::vector<UIDepthEntry> hits = std::move(state.mHits);
    const runtime::ScopeExit giveBack([&] {
        hits.clear();
        state.mHits = std::move(hits);
    });
    RankCandidates(candidates, point, mask, hits);
    JudgeForceRayHit(hits);
    std::erase_if(hits, [](const UIDepthEntry& hit) { return !hit.go; });

    for (std::size_t i = 1; i < hits.size() && hits[i - 1].isThrough; ++i) {
        state.s_throughCtrl.push_back(hits[i].go);
    }
    return hits.empty() ? nullptr : hits.front().go.Get();
}

runtime::Node* HitThroughCamera(const runtime::Camera& camera, uint32_t mask, runtime::Vec2 screenPoint) {
    const runtime::Vec3 view = camera.ScreenToViewport({screenPoint.x, screenPoint.y, 0});
    if (!(view.x >= 0 && view.x <= 1 && view.y >= 0 && view.y <= 1)) {
        return nullptr;
    }
    const runtime::Ray ray = camera.ScreenRay(screenPoint);
    float distance = 0;
    if (!runtime::Hit(ray, runtime::Plane({0, 0, -1}, 0), distance) || distance <= 0) {
        return nullptr;
    }
    const runtime::Vec3 point = UICamera::lastWorldPosition = ray.At(distance);

    // The buffer has room for all colliders, since any of them may be the topmost. It is taken out of the shared state,
    // because a hit check may run another hit test.
    UICameraState& state = UICameraState::Get();
    std::vector<Collider2DQuick*> found = std::move(state.mOverlapExt);
    const runtime::ScopeExit giveBack([&] { state.mOverlapExt = std::move(found); });
    found.resize(ColliderManager::s_quick2DCld().Size());
    const runtime::Vec2 flat{point.x, point.y};
    const auto layers = static_cast<int32_t>(mask);
    const int32_t count = GlobalConfig::s_bOpenSpeCamreaRay
                              ? UPhysics::OverlapCycleSqrDistance(flat, UICamera::s_touchFoucsRadius, found, layers)
                              : UPhysics::OverlapPointNonAlloc(flat, found, layers);
    if (count == 1) {
        runtime::Node& node = found[0]->GetNode();
        const bool isHit =
            AcceptsHit(node, point) && UICamera::LayerIsEquail(mask, node) && UICamera::IsVisible(point, node);
        return isHit ? &node : nullptr;
    }
    return count > 1 ? ChooseHit(std::span(found).first(count), point, mask) : nullptr;
}

}  // namespace

bool UICameraState::IsInForcedHitLog(const runtime::Node* node) const {
    return std::ranges::any_of(s_logHitWidges,
                               [node](const ForcedHit& hit) { return hit.widget && &hit.widget->GetNode() == node; });
}

void UICamera::Raycast(UICameraMouseOrTouch& touch) {
    UICameraState& state = UICameraState::Get();
    if (!_Raycast({touch.pos.x, touch.pos.y, 0})) {
        state.mRayHitObject = fallThrough ? fallThrough : state.mGenericHandler;
    }
    touch.last = std::exchange(touch.current, state.mRayHitObject);
    state.mLastPos = touch.pos;
}

bool UICamera::_Raycast(runtime::Vec3 screenPoint) {
    UICameraState& state = UICameraState::Get();
    ResetForceRayHit();
    state.s_throughCtrl.clear();
    // The loading screen and its dialogs are drawn over the UI, which must not be pressed through them.
    if (const runtime::ScreenImage* image = runtime::ScreenCanvas::ImageAt({screenPoint.x, screenPoint.y})) {
        state.mRayHitObject = &image->GetNode();
        return true;
    }
    for (std::size_t i = 0; i < list().size(); ++i) {  // A receiver of a forced hit may change the list.
        UICamera& eventCamera = *list()[i];
        const runtime::Camera* camera = eventCamera.cachedCamera();
        if (camera == nullptr || !eventCamera.GetNode().ActiveInTree()) {
            continue;
        }
        currentCamera = eventCamera.mCam;
        const uint32_t mask = camera->cullingMask & static_cast<uint32_t>(eventCamera.evtReceiverMask);
        if (runtime::Node* hit = HitThroughCamera(*camera, mask, {screenPoint.x, screenPoint.y})) {
            state.mRayHitObject = hit;
            return true;
        }
    }
    return false;
}

bool UICamera::IsVisible(runtime::Vec3 worldPoint, const runtime::Node& node) {
    for (UIPanel* panel = node.GetAbove<UIPanel>(); panel != nullptr; panel = panel->parentPanel()) {
        if (!panel->IsVisibleWorldPos(worldPoint)) {
            return false;
        }
    }
    return true;
}

runtime::Switchable* UICamera::FindCollider(const runtime::Node& node) {
    if (auto* quick = GlobalConfig::s_bUIUseSelfBoxCollider ? node.Get<Collider2DQuick>() : nullptr) {
        return quick;
    }
    if (auto* collider = node.Get<runtime::Collider>()) {
        return collider;
    }
    return node.Get<runtime::Collider2D>();
}

bool UICamera::HasCollider(const runtime::Node* node) {
    const runtime::Switchable* collider = node != nullptr ? FindCollider(*node) : nullptr;
    return collider != nullptr && collider->Enabled();
}

}  // namespace LightQz
