// How the scroll view follows a pointer and the wheel, and how it coasts afterwards.

#include "kernel/math/MathEx.h"
#include "runtime/graphics/Camera.h"
#include "ui/controls/bar/UIProgressBar.h"
#include "ui/controls/scroll/SpringPanel.h"
#include "ui/controls/scroll/UICenterOnChild.h"
#include "ui/controls/scroll/UIDragScrollView.h"
#include "ui/controls/scroll/UIScrollView.h"
#include "ui/core/WgtMath.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/input/UICamera.h"

namespace LightQz {

using namespace runtime;
using UIEnum::eDragEffect;

bool UIScrollView::IsHeldByOtherPointer() const {
    const PointerRecord pointer = mPointer.lock();
    return mPressed && pointer != nullptr && pointer != UICamera::currentTouch && pointer->pressStarted;
}

void UIScrollView::Press(bool pressed) {
    if (UICamera::currentScheme() == UIEnum::eControlScheme::eController) {
        return;
    }
    if (pressed && smoothDragStart) {
        mDragStarted = false;
        mDragStartOffset = {};
    }
    if (!ActiveAndEnabled()) {
        return;
    }
    if (!pressed && mDragID == UICamera::currentTouchID) {
        mDragID = kNoDrag;
    }
    InvalidateBounds();
    mShouldMove = shouldMove();
    // A release also ends the press if the content has shrunk during it and fits now.
    mPressed = pressed && mShouldMove;
    if (mPressed) {
        BeginPress();
    } else if (mShouldMove) {
        EndPress();
    }
}

void UIScrollView::BeginPress() {
    mPointer = UICamera::currentTouch;
    EndFling();
    DisableSpring();
    mLastPos = UICamera::lastWorldPosition;
    mPlane = Plane::Through(-Transform().Forward(), mLastPos);
    if (mPanel) {
        const Vec2 offset = mPanel->clipOffset();
        mPanel->SetclipOffset({std::nearbyint(offset.x), std::nearbyint(offset.y)});
    }
    const Vec3 position = Transform().LocalPosition();
    Transform().SetLocalPosition({std::nearbyint(position.x), std::nearbyint(position.y), position.z});
    if (!smoothDragStart) {
        mDragStarted = true;
        mDragStartOffset = {};
        CallonDragStarted();
    }
}

void UIScrollView::EndPress() {
    if (centerOnChild) {
        centerOnChild->Recenter();
        return;
    }
    if (mDragStarted) {
        if (IsRestricted()) {
            RestrictWithinBounds(dragEffect == eDragEffect::eNone, canMoveHorizontally(), canMoveVertically());
        }
        CallonDragFinished();
    }
    if (!mShouldMove) {
        CallonStoppedMoving();
    }
}

void UIScrollView::Drag() {
    if (!mPressed || !mShouldMove || !ActiveAndEnabled() ||
        UICamera::currentScheme() == UIEnum::eControlScheme::eController) {
        return;
    }
    const PointerRecord touch = UICamera::currentTouch;
    if (touch == nullptr) {
        throw NullReferenceError("A scroll view can be dragged only while a pointer event is delivered.");
    }
    if (mDragID == kNoDrag) {
        mDragID = UICamera::currentTouchID;
    }
    touch->clickNotification = UIEnum::eClickNotification::eBasedOnDelta;
    if (smoothDragStart && !mDragStarted) {
        mDragStarted = true;
        mDragStartOffset = touch->totalDelta;
        mStartPos = touch->pos - mDragStartOffset;
        CallonDragStarted();
    }
    // After each notification, mPressed tells whether a handler has released, disabled or destroyed the view.
    if (!mPressed) {
        return;
    }
    const Ray ray = UICamera::currentCamera->ScreenRay(smoothDragStart ? touch->pos - mDragStartOffset : touch->pos);
    float distance = 0;
    if (!Hit(ray, mPlane, distance)) {
        return;
    }
    const Vec3 offset = ray.At(distance) - mLastPos;
    mLastPos = ray.At(distance);
    CallonDragingMoving(touch->pos - mStartPos, touch->pos);
    if (mPressed) {
        DragBy(Transform().DirectionToWorld(Scale(Transform().DirectionToLocal(offset), MovementFactors())));
    }
}

void UIScrollView::DragBy(Vec3 worldOffset) {
    mMomentum = dragEffect == eDragEffect::eNone
                    ? Vec3{}
                    : Lerp(mMomentum, mMomentum + worldOffset * (momentumAmount * 0.01f), 0.67f);
    const bool springsBack = dragEffect == eDragEffect::eMomentumAndSpring;
    if (springsBack && iOSDragEmulation && Length(Scale(ConstrainOffset(), MovementFactors())) > 1) {
        worldOffset *= 0.5f;
        mMomentum *= 0.5f;
    }
    MoveAbsolute(worldOffset);
    if (constrainOnDrag && !springsBack && IsRestricted()) {
        RestrictWithinBounds(true, canMoveHorizontally(), canMoveVertically());
    }
}

void UIScrollView::Scroll(float delta) {
    if (ActiveAndEnabled()) {
        AddWheelDelta(delta);
    }
}

void UIScrollView::AddWheelDelta(float delta) {
    if (scrollWheelFactor == 0) {
        return;
    }
    DisableSpring();
    mShouldMove = mShouldMove || shouldMove();
    if (MathEx::Sign(mScroll) != MathEx::Sign(delta)) {
        mScroll = 0;
    }
    mScroll += delta * scrollWheelFactor;
}

void UIScrollView::OnPan(Vec2 delta) {
    if (HasScrollbars()) {
        if (horizontalScrollBar) {
            horizontalScrollBar->OnPan(delta);
        }
        if (verticalScrollBar) {
            verticalScrollBar->OnPan(delta);
        }
    } else if (canMoveHorizontally()) {
        Scroll(delta.x);
    } else if (canMoveVertically()) {
        Scroll(delta.y);
    }
}

void UIScrollView::DeactivateItem(Node& item) {
    auto* view = item.GetAbove<UIScrollView>(true);
    const PointerRecord pointer = view != nullptr && view->mPressed ? view->mPointer.lock() : nullptr;
    // A tap stays with the item, which may show the same entry again at once.
    if (pointer != nullptr && pointer->dragStarted && pointer->pressed && pointer->pressed->IsBelow(item)) {
        if (auto* forwarder = pointer->pressed->Get<ScrollViewForwarder>()) {
            view->GetNode().GetOrAdd<UIDragScrollView>()->TakePress(*forwarder);
            pointer->pressed = pointer->dragged = &view->GetNode();
        }
    }
    item.SetActive(false);
}

void UIScrollView::EndFling() {
    mMomentum = {};
    mScroll = 0;
}

void UIScrollView::SetcurrentMomentum(Vec3 value) {
    mMomentum = value;
    mShouldMove = true;
}

void UIScrollView::LateUpdate() {
    if (!mStarted) {
        return;
    }
    if (mMayBeOutOfView) {
        KeepContentInView();
    }
    const float deltaTime = RealTime::deltaTime();
    FadeScrollbars(deltaTime);
    if (!mShouldMove) {
        return;
    }
    if (mPressed) {
        mScroll = 0;
        WgtMath::SpringDampenVec3(mMomentum, 9, deltaTime);
    } else if (Length(mMomentum) > 0.0001f || std::abs(mScroll) > 0.0001f) {
        Coast(deltaTime);
    } else {
        ComeToRest();
    }
}

void UIScrollView::Coast(float deltaTime) {
    mMomentum -= MovementFactors() * (mScroll * 0.05f);
    mScroll = WgtMath::SpringLerpFloat(mScroll, 0, 20, deltaTime);
    MoveAbsolute(WgtMath::SpringDampenVec3(mMomentum, dampenStrength, deltaTime));
    if (centerOnChild && centerOnChild->Enabled()) {
        if (centerOnChild->nextPageThreshold == 0) {
            centerOnChild->Recenter();
        } else {
            EndFling();
        }
    } else if (IsRestricted()) {
        RestrictWithinBounds(false, canMoveHorizontally(), canMoveVertically());
    }
    CallonMomentumMove();
}

void UIScrollView::ComeToRest() {
    EndFling();
    if (auto* spring = GetNode().Get<SpringPanel>()) {
        // A spring that was interrupted with the content outside the region resumes. One that has reached its target
        // does not, because it could move nothing and the view would never stop.
        const Vec3 offset = ConstrainOffset();
        if (Length(AlongMovableAxes({offset.x, offset.y})) > 0.1f && spring->target != Transform().LocalPosition()) {
            if (centerOnChild || !IsRestricted()) {
                spring->SetEnabled(true);
            } else {  // The content may have changed since, and with it the way back.
                RestrictWithinBounds(false, canMoveHorizontally(), canMoveVertically());
            }
        }
        if (spring->Enabled()) {
            return;
        }
    }
    mShouldMove = false;
    CallonStoppedMoving();
}

}  // namespace LightQz
