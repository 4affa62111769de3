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
    return IsHeld() && pointer != nullptr && pointer != UICamera::currentTouch && pointer->pressStarted;
}

void UIScrollView::Press(bool pressed) {
    if (UICamera::currentScheme() == UIEnum::eControlScheme::eController || !ActiveAndEnabled()) {
        return;
    }
    InvalidateBounds();
    if (pressed) {
        shouldMove() ? BeginPress() : Rest();
    } else if (IsHeld()) {
        EndPress();
    }
}

void UIScrollView::BeginPress() {
    mMotion = smoothDragStart ? Motion::ePressed : Motion::eDragging;
    mDragStartOffset = {};
    mPointer = UICamera::currentTouch;
    EndFling();
    DisableSpring();
    mLastPos = UICamera::lastWorldPosition;
    mPlane = Plane::Through(-Transform().Forward(), mLastPos);
    if (mPanel) {
        const Vec2 offset = mPanel->clipOffset();
        mPanel->SetclipOffset({std::nearbyint(offset.x), std::nearbyint(offset.y)});
    }
    Transform().SetLocalPosition(OnWholeUnits(Transform().LocalPosition()));
    if (isDragging()) {
        CallonDragStarted();
    }
}

void UIScrollView::EndPress() {
    const bool wasDragged = isDragging();
    mMotion = Motion::eCoasting;
    if (HasPages()) {
        Settle();
    } else if (wasDragged) {
        Settle();
        CallonDragFinished();
    }
}

void UIScrollView::Settle() {
    if (HasPages()) {
        centerOnChild->Recenter();
    } else if (IsRestricted() && mContentChanged && HasShrunkToFit()) {
        // It would stay where the finger has pulled it, and perhaps can no longer be dragged.
        const Vec2 scrolled = mPanel->clipOffset();
        MoveIntoView(AlongMovableAxes({scrolled.x, scrolled.y, 0}), false);
    } else if (IsRestricted()) {
        RestrictWithinBounds(false, canMoveHorizontally(), canMoveVertically());
    }
}

void UIScrollView::Drag() {
    if (!IsHeld() || !ActiveAndEnabled() || UICamera::currentScheme() == UIEnum::eControlScheme::eController) {
        return;
    }
    const PointerRecord touch = UICamera::currentTouch;
    if (touch == nullptr) {
        throw NullReferenceError("A scroll view can be dragged only while a pointer event is delivered.");
    }
    touch->clickNotification = UIEnum::eClickNotification::eBasedOnDelta;
    if (!isDragging()) {
        mMotion = Motion::eDragging;
        mDragStartOffset = touch->totalDelta;
        mStartPos = touch->pos - mDragStartOffset;
        CallonDragStarted();
    }
    // A handler may have released, disabled or destroyed the view.
    if (!isDragging()) {
        return;
    }
    const Ray ray = UICamera::currentCamera->ScreenRay(touch->pos - mDragStartOffset);
    float distance = 0;
    if (!Hit(ray, mPlane, distance)) {
        return;
    }
    const Vec3 offset = ray.At(distance) - mLastPos;
    mLastPos = ray.At(distance);
    CallonDragingMoving(touch->pos - mStartPos, touch->pos);
    if (isDragging()) {
        DragBy(Transform().DirectionToWorld(Scale(Transform().DirectionToLocal(offset), MovementFactors())));
    }
}

void UIScrollView::DragBy(Vec3 worldOffset) {
    mMomentum = dragEffect == eDragEffect::eNone
                    ? Vec3{}
                    : Lerp(mMomentum, mMomentum + worldOffset * (momentumAmount * 0.01f), 0.67f);
    const bool springsBack = dragEffect == eDragEffect::eMomentumAndSpring;
    if (springsBack && iOSDragEmulation && Length(Scale(ConstrainOffset(bounds()), MovementFactors())) > 1) {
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
        MeasureAgain();
        AddWheelDelta(delta);
    }
}

void UIScrollView::AddWheelDelta(float delta) {
    if (scrollWheelFactor == 0 || (mMotion == Motion::eResting && !shouldMove())) {
        return;
    }
    const auto* spring = GetNode().Get<SpringPanel>();
    if (disableDragIfFits && spring != nullptr && spring->Enabled() && FitsInView()) {
        return;  // Content that cannot be scrolled would stay where the wheel has stopped it.
    }
    DisableSpring();
    StartCoasting();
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

void UIScrollView::KeepDragWithout(const Node& item) {
    auto* view = item.GetAbove<UIScrollView>(true);
    const PointerRecord pointer = view != nullptr && view->IsHeld() ? view->mPointer.lock() : nullptr;
    // A tap stays with the item, which may show the same entry again at once.
    if (pointer != nullptr && pointer->dragStarted && pointer->pressed && pointer->pressed->IsBelow(item)) {
        if (auto* forwarder = pointer->pressed->Get<ScrollViewForwarder>()) {
            view->GetNode().GetOrAdd<UIDragScrollView>()->TakePress(*forwarder);
            pointer->pressed = pointer->dragged = &view->GetNode();
        }
    }
}

void UIScrollView::DeactivateItem(Node& item) {
    KeepDragWithout(item);
    item.SetActive(false);
}

void UIScrollView::EndFling() {
    mMomentum = {};
    mScroll = 0;
}

void UIScrollView::SetcurrentMomentum(Vec3 value) {
    mMomentum = value;
    StartCoasting();
}

void UIScrollView::StartCoasting() {
    mMotion = IsHeld() ? mMotion : Motion::eCoasting;
}

void UIScrollView::Rest() {
    EndFling();
    mMotion = Motion::eResting;
}

void UIScrollView::LateUpdate() {
    if (!mStarted) {
        return;
    }
    if (mContentChanged && !IsHeld()) {
        KeepContentInView();  // The panels do this first, unless a script has refreshed one in this frame.
    }
    const float deltaTime = RealTime::deltaTime();
    FadeScrollbars(deltaTime);
    if (IsHeld()) {
        mScroll = 0;
        WgtMath::SpringDampenVec3(mMomentum, 9, deltaTime);
    } else if (mMotion == Motion::eCoasting) {
        if (Length(mMomentum) > 0.0001f || std::abs(mScroll) > 0.0001f) {
            Coast(deltaTime);
        } else {
            ComeToRest();
        }
    }
    if (IsRestricted() && !mContentChanged && mKnownOffset != mPanel->clipOffset()) {
        mKnownOffset = mPanel->clipOffset();
        const bool isCached = mCalculatedBounds;
        mKnownContent = bounds();
        mCalculatedBounds = isCached;  // A text or a row may change before the view is scrolled again.
    }
}

void UIScrollView::Coast(float deltaTime) {
    mMomentum -= MovementFactors() * (mScroll * 0.05f);
    mScroll = WgtMath::SpringLerpFloat(mScroll, 0, 20, deltaTime);
    MoveAbsolute(WgtMath::SpringDampenVec3(mMomentum, dampenStrength, deltaTime));
    if (HasPages() && centerOnChild->nextPageThreshold != 0) {
        EndFling();
        centerOnChild->FollowPage();  // The wheel has stopped a spring on its way, or has moved the page at rest.
    } else {
        Settle();
    }
    CallonMomentumMove();
}

void UIScrollView::ComeToRest() {
    EndFling();
    if (auto* spring = GetNode().Get<SpringPanel>()) {
        // A spring that a tap has interrupted with the content outside the region resumes. One that has reached its
        // target does not, because a script may have chosen a target there.
        if (!spring->Enabled() && spring->target != Transform().LocalPosition() &&
            Length(AlongMovableAxes(ConstrainOffset(bounds()))) > 0.1f) {
            if (HasPages() || !IsRestricted()) {
                spring->Resume();
            } else {  // The content may have changed since, and with it the way back.
                Settle();
            }
        }
        if (spring->Enabled()) {
            return;
        }
    }
    Rest();
    CallonStoppedMoving();
}

}  // namespace LightQz
