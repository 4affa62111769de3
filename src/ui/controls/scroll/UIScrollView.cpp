// The scroll view's life cycle, its measurements and the operations that move the content. Input and momentum are in
// UIScrollViewInput.cpp, and the scroll bars in UIScrollViewBars.cpp.

#include "ui/controls/scroll/UIScrollView.h"

#include <list>

#include "kernel/math/MathEx.h"
#include "runtime/core/Numbers.h"
#include "runtime/platform/Device.h"
#include "ui/controls/bar/UIProgressBar.h"
#include "ui/controls/grid/UIChildLayout.h"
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
    if (IsHeld()) {
        mMotion = Motion::eCoasting;
        BringBackLater();
    }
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
        const std::vector<UIChildLayout*> lists = GetNode().GetAllBelow<UIChildLayout>();
        const std::list<ChildrenAtRest> atRest(lists.begin(), lists.end());
        mBounds = MeasureContent();
    }
    return mBounds;
}

void UIScrollView::MeasureAgain() {
    if (!mCalculatedBounds) {
        return;
    }
    const Bounds old = mBounds;
    InvalidateBounds();
    const Vec3 loss = AlongMovableAxes(old.Size() - bounds().Size());
    const bool awaitsRows = (loss.x > 0 || loss.y > 0) && GetNode().GetBelow<UIChildLayout>() != nullptr;
    if (awaitsRows || bounds().extents == Vec3{}) {
        mBounds = old;
    }
}

Bounds UIScrollView::MeasureContent() {
    return WgtMath::CalculateRelativeWidgetBoundsTransform(&Transform());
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

Vec3 UIScrollView::AlongMovableAxes(Vec3 offset) const {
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

bool UIScrollView::HasPages() const {
    return centerOnChild && centerOnChild->Enabled();
}

bool UIScrollView::IsRestricted() const {
    return restrictWithinPanel && mPanel && mPanel->clipping() != UIEnum::eClipping::eNone;
}

Vec3 UIScrollView::ConstrainOffset(const Bounds& content) const {
    const Vec3 min = content.Min(), max = content.Max();
    return mPanel ? mPanel->CalculateConstrainOffset({min.x, min.y}, {max.x, max.y}) : Vec3{};
}

Vec3 UIScrollView::OffsetToDragAmount(const Bounds& content, Vec2 amount) const {
    const Vec4 clip = mPanel->finalClipRegion();
    const Vec2 inset = Vec2{clip.z, clip.w} * 0.5f - SoftBorder();
    return AlongMovableAxes(
        {clip.x - MathEx::LerpNumber(content.Min().x + inset.x, content.Max().x - inset.x, amount.x),
         clip.y - MathEx::LerpNumber(content.Max().y - inset.y, content.Min().y + inset.y, amount.y), 0});
}

Vec2 UIScrollView::PivotAmount() const {
    const Vec2 pivot = WgtMath::GetPivotOffset(contentPivot);
    return {pivot.x, 1 - pivot.y};
}

// Moving the content.

Vec3 UIScrollView::OnWholeUnits(Vec3 position) {
    return {std::nearbyint(position.x), std::nearbyint(position.y), position.z};
}

void UIScrollView::MoveRelative(Vec3 localOffset) {
    const Vec3 position = Transform().LocalPosition() + localOffset;
    if (FindPanel() != nullptr) {
        mPanel->ScrollTo(position);
    } else {
        Transform().SetLocalPosition(position);
    }
    UpdateScrollbars(false);
}

void UIScrollView::MoveAbsolute(Vec3 worldOffset) {
    if (!UISpace::IsCollapsed(Transform())) {  // Otherwise a fling would send the content of a hidden layer far away.
        MoveRelative(Transform().DirectionToLocal(worldOffset));
    }
}

bool UIScrollView::RestrictWithinBounds(bool instant, bool horizontal, bool vertical) {
    const Vec3 offset = ConstrainOffset(bounds());
    return MoveIntoView({horizontal ? offset.x : 0, vertical ? offset.y : 0, 0}, instant);
}

Vec3 UIScrollView::RestrictedPosition(Vec3 position) {
    Bounds content = bounds();
    content.center += position - Transform().LocalPosition();
    return IsRestricted() ? position + AlongMovableAxes(ConstrainOffset(content)) : position;
}

bool UIScrollView::MoveIntoView(Vec3 offset, bool instant) {
    if (!(Dot(offset, offset) > 0.1f)) {
        return false;
    }
    if (!instant && dragEffect == UIEnum::eDragEffect::eMomentumAndSpring) {
        SpringPanel::Begin(GetNode(), OnWholeUnits(Transform().LocalPosition() + offset), 8);
        return true;
    }
    MoveRelative(offset);
    mMomentum.x = std::abs(offset.x) > 0.01f ? 0 : mMomentum.x;
    mMomentum.y = std::abs(offset.y) > 0.01f ? 0 : mMomentum.y;
    mScroll = 0;
    return true;
}

void UIScrollView::KeepContentInView() {
    InvalidateBounds();
    mContentChanged = !ActiveAndEnabled() || IsHeld();
    if (!mContentChanged && IsRestricted()) {
        if (HasPages()) {
            centerOnChild->FollowPage();
        } else if (bounds().extents != Vec3{}) {  // A list is often emptied before it is filled again.
            FollowContent(std::exchange(mKnownContent, bounds()));
        }
    }
    UpdateScrollbars(false);
}

void UIScrollView::KeepContentInViewLater() {
    InvalidateBounds();
    mContentChanged = true;
}

void UIScrollView::KeepChangedContentInView() {
    for (std::size_t i = 0; i < list().size(); ++i) {  // Callbacks may enable and disable views.
        UIScrollView& view = *list()[i];
        if (view.mStarted && view.mContentChanged && !view.IsHeld()) {
            view.KeepContentInView();
        }
    }
}

void UIScrollView::FollowContent(Bounds old) {
    if (FitsInView()) {
        EndFling();  // It would carry the content away from where it lies.
    }
    // If a spring runs, the place that it leads to counts.
    auto* spring = GetNode().Get<SpringPanel>();
    const bool isSpringing = spring != nullptr && spring->Enabled();
    const Vec3 position = isSpringing ? spring->target : Transform().LocalPosition();
    const Vec3 restricted = RestrictedPosition(position);
    // A script may have scrolled past the end of the content, but it did not want an empty view.
    old.center += position - Transform().LocalPosition();
    const float wantedGap = IsInView(old) ? Length(AlongMovableAxes(ConstrainOffset(old))) : 0;
    if (!HasScrolled() || Length(restricted - position) <= wantedGap + 1) {
        return;
    }
    if (isSpringing) {
        spring->target = OnWholeUnits(restricted);
    }
    if (!isSpringing || !IsInView(bounds())) {
        RestrictWithinBounds(true, canMoveHorizontally(), canMoveVertically());
    }
}

void UIScrollView::BringBackLater() {
    KeepContentInViewLater();
    mKnownContent = {};
}

bool UIScrollView::HasScrolled() {
    return mPanel->clipOffset() != Vec2{} || !IsInView(bounds());
}

bool UIScrollView::IsInView(const Bounds& content) const {
    const Vec4 clip = mPanel->finalClipRegion();
    const Vec3 distance = AlongMovableAxes(Vec3{clip.x, clip.y, 0} - content.center);
    return std::abs(distance.x) <= content.extents.x + clip.z / 2 &&
           std::abs(distance.y) <= content.extents.y + clip.w / 2;
}

bool UIScrollView::FitsInView() {
    return bounds().extents != Vec3{} && !(canMoveHorizontally() && shouldMoveHorizontally()) &&
           !(canMoveVertically() && shouldMoveVertically());
}

bool UIScrollView::HasShrunkToFit() {
    const Vec3 loss = AlongMovableAxes(mKnownContent.Size() - bounds().Size());
    return std::max(loss.x, loss.y) > 1 && FitsInView();
}

void UIScrollView::DisableSpring() {
    if (auto* spring = GetNode().Get<SpringPanel>()) {
        spring->SetEnabled(false);
    }
}

void UIScrollView::SetDragAmount(float x, float y, bool updateScrollbars) {
    if (FindPanel() == nullptr) {
        return;
    }
    const Bounds content = bounds();
    const bool isEmpty = content.extents.x == 0 || content.extents.y == 0;
    if (isEmpty && (HasPages() || mKnownContent.extents == Vec3{})) {
        return;  // The spring goes on, so that it stops neither between two pages nor before a pulled list is back.
    }
    DisableSpring();
    if (isEmpty) {
        if (IsRestricted() && mPanel->clipOffset() != Vec2{}) {  // Nothing is seen, so a pulled list is back at once.
            mPanel->ScrollTo(Transform().LocalPosition() + AlongMovableAxes(ConstrainOffset(mKnownContent)));
        }
        return;
    }
    mKnownContent = content;
    // A script may compute the place of a row in a list of one row as 0 / 0.
    const Vec3 offset = OffsetToDragAmount(content, {x > 0 ? x : 0, y > 0 ? y : 0});
    if (updateScrollbars) {
        mPanel->SetclipOffset(mPanel->clipOffset() - Vec2{offset.x, offset.y});
        UpdateScrollbars(!isDragging());
    } else {
        mPanel->ScrollTo(Transform().LocalPosition() + offset);
    }
}

void UIScrollView::SetDragAmountAndUpdate(float x, float y) {
    EndFling();
    MeasureAgain();
    SetDragAmount(x, y, false);
    // The content may have moved with the view, as in a wrapping list, so its bounds must not be asked again.
    UpdateScrollbars(!isDragging());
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
