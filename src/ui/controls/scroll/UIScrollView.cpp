// The scroll view's life cycle, its measurements and the operations that move the content. Input and momentum are in
// UIScrollViewInput.cpp, and the scroll bars in UIScrollViewBars.cpp.

#include "ui/controls/scroll/UIScrollView.h"

#include "kernel/math/MathEx.h"
#include "runtime/core/Numbers.h"
#include "runtime/platform/Device.h"
#include "ui/controls/bar/UIProgressBar.h"
#include "ui/controls/scroll/SpringPanel.h"
#include "ui/controls/scroll/UICenterOnChild.h"
#include "ui/core/UISpace.h"
#include "ui/core/WgtMath.h"
#include "ui/core/panel/UIPanel.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIScrollView>();

namespace LightQz {

using namespace runtime;
using UIEnum::eMovement;

static const Described<UIScrollView> describedUIScrollView;

void UIScrollView::Describe(TypeInfo<UIScrollView>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIScrollView")
        .Base<StreamDataBehaviour>()
        .Field("movement", &UIScrollView::movement)
        .Field("dragEffect", &UIScrollView::dragEffect)
        .Field("restrictWithinPanel", &UIScrollView::restrictWithinPanel)
        .Field("constrainOnDrag", &UIScrollView::constrainOnDrag)
        .Field("disableDragIfFits", &UIScrollView::disableDragIfFits)
        .Field("smoothDragStart", &UIScrollView::smoothDragStart)
        .Field("iOSDragEmulation", &UIScrollView::iOSDragEmulation)
        .Field("scrollWheelFactor", &UIScrollView::scrollWheelFactor)
        .Field("momentumAmount", &UIScrollView::momentumAmount)
        .Field("dampenStrength", &UIScrollView::dampenStrength)
        .Field("horizontalScrollBar", &UIScrollView::horizontalScrollBar)
        .Field("verticalScrollBar", &UIScrollView::verticalScrollBar)
        .Field("showScrollBars", &UIScrollView::showScrollBars)
        .Field("customMovement", &UIScrollView::customMovement)
        .Field("contentPivot", &UIScrollView::contentPivot)
        .Field("scale", &UIScrollView::scale)
        .Field("relativePositionOnReset", &UIScrollView::relativePositionOnReset)
        .Field("centerOnChild", &UIScrollView::centerOnChild)
        .Message("OnPan", &UIScrollView::OnPan)
        .Message("InvalidateBounds", &UIScrollView::InvalidateBounds)
        .Message("Drag", &UIScrollView::Drag)
        .Message("DisableSpring", &UIScrollView::DisableSpring)
        .Message("ResetPosition", &UIScrollView::ResetPosition)
        .Message("CheckScrollbars", &UIScrollView::CheckScrollbars)
        .Message("UpdatePosition", &UIScrollView::UpdatePosition)
        .Message("OnScrollBar", &UIScrollView::OnScrollBar)
        .Message("CallonDragStarted", &UIScrollView::CallonDragStarted)
        .Message("CallonDragFinished", &UIScrollView::CallonDragFinished)
        .Message("CallonMomentumMove", &UIScrollView::CallonMomentumMove)
        .Message("CallonStoppedMoving", &UIScrollView::CallonStoppedMoving);
}

std::vector<UIScrollView*>& UIScrollView::list() {
    static auto& views = *new std::vector<UIScrollView*>;
    return views;
}

void UIScrollView::Wake() {
    if (FindPanel() != nullptr && mPanel->clipping() == UIEnum::eClipping::eNone) {
        mPanel->Setclipping(UIEnum::eClipping::eConstrainButDontClip);
    }
    UpgradeSettings();
}

void UIScrollView::UpgradeSettings() {
    if (movement != eMovement::eCustom && Dot(scale, scale) > 0.001f) {
        const Vec2 axes{scale.x, scale.y};
        if (axes == Vec2{1, 0}) {
            movement = eMovement::eHorizontal;
        } else if (axes == Vec2{0, 1}) {
            movement = eMovement::eVertical;
        } else if (axes == Vec2{1, 1}) {
            movement = eMovement::eUnrestricted;
        } else {
            movement = eMovement::eCustom;
            customMovement = axes;
        }
        scale = {};
    }
    if (contentPivot == UIEnum::ePivot::eTopLeft && relativePositionOnReset != Vec2{}) {
        contentPivot = WgtMath::GetPivot({relativePositionOnReset.x, 1 - relativePositionOnReset.y});
        relativePositionOnReset = {};
    }
}

void UIScrollView::OnEnable() {
    list().push_back(this);
    if (mStarted) {
        CheckScrollbars();
    }
}

void UIScrollView::Start() {
    mStarted = true;
    CheckScrollbars();
}

void UIScrollView::OnDisable() {
    std::erase(list(), this);
    mPressed = false;
}

// Measurements.

UIPanel* UIScrollView::panel() const {
    return mPanel.Get();
}

UIPanel* UIScrollView::FindPanel() {
    if (!mPanel) {
        mPanel = GetNode().Get<UIPanel>();
    }
    return mPanel.Get();
}

Bounds UIScrollView::bounds() {
    if (!std::exchange(mCalculatedBounds, true)) {
        mBounds = WgtMath::CalculateRelativeWidgetBoundsTransform(&Transform());
    }
    return mBounds;
}

bool UIScrollView::canMoveHorizontally() const {
    return MovementFactors().x != 0;
}

bool UIScrollView::canMoveVertically() const {
    return MovementFactors().y != 0;
}

Vec3 UIScrollView::MovementFactors() const {
    switch (movement) {
        case eMovement::eHorizontal: return {1, 0, 0};
        case eMovement::eVertical: return {0, 1, 0};
        case eMovement::eUnrestricted: return {1, 1, 0};
        case eMovement::eCustom: return {customMovement.x, customMovement.y, 0};
    }
    return {};
}

Vec3 UIScrollView::AlongMovableAxes(Vec2 offset) const {
    return {canMoveHorizontally() ? offset.x : 0, canMoveVertically() ? offset.y : 0, 0};
}

Vec2 UIScrollView::SoftBorder() const {
    return mPanel && mPanel->clipping() == UIEnum::eClipping::eSoftClip ? mPanel->clipSoftness() : Vec2{};
}

bool UIScrollView::shouldMoveHorizontally() {
    return FindPanel() != nullptr && RoundToInt(bounds().Size().x + 2 * SoftBorder().x - mPanel->width()) > 0;
}

bool UIScrollView::shouldMoveVertically() {
    return FindPanel() != nullptr && RoundToInt(bounds().Size().y + 2 * SoftBorder().y - mPanel->height()) > 0;
}

bool UIScrollView::shouldMove() {
    if (!disableDragIfFits) {
        return true;
    }
    if (FindPanel() == nullptr) {
        return false;
    }
    const auto overflows = [](float min, float max, float center, float size, int32_t screenSize) {
        const float half = size == 0 ? static_cast<float>(screenSize) : size * 0.5f;
        return min - (center - half) < -0.0001f || max - (center + half) > 0.0001f;
    };
    const Vec4 clip = mPanel->finalClipRegion();
    const Bounds content = bounds();
    return (canMoveHorizontally() && overflows(content.Min().x, content.Max().x, clip.x, clip.z, Screen::Width())) ||
           (canMoveVertically() && overflows(content.Min().y, content.Max().y, clip.y, clip.w, Screen::Height()));
}

bool UIScrollView::IsRestricted() const {
    return restrictWithinPanel && mPanel && mPanel->clipping() != UIEnum::eClipping::eNone;
}

Vec3 UIScrollView::ConstrainOffset(Vec3 movement) {
    if (!mPanel) {
        return {};
    }
    const Bounds content = bounds();
    const Vec3 min = content.Min() + movement, max = content.Max() + movement;
    return mPanel->CalculateConstrainOffset({min.x, min.y}, {max.x, max.y});
}

Vec2 UIScrollView::ClipCenterAt(const Bounds& content, Vec2 amount) const {
    const Vec2 inset = mPanel->GetViewSize() * 0.5f - SoftBorder();
    return {MathEx::LerpNumber(content.Min().x + inset.x, content.Max().x - inset.x, amount.x),
            MathEx::LerpNumber(content.Max().y - inset.y, content.Min().y + inset.y, amount.y)};
}

Vec2 UIScrollView::PivotAmount() const {
    const Vec2 pivot = WgtMath::GetPivotOffset(contentPivot);
    return {pivot.x, 1 - pivot.y};
}

// Moving the content.

void UIScrollView::MoveRelative(Vec3 localOffset) {
    Transform().SetLocalPosition(Transform().LocalPosition() + localOffset);
    if (mPanel) {
        mPanel->SetclipOffset(mPanel->clipOffset() - Vec2{localOffset.x, localOffset.y});
    }
    UpdateScrollbars(false);
}

void UIScrollView::MoveAbsolute(Vec3 worldOffset) {
    if (!UISpace::IsCollapsed(Transform())) {  // Otherwise a fling would send the content of a hidden layer far away.
        MoveRelative(Transform().DirectionToLocal(worldOffset));
    }
}

bool UIScrollView::RestrictWithinBounds(bool instant, bool horizontal, bool vertical) {
    const Vec3 offset = ConstrainOffset();
    const Vec3 constraint{horizontal ? offset.x : 0, vertical ? offset.y : 0, 0};
    if (!(Dot(constraint, constraint) > 0.1f)) {
        return false;
    }
    if (!instant && dragEffect == UIEnum::eDragEffect::eMomentumAndSpring) {
        const Vec3 target = Transform().LocalPosition() + constraint;
        SpringPanel::Begin(GetNode(), {std::nearbyint(target.x), std::nearbyint(target.y), target.z}, 8);
        return true;
    }
    MoveRelative(constraint);
    mMomentum.x = std::abs(constraint.x) > 0.01f ? 0 : mMomentum.x;
    mMomentum.y = std::abs(constraint.y) > 0.01f ? 0 : mMomentum.y;
    mScroll = 0;
    return true;
}

void UIScrollView::KeepContentInView() {
    InvalidateBounds();
    // The end of a drag brings the content back itself, but that of a press without movement does not.
    mMayBeOutOfView = !ActiveAndEnabled() || (mPressed && !mDragStarted);
    const bool centersPages = centerOnChild && centerOnChild->Enabled();
    // Content that has not been scrolled stays where the template has it, which may be on the soft border. With a pivot
    // other than the top left one, what is left of it may lie elsewhere.
    const auto wasMoved = [&] {
        return mPanel->clipOffset() != Vec2{} || (centersPages && centerOnChild->HasCentered()) || !IsContentWithin(1);
    };
    if (!mMayBeOutOfView && !mPressed && IsRestricted() && wasMoved()) {
        if (!centersPages) {
            if (!IsSpringingIntoView()) {
                DisableSpring();
                RestrictWithinBounds(true, canMoveHorizontally(), canMoveVertically());
            }
        } else {  // The first and the last child are centred with the content partly outside the region.
            centerOnChild->FollowPage();
        }
    }
    UpdateScrollbars(false);
}

bool UIScrollView::IsContentWithin(float share) {
    const Vec4 clip = mPanel->finalClipRegion();
    const Vec2 reach = Vec2{clip.z, clip.w} * (share / 2);
    const Vec3 distance = AlongMovableAxes(Vec2{clip.x - bounds().center.x, clip.y - bounds().center.y});
    return std::abs(distance.x) <= bounds().extents.x + reach.x && std::abs(distance.y) <= bounds().extents.y + reach.y;
}

bool UIScrollView::IsSpringingIntoView() {
    const auto* spring = GetNode().Get<SpringPanel>();
    if (spring == nullptr || !spring->Enabled()) {
        return false;
    }
    const Vec3 offset = ConstrainOffset(spring->target - Transform().LocalPosition());
    return Length(AlongMovableAxes({offset.x, offset.y})) <= 1;
}

void UIScrollView::DisableSpring() {
    if (auto* spring = GetNode().Get<SpringPanel>()) {
        spring->SetEnabled(false);
    }
}

void UIScrollView::SetDragAmount(float x, float y, bool updateScrollbars) {
    DisableSpring();
    if (FindPanel() == nullptr) {
        return;
    }
    const Bounds content = bounds();
    if (content.extents.x == 0 || content.extents.y == 0) {
        return;
    }
    const Vec4 clip = mPanel->finalClipRegion(), base = mPanel->baseClipRegion();
    const Vec2 center = ClipCenterAt(content, {x, y});
    if (!updateScrollbars) {
        Transform().SetLocalPosition(Transform().LocalPosition() + AlongMovableAxes(Vec2{clip.x, clip.y} - center));
    }
    mPanel->SetclipOffset(
        {(canMoveHorizontally() ? center.x : clip.x) - base.x, (canMoveVertically() ? center.y : clip.y) - base.y});
    if (updateScrollbars) {
        UpdateScrollbars(mDragID == kNoDrag);
    }
}

void UIScrollView::SetDragAmountAndUpdate(float x, float y) {
    EndFling();
    SetDragAmount(x, y, false);
    // The content may have moved with the view, as in a wrapping list, so its bounds must not be asked again.
    UpdateScrollbars(mDragID == kNoDrag);
}

void UIScrollView::ResetPosition() {
    if (ActiveAndEnabled()) {
        InvalidateBounds();
        SetDragAmountAndUpdate(PivotAmount().x, PivotAmount().y);
    }
}

// Notifications.

void UIScrollView::CallonDragStarted() {
    if (!m_onDragStarted.Empty()) {
        m_onDragStarted.Call(SelectCallbackId(s_DicDragStart, &GetNode()));
    }
}

void UIScrollView::CallonDragFinished() {
    if (!m_onDragFinished.Empty()) {
        m_onDragFinished.Call(SelectCallbackId(s_DicProgressFiniish, &GetNode()));
    }
}

void UIScrollView::CallonDragingMoving(Vec2 delta, Vec2 curVal) {
    if (!m_onDragingMoving.Empty()) {
        m_onDragingMoving.Call(delta, curVal, SelectCallbackId(s_DicDragID, &GetNode()));
    }
}

}  // namespace LightQz
