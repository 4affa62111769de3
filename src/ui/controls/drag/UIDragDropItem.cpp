#include "ui/controls/drag/UIDragDropItem.h"

#include <algorithm>

#include "components/collision/Collider2DQuick.h"
#include "kernel/config/GlobalConfig.h"
#include "runtime/physics/Collider.h"
#include "runtime/physics/Collider2D.h"
#include "runtime/scene/Routine.h"
#include "ui/controls/button/UIButton.h"
#include "ui/controls/drag/UIDragDropContainer.h"
#include "ui/controls/drag/UIDragDropRoot.h"
#include "ui/controls/grid/UIGrid.h"
#include "ui/controls/grid/UITable.h"
#include "ui/controls/scroll/UIDragScrollView.h"
#include "ui/controls/tween/SpringPosition.h"
#include "ui/controls/tween/TweenPosition.h"
#include "ui/core/UISpace.h"
#include "ui/core/WgtTools.h"
#include "ui/core/panel/UIRoot.h"
#include "ui/input/UICamera.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIDragDropItem>();

namespace LightQz {

static const runtime::Described<UIDragDropItem> describedUIDragDropItem;

namespace {

template <class T>
T* FindAtOrAbove(const runtime::Node* node) {
    return node != nullptr ? node->GetAbove<T>(true) : nullptr;
}

/// Returns whether the component exists.
bool SetEnabledIfPresent(runtime::Switchable* component, bool enabled) {
    if (component != nullptr) {
        component->SetEnabled(enabled);
    }
    return component != nullptr;
}

void ResetLocalZ(runtime::Transform& transform) {
    const runtime::Vec3 position = transform.LocalPosition();
    transform.SetLocalPosition({position.x, position.y, 0});
}

}  // namespace

void UIDragDropItem::Describe(runtime::TypeInfo<UIDragDropItem>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIDragDropItem")
        .Base<StreamDataBehaviour>()
        .Field("restriction", &UIDragDropItem::restriction)
        .Field("cloneOnDrag", &UIDragDropItem::cloneOnDrag)
        .Field("pressAndHoldDelay", &UIDragDropItem::pressAndHoldDelay)
        .Field("interactable", &UIDragDropItem::interactable)
        .Message("OnPress", &UIDragDropItem::OnPress)
        .Message("OnDragStart", &UIDragDropItem::OnDragStart)
        .Message("OnDrag", &UIDragDropItem::OnDrag)
        .Message("OnDragEnd", &UIDragDropItem::OnDragEnd)
        .Message("StartDragging", &UIDragDropItem::StartDragging)
        .Message("StopDragging", &UIDragDropItem::StopDragging)
        .Message("EnableDragScrollView", &UIDragDropItem::EnableDragScrollView);
}

const std::vector<runtime::Ref<UIDragDropItem>>& UIDragDropItem::draggedItems() {
    std::erase(s_draggedItems, nullptr);
    return s_draggedItems;
}

void UIDragDropItem::Start() {
    mButton = GetNode().Get<UIButton>();
    mDragScrollView = GetNode().Get<UIDragScrollView>();
}

void UIDragDropItem::Update() {
    if (IsHoldComplete()) {
        StartDragging();
    }
}

bool UIDragDropItem::IsHoldComplete() const {
    return restriction == UIEnum::eRestriction::ePressAndHold && mPressed && !mDragging &&
           mDragStartTime < RealTime::time();
}

void UIDragDropItem::OnDisable() {
    // An inactive item would not receive the release.
    mPressed = false;
    if (mDragging) {
        StopDragging(UICamera::hoveredObject());
    }
}

void UIDragDropItem::OnFocus(bool hasFocus) {
    if (!hasFocus) {
        mPressed = mPressed && !mDragging;  // Otherwise a held item would be picked up again at once.
        StopDragging(nullptr);
    }
}

// Pointer events.

void UIDragDropItem::OnPress(bool isPressed) {
    if (UICamera::currentTouchID == UICamera::kRightButton || UICamera::currentTouchID == UICamera::kMiddleButton) {
        return;
    }
    if (isPressed) {
        if (interactable && !mPressed) {
            mTouch = UICamera::currentTouch;
            mPressed = true;
            mDragStartTime = RealTime::time() + pressAndHoldDelay;
        }
    } else if (mTouch == UICamera::currentTouch) {
        mTouch = nullptr;
        mPressed = false;
        // An item that was picked up without moving the pointer gets no OnDragEnd.
        if (mDragging) {
            StopDragging(UICamera::hoveredObject());
        }
    }
}

void UIDragDropItem::OnDragStart() {
    if (!interactable || !Enabled() || mTouch == nullptr || mTouch != UICamera::currentTouch) {
        return;
    }
    using enum UIEnum::eRestriction;
    const float x = std::abs(mTouch->totalDelta.x), y = std::abs(mTouch->totalDelta.y);
    if (restriction == ePressAndHold || (restriction == eHorizontal && x < y) || (restriction == eVertical && y < x)) {
        return;
    }
    StartDragging();
}

void UIDragDropItem::OnDrag(runtime::Vec2 delta) {
    if (interactable && mDragging && Enabled() && mTouch == UICamera::currentTouch) {
        OnDragDropMove(mRoot ? delta * mRoot->pixelSizeAdjustment() : delta);
    }
}

void UIDragDropItem::OnDragEnd() {
    if (interactable && Enabled() && mTouch == UICamera::currentTouch) {
        StopDragging(UICamera::hoveredObject());
    }
}

// Picking up.

void UIDragDropItem::StartDragging() {
    if (!interactable || mDragging) {
        return;
    }
    if (!cloneOnDrag) {
        mDragging = true;
        OnDragDropStart();
        return;
    }
    runtime::Node& copy = MakeCopy(GetNode(), GetNode().Parent());
    copy.Transform().SetLocalPosition(Transform().LocalPosition());
    StartDraggingCopy(*copy.GetOrAdd<UIDragDropItem>());
}

runtime::Node& UIDragDropItem::MakeCopy(runtime::Node& original, runtime::Node* parent) {
    runtime::Node& copy = *WgtTools::AddChildTemplate(parent, &original);
    copy.Transform().SetLocalRotation(original.Transform().LocalRotation());
    copy.Transform().SetLocalScale(original.Transform().LocalScale());
    // The copy was made in the pressed colour, and has taken that for its normal one.
    auto* ownButton = GetNode().Get<UIButtonColor>();
    if (auto* button = copy.Get<UIButtonColor>(); button != nullptr && ownButton != nullptr) {
        button->SetdefaultColor(ownButton->defaultColor());
    }
    return copy;
}

void UIDragDropItem::StartDraggingCopy(UIDragDropItem& copy) {
    mPressed = false;
    const PointerRecord touch = std::exchange(mTouch, nullptr);
    if (touch != nullptr && touch->pressed == &GetNode()) {
        touch->last = touch->current = touch->pressed = touch->dragged = &copy.GetNode();
    }
    copy.mTouch = touch;
    copy.mPressed = copy.mDragging = true;
    copy.Start();
    copy.OnClone(GetNode());
    copy.OnDragDropStart();

    if (UICamera::currentTouch == nullptr) {
        UICamera::currentTouch = touch;
    }
    UICamera::Notify(&GetNode(), "OnPress", false);
    UICamera::Notify(&GetNode(), "OnHover", false);
}

void UIDragDropItem::OnDragDropStart() {
    if (std::ranges::find(draggedItems(), this, &runtime::Ref<UIDragDropItem>::Get) == s_draggedItems.end()) {
        s_draggedItems.emplace_back(this);
    }
    SetEnabledIfPresent(mDragScrollView.Get(), false);
    SetInputEnabled(false);
    RememberParent();
    mRoot = FindAtOrAbove<UIRoot>(mParent.Get());

    runtime::Node& node = GetNode();
    if (UIDragDropRoot::root) {
        UISpace::SetParent(node, &UIDragDropRoot::root->GetNode());
    }
    ResetLocalZ(Transform());
    for (TweenPosition* tween : node.GetAll<TweenPosition>()) {
        tween->SetEnabled(false);
    }
    SetEnabledIfPresent(node.Get<SpringPosition>(), false);
    NotifyParentChanged();
}

void UIDragDropItem::OnDragDropMove(runtime::Vec2 delta) {
    // The local position is measured in the parent's space, so the item's own rotation must not turn the movement.
    const runtime::Transform* parent = WgtTools::ParentOf(Transform());
    const runtime::Quat toLocal = parent != nullptr ? Inverse(parent->Rotation()) : runtime::kNoRotation;
    Transform().SetLocalPosition(Transform().LocalPosition() + toLocal * runtime::Vec3{delta.x, delta.y, 0});
}

// Dropping.

void UIDragDropItem::StopDragging(runtime::Node* surface) {
    if (mDragging) {
        mDragging = false;
        OnDragDropRelease(surface);
    }
}

void UIDragDropItem::OnDragDropRelease(runtime::Node* surface) {
    if (cloneOnDrag) {
        WgtTools::Destroy(&GetNode());
    } else if (!LifeOf(&GetNode()).destroying) {
        PutDown(surface);
    }
    OnDragDropEnd();
}

void UIDragDropItem::PutDown(runtime::Node* surface) {
    runtime::Node& node = GetNode();
    for (UIDragScrollView* forwarder : node.GetAllBelow<UIDragScrollView>()) {
        forwarder->scrollView = nullptr;
    }
    SetInputEnabled(true);

    if (auto* container = FindAtOrAbove<UIDragDropContainer>(surface)) {
        UISpace::SetParent(node,
                           container->reparentTarget ? &container->reparentTarget->GetNode() : &container->GetNode());
        ResetLocalZ(Transform());
    } else if (mParent.WasSet() && !mParent) {
        // The item's view was closed during the drag, which would have destroyed the item too.
        WgtTools::Destroy(&node);
        return;
    } else {
        UISpace::SetParent(node, mParent.Get());
    }
    RememberParent();
    if (mDragScrollView) {
        runtime::CallLater(this, 0.001f, runtime::Bind<&UIDragDropItem::EnableDragScrollView>(this));
    }
    NotifyParentChanged();
}

void UIDragDropItem::OnDragDropEnd() {
    std::erase(s_draggedItems, this);
}

void UIDragDropItem::EnableDragScrollView() {
    SetEnabledIfPresent(mDragScrollView.Get(), true);
}

void UIDragDropItem::SetInputEnabled(bool enabled) {
    const runtime::Node& node = GetNode();
    if (mButton) {
        mButton->SetIsEnabled(enabled);
    } else if (!SetEnabledIfPresent(node.Get<runtime::Collider>(), enabled) &&
               !SetEnabledIfPresent(node.Get<runtime::Collider2D>(), enabled) &&
               GlobalConfig::s_bUIUseSelfBoxCollider) {
        SetEnabledIfPresent(node.Get<Collider2DQuick>(), enabled);
    }
}

void UIDragDropItem::RememberParent() {
    mParent = GetNode().Parent();
    mGrid = FindAtOrAbove<UIGrid>(mParent.Get());
    mTable = FindAtOrAbove<UITable>(mParent.Get());
}

void UIDragDropItem::NotifyParentChanged() {
    WgtTools::MarkParentAsChanged(&GetNode());
    if (mTable) {
        mTable->SetrepositionNow(true);
    }
    if (mGrid) {
        mGrid->SetrepositionNow(true);
    }
}

}  // namespace LightQz
