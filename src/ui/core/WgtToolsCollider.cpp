// The tools that fit box colliders to widgets.

#include "components/collision/Collider2DQuick.h"
#include "kernel/config/GlobalConfig.h"
#include "runtime/physics/Collider.h"
#include "runtime/physics/Collider2D.h"
#include "ui/core/UIWidget.h"
#include "ui/core/WgtMath.h"
#include "ui/core/WgtTools.h"
#include "ui/input/UICamera.h"

namespace LightQz {
namespace {

// Fits box colliders to what a node shows, and adds a box where there is none.
// AddWidgetColliderConsider first makes sure of a collider and then continues in
// UpdateWidgetColliderConsider, which picks one box and passes it to the matching fitting
// function. The area is taken from the local corners of the node's own widget, with corners 0 and
// 2 as opposite ends, or else from the widgets below it. Quick boxes take part only while
// GlobalConfig::s_bUIUseSelfBoxCollider is set.
runtime::Bounds ColliderArea(const runtime::Node& node, bool considerInactive) {
    if (auto* widget = node.Get<UIWidget>()) {
        const Quad corners = widget->GetLocalCorners();
        return runtime::Bounds::FromMinMax(corners[0], corners[2]);
    }
    return WgtMath::CalculateRelativeWidgetBoundConsider(&node.Transform(), considerInactive);
}

template <class Box>
void FitBox2D(Box* box, bool considerInactive) {
    // UpdateWidgetColliderConsider relies on this test, since it passes on its last lookup without
    // checking it.
    if (box != nullptr) {
        const runtime::Bounds area = ColliderArea(box->GetNode(), considerInactive);
        box->offset = {area.center.x, area.center.y};
        box->size = {area.Size().x, area.Size().y};
    }
}

BoxCollider2DQuick* QuickBoxInUse(const runtime::Node& node) {
    return GlobalConfig::s_bUIUseSelfBoxCollider ? node.Get<BoxCollider2DQuick>() : nullptr;
}

/// Adds the kind of box that the event camera of the node's layer can hit.
void AddBoxForEvents(runtime::Node& node) {
    const UICamera* events = UICamera::FindCameraForLayer(node.Layer());
    const bool in2D = events != nullptr && (events->eventType == UIEnum::eUICameraEventType::eWorld_2D ||
                                            events->eventType == UIEnum::eUICameraEventType::eUI_2D);
    // Without an event camera for the layer, in2D is false and the node gets the 3D box.
    if (!in2D) {
        node.Add<runtime::BoxCollider>()->isTrigger = true;
    } else if (GlobalConfig::s_bUIUseSelfBoxCollider) {
        node.Add<BoxCollider2DQuick>();
    } else {
        node.Add<runtime::BoxCollider2D>()->isTrigger = true;
    }
}

}  // namespace

void WgtTools::AddWidgetColliderConsider(runtime::Node* node, bool considerInactive) {
    if (node == nullptr) {
        return;
    }
    if (QuickBoxInUse(*node) == nullptr && node->Get<runtime::BoxCollider>() == nullptr) {
        // A BoxCollider was ruled out above, so this is a collider of another kind. It is kept and
        // not fitted.
        if (node->Get<runtime::Collider>() != nullptr) {
            return;
        }
        if (node->Get<runtime::BoxCollider2D>() == nullptr) {
            AddBoxForEvents(*node);
            if (auto* widget = node->Get<UIWidget>()) {
                // Set only for a box that was added here; with a box that already existed, the
                // widget keeps its own setting.
                widget->autoResizeBoxCollider = true;
            }
        }
    }
    UpdateWidgetColliderConsider(node, considerInactive);
}

void WgtTools::UpdateWidgetColliderConsider(runtime::Node* node, bool considerInactive) {
    if (node == nullptr) {
        return;
    }
    // The first match wins: quick box, then 3D box, then 2D box. Other boxes on the same node stay
    // unchanged.
    if (BoxCollider2DQuick* quick = QuickBoxInUse(*node)) {
        UpdateWidgetBoxCollider2DQuick(quick, considerInactive);
    } else if (auto* box = node->Get<runtime::BoxCollider>()) {
        UpdateWidgetColliderBox(box, considerInactive);
    } else {
        UpdateWidgetColliderBox2D(node->Get<runtime::BoxCollider2D>(), considerInactive);
    }
}

void WgtTools::UpdateWidgetBoxCollider2DQuick(BoxCollider2DQuick* box, bool considerInactive) {
    FitBox2D(box, considerInactive);
}

void WgtTools::UpdateWidgetColliderBox2D(runtime::BoxCollider2D* box, bool considerInactive) {
    FitBox2D(box, considerInactive);
}

void WgtTools::UpdateWidgetColliderBox(runtime::BoxCollider* box, bool considerInactive) {
    if (box == nullptr) {
        return;
    }
    runtime::Bounds area = ColliderArea(box->GetNode(), considerInactive);
    auto* widget = box->GetNode().Get<UIWidget>();
    // A widget that draws only part of itself gets a box around that part. Drawing dimensions of
    // (-50, -20, 0, 20) give the centre (-25, 0) and the size (50, 40).
    if (widget != nullptr && widget->drawRegion() != runtime::Vec4{0, 0, 1, 1}) {
        const runtime::Vec4 drawn = widget->GetDrawingDimensions();
        area = runtime::Bounds::FromMinMax({drawn.x, drawn.y, 0}, {drawn.z, drawn.w, 0});
    }
    box->center = area.center;
    box->size = {area.Size().x, area.Size().y, 0};
}

}  // namespace LightQz
