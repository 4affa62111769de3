/*
 * Pointer presses and drags on a slider become calls of SetValue. OnStart attaches one pair of
 * handlers to the background and another pair to each draggable handle, and OnNodeDestroyed
 * removes the same pairs. A background event moves the value straight to the pointer, while a
 * handle keeps the distance from the pointer that it had when it was pressed. Upgrade converts
 * older UI data and has to run before OnStart, which reads the mFG that it sets.
 */
#include "ui/controls/bar/UISlider.h"

#include "components/collision/Collider2DQuick.h"
#include "kernel/config/GlobalConfig.h"
#include "runtime/graphics/Camera.h"
#include "runtime/physics/Collider.h"
#include "runtime/physics/Collider2D.h"
#include "ui/core/UIWidget.h"
#include "ui/input/UICamera.h"
#include "ui/input/UIEventListener.h"

template const runtime::Type& runtime::TypeOf<LightQz::UISlider>();

namespace LightQz {

static const runtime::Described<UISlider> describedUISlider;

using runtime::Bind;
using UIEnum::eFillDirection;

namespace {

bool IsPointerInput() {
    return UICamera::currentScheme() != UIEnum::eControlScheme::eController;
}

}  // namespace

void UISlider::Describe(runtime::TypeInfo<UISlider>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UISlider")
        .Base<UIProgressBar>()
        .Field("foreground", &UISlider::foreground)
        .Field("rawValue", &UISlider::rawValue)
        .Field("direction", &UISlider::direction)
        .Field("mInverted", &UISlider::mInverted);
}

void UISlider::Upgrade() {
    // The marker is written at the end of the conversion, so a second call returns here and cannot
    // overwrite a changed mValue with rawValue.
    if (direction == UIEnum::eUISliderDirection::eUpgraded) {
        return;
    }
    mValue = rawValue;
    if (foreground) {
        mFG = foreground->GetNode().Get<UIWidget>();
    }
    if (direction == UIEnum::eUISliderDirection::eHorizontal) {
        mFill = mInverted ? eFillDirection::eRightToLeft : eFillDirection::eLeftToRight;
    } else {
        mFill = mInverted ? eFillDirection::eTopToBottom : eFillDirection::eBottomToTop;
    }
    direction = UIEnum::eUISliderDirection::eUpgraded;
}

void UISlider::OnStart() {
    // Events go to the node that owns a collider, so a background without one leaves the slider's
    // own node to listen.
    const bool backgroundIsHit = mBG && UICamera::FindCollider(mBG->GetNode()) != nullptr;
    mListenersBG = UIEventListener::Get(backgroundIsHit ? &mBG->GetNode() : &GetNode());
    mListenersBG->RegistOnPress(Bind<&UISlider::OnPressBackground>(this));
    mListenersBG->RegistOnDrag(Bind<&UISlider::OnDragBackground>(this));
    // A thumb that is the foreground's own transform gets no handle here.
    if (thumb && (!mFG || thumb != &mFG->Transform())) {
        AddHandle(thumb->GetNode());
    }
}

bool UISlider::AddHandle(runtime::Node& node) {
    if (UICamera::FindCollider(node) == nullptr) {
        return false;
    }
    UIEventListener* listener = UIEventListener::Get(&node);
    listener->RegistOnPress(Bind<&UISlider::OnPressForeground>(this));
    listener->RegistOnDrag(Bind<&UISlider::OnDragForeground>(this));
    // Kept so that OnNodeDestroyed can unregister the callbacks, which are bound to this slider.
    mHandleListeners.emplace_back(listener);
    return true;
}

void UISlider::OnNodeDestroyed() {
    // This is null if OnStart has not run.
    if (mListenersBG) {
        mListenersBG->RemoveOnPress(Bind<&UISlider::OnPressBackground>(this));
        mListenersBG->RemoveOnDrag(Bind<&UISlider::OnDragBackground>(this));
    }
    for (const runtime::Ref<UIEventListener>& listener : mHandleListeners) {
        if (listener) {
            listener->RemoveOnPress(Bind<&UISlider::OnPressForeground>(this));
            listener->RemoveOnDrag(Bind<&UISlider::OnDragForeground>(this));
        }
    }
}

bool UISlider::isColliderEnabled() const {
    const runtime::Switchable* collider =
        GlobalConfig::s_bUIUseSelfBoxCollider && mFG ? mFG->GetNode().Get<Collider2DQuick>() : nullptr;
    // The first collider found decides alone: a disabled quick collider gives false even if the
    // node has an enabled 3D collider.
    if (collider == nullptr) {
        collider = GetNode().Get<runtime::Collider>();
    }
    if (collider == nullptr) {
        collider = GetNode().Get<runtime::Collider2D>();
    }
    return collider != nullptr && collider->Enabled();
}

// Input.

void UISlider::OnPan(runtime::Vec2 delta) {
    if (isColliderEnabled()) {
        UIProgressBar::OnPan(delta);
    }
}

float UISlider::ValueAtPointer() {
    mCam = UICamera::currentCamera;
    return ScreenToValue(UICamera::lastEventPosition());
}

void UISlider::OnPressBackground(runtime::Node* /*node*/, bool isPressed, int32_t /*useID*/) {
    if (!IsPointerInput()) {
        return;
    }
    // Press and release both move the value, and the release does so before it reports the end of
    // the drag.
    SetValue(ValueAtPointer());
    if (!isPressed) {
        CallonDragFinished();
    }
}

void UISlider::OnDragBackground(runtime::Node* /*node*/, runtime::Vec2 /*delta*/, int32_t /*useID*/) {
    if (IsPointerInput()) {
        SetValue(ValueAtPointer());
    }
}

void UISlider::OnPressForeground(runtime::Node* /*node*/, bool isPressed, int32_t /*useID*/) {
    if (!IsPointerInput()) {
        return;
    }
    if (isPressed) {
        // With a value of 0.5 and the pointer at 0.45, the offset is 0.05. Dragging to 0.65 then
        // sets 0.7, so the handle does not jump to the pointer when it is grabbed off centre.
        mOffset = Value() - ValueAtPointer();
    } else {
        CallonDragFinished();
    }
}

void UISlider::OnDragForeground(runtime::Node* /*node*/, runtime::Vec2 /*delta*/, int32_t /*useID*/) {
    if (IsPointerInput()) {
        SetValue(mOffset + ValueAtPointer());
    }
}

}  // namespace LightQz
