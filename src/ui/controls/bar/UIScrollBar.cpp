/*
 * Extends the slider by a bar whose length stands for a size and whose position stands for the
 * value. The centre of the bar travels between half its size and 1 minus that half. ForceUpdate
 * maps the value to this range and LocalToValue maps a point back, so both must use the same
 * limits.
 */
#include "ui/controls/bar/UIScrollBar.h"

#include "kernel/math/MathEx.h"
#include "ui/core/UIWidget.h"
#include "ui/core/WgtTools.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIScrollBar>();

namespace LightQz {

static const runtime::Described<UIScrollBar> describedUIScrollBar;

using UIEnum::eFillDirection;

void UIScrollBar::Describe(runtime::TypeInfo<UIScrollBar>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIScrollBar")
        .Base<UISlider>()
        .Field("mSize", &UIScrollBar::mSize)
        .Field("mScroll", &UIScrollBar::mScroll)
        .Field("mDir", &UIScrollBar::mDir)
        .Computed("barSize", &UIScrollBar::barSize, &UIScrollBar::SetbarSize);
}

// Runs its conversion once, since the final assignment marks the data as converted. A second run
// would overwrite the current value with the old one.
void UIScrollBar::Upgrade() {
    if (mDir == UIEnum::eUIScrollBarDirection::eUpgraded) {
        return;
    }
    mValue = mScroll;
    if (mDir == UIEnum::eUIScrollBarDirection::eHorizontal) {
        mFill = mInverted ? eFillDirection::eRightToLeft : eFillDirection::eLeftToRight;
    } else {
        mFill = mInverted ? eFillDirection::eBottomToTop : eFillDirection::eTopToBottom;
    }
    mDir = UIEnum::eUIScrollBarDirection::eUpgraded;
}

void UIScrollBar::OnStart() {
    UISlider::OnStart();
    if (mFG && &mFG->GetNode() != &GetNode() && AddHandle(mFG->GetNode())) {
        mFG->autoResizeBoxCollider = true;
    }
}

void UIScrollBar::SetbarSize(float value) {
    value = MathEx::Clamp01(value);
    if (std::exchange(mSize, value) == value) {
        return;
    }
    // An inactive bar keeps this mark and is redrawn by a later Update.
    mIsDirty = true;
    if (WgtTools::IsActive(this)) {
        NotifyUnlessNested();
        ForceUpdate();
    }
}

float UIScrollBar::HalfSize() const {
    // Clamped again because UI data can set the field without passing through SetbarSize.
    return MathEx::Clamp01(mSize) * 0.5f;
}

float UIScrollBar::LocalToValue(runtime::Vec2 point) {
    if (!mFG) {
        return Value();
    }
    const auto along = [this](auto vector) { return isHorizontal() ? vector.x : vector.y; };
    const Quad corners = mFG->GetLocalCorners();
    // The centre of the bar moves between these two.
    const float low = along(Lerp(corners[0], corners[2], HalfSize()));
    const float high = along(Lerp(corners[0], corners[2], 1 - HalfSize()));
    // A bar of full size has no room to move, and the division below would be by zero.
    if (high == low) {
        return Value();
    }
    // For a foreground from 0 to 200 and a size of 0.2, the limits are 20 and 180. A point at 60
    // gives 40 / 160 = 0.25, or 0.75 if inverted.
    return (isInverted() ? high - along(point) : along(point) - low) / (high - low);
}

void UIScrollBar::ForceUpdate() {
    if (!mFG) {
        UISlider::ForceUpdate();
        return;
    }
    mIsDirty = false;
    const float half = HalfSize();
    // With a size of 0.2 and a value of 0.25, the centre is at 0.3 and the part from 0.2 to 0.4 is
    // drawn.
    const float centre = runtime::Lerp(half, 1 - half, Value());
    SetForegroundRange(centre - half, centre + half);
    if (thumb) {
        // Read after the range is set, because the thumb belongs in the middle of the part now
        // drawn.
        const auto [left, bottom, right, top] = mFG->GetDrawingDimensions();
        SetThumbPosition(*mFG, {(left + right) * 0.5f, (bottom + top) * 0.5f, 0});
    }
}

}  // namespace LightQz
