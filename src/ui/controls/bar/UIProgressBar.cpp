/*
 * Keeps a value, announces its changes and draws it with a foreground and a thumb. Set and
 * SetValueForce store the value and pass through ApplyChange, which runs the handlers before it
 * redraws. Replacing a widget only marks the bar as dirty, and the next Update redraws it. Input
 * takes the opposite way: a screen point is projected onto the bar's plane and converted by
 * LocalToValue, which derived bars can override together with ForceUpdate.
 */
#include "ui/controls/bar/UIProgressBar.h"

#include "components/collision/Collider2DQuick.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/math/MathConsts.h"
#include "kernel/math/MathEx.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Scope.h"
#include "runtime/graphics/Camera.h"
#include "runtime/physics/Collider.h"
#include "runtime/physics/Collider2D.h"
#include "ui/core/UISpace.h"
#include "ui/core/WgtTools.h"
#include "ui/core/image/UIBasicSprite.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIProgressBar>();

namespace LightQz {

static const runtime::Described<UIProgressBar> describedUIProgressBar;

using runtime::Vec3;
using runtime::Vec4;
using UIEnum::eFillDirection;

namespace {

/// Below this value, a foreground that is cut is hidden, because it would still draw its border.
constexpr float kMinShownValue = 0.001f;

// Switches only the first collider found, in the order of the lookups. The alpha is read back from
// the widget, so the collider follows what the widget has actually stored. A null widget is
// ignored, which lets Setalpha pass parts that the bar does not have.
void FadeWithCollider(UIWidget* widget, float alpha) {
    if (widget == nullptr) {
        return;
    }
    widget->SetAlpha(alpha);
    const runtime::Node& node = widget->GetNode();
    runtime::Switchable* collider = node.Get<runtime::Collider>();
    if (collider == nullptr) {
        collider = node.Get<runtime::Collider2D>();
    }
    if (collider == nullptr && GlobalConfig::s_bUIUseSelfBoxCollider) {
        collider = node.Get<Collider2DQuick>();
    }
    if (collider != nullptr) {
        collider->SetEnabled(widget->GetAlpha() > UIWidget::kMinVisibleAlpha);
    }
}

}  // namespace

void UIProgressBar::Describe(runtime::TypeInfo<UIProgressBar>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIProgressBar")
        .Base<UIWidgetContainer>()
        .Field("thumb", &UIProgressBar::thumb)
        .Field("mBG", &UIProgressBar::mBG)
        .Field("mFG", &UIProgressBar::mFG)
        .Field("mValue", &UIProgressBar::mValue)
        .Field("mFill", &UIProgressBar::mFill)
        .Field("numberOfSteps", &UIProgressBar::numberOfSteps)
        .Field("onChange", &UIProgressBar::onChange)
        .Message("OnPan", &UIProgressBar::OnPan)
        .Computed("Value", &UIProgressBar::Value, &UIProgressBar::SetValue)
        .Computed("alpha", &UIProgressBar::alpha, &UIProgressBar::Setalpha)
        .Message("CallonDragFinished", &UIProgressBar::CallonDragFinished)
        .Message("ForceUpdate", &UIProgressBar::ForceUpdate);
}

// The order matters. The started flag is set first, so that a handler of the initial announcement
// can already change the value with full effect. Upgrade comes before the announcement because it
// may replace the value, and the drawing comes last to show what the handlers left behind.
void UIProgressBar::Start() {
    if (std::exchange(mStarted, true)) {
        return;
    }
    Upgrade();
    if (mBG) {
        mBG->autoResizeBoxCollider = true;
    }
    OnStart();
    NotifyUnlessNested();
    ForceUpdate();
}

void UIProgressBar::Update() {
    if (mIsDirty) {
        ForceUpdate();
    }
}

// The value.

float UIProgressBar::Value() const {
    // A single step would have no intervals and lead to a division by zero.
    if (numberOfSteps < 2) {
        return mValue;
    }
    const auto intervals = static_cast<float>(numberOfSteps - 1);
    // With 5 steps there are 4 intervals: 0.6 becomes 2.4, is rounded to 2 and yields 0.5.
    return static_cast<float>(runtime::RoundToInt(mValue * intervals)) / intervals;
}

void UIProgressBar::Set(float value, bool notify) {
    const float before = Value();
    mValue = MathEx::Clamp01(value);
    // Compares the rounded values. With 5 steps, a change from 0.5 to 0.6 is stored, but nobody is
    // notified because both read as 0.5.
    if (!MathConsts::NumberEqual(before, Value())) {
        ApplyChange(notify);
    }
}

void UIProgressBar::SetValueForce(float value, bool notify) {
    mValue = value;
    ApplyChange(notify);
}

// An inactive bar is redrawn without running its handlers. The redraw follows the handlers, so it
// shows a value that they have changed.
void UIProgressBar::ApplyChange(bool notify) {
    if (!mStarted) {
        return;
    }
    if (notify && WgtTools::IsActive(this)) {
        ExecuteOnChange();
    }
    ForceUpdate();
}

void UIProgressBar::ExecuteOnChange() {
    const runtime::ScopedAssign announcing(current, this);
    EventDelegate::Execute(onChange);
}

// Keeps a bar that starts or is resized within another bar's handler from announcing itself.
// Changes made through Set do not pass through here and are announced even then.
void UIProgressBar::NotifyUnlessNested() {
    if (current == nullptr) {
        ExecuteOnChange();
    }
}

void UIProgressBar::CallonDragFinished() {
    if (m_onDragFinished.Exists()) {
        m_onDragFinished.Call(SelectCallbackId(s_DicProgressFiniish, &GetNode()));
    }
}

void UIProgressBar::OnPan(runtime::Vec2 delta) {
    if (!Enabled()) {
        return;
    }
    const float along = isHorizontal() ? delta.x : delta.y;
    // Starts from the unrounded value. With 5 steps, two pans of 0.07 from 0.5 store 0.57 and then
    // 0.64, and the second one moves the visible value to 0.75.
    const float value = MathEx::Clamp01(isInverted() ? mValue - along : mValue + along);
    Set(value, true);
    mValue = value;  // A handler may have snapped the value, which would keep small pans from adding up.
}

float UIProgressBar::ScreenToValue(runtime::Vec2 screenPoint) {
    if (!mCam) {
        mCam = WgtTools::FindCameraForLayer(GetNode().Layer());
    }
    const runtime::Transform& transform = Transform();
    const runtime::Ray ray = mCam->ScreenRay(screenPoint);
    float distance = 0;
    if (!Hit(ray, runtime::Plane::Through(-transform.Forward(), transform.Position()), distance)) {
        return Value();
    }
    const Vec3 local = UISpace::ToLocal(transform, ray.At(distance));
    return LocalToValue({local.x, local.y});
}

float UIProgressBar::LocalToValue(runtime::Vec2 point) {
    if (!mFG) {
        return Value();
    }
    const Quad corners = mFG->GetLocalCorners();
    const Vec3 size = corners[2] - corners[0];
    // With corners at -100 and 100, a point at 50 gives 150 / 200 = 0.75, or 0.25 on an inverted
    // bar.
    const float value = isHorizontal() ? (point.x - corners[0].x) / size.x : (point.y - corners[0].y) / size.y;
    return isInverted() ? 1 - value : value;
}

// The look.

float UIProgressBar::alpha() const {
    return mFG ? mFG->GetAlpha() : mBG ? mBG->GetAlpha() : 1;
}

void UIProgressBar::Setalpha(float value) {
    FadeWithCollider(mFG.Get(), value);
    FadeWithCollider(mBG.Get(), value);
    FadeWithCollider(thumb ? thumb->GetNode().Get<UIWidget>() : nullptr, value);
}

void UIProgressBar::SetfillDirection(eFillDirection value) {
    if (std::exchange(mFill, value) != value && mStarted) {
        ForceUpdate();
    }
}

bool UIProgressBar::isHorizontal() const {
    return mFill == eFillDirection::eLeftToRight || mFill == eFillDirection::eRightToLeft;
}

// Local y grows upward, so a bar that fills from the top counts as inverted.
bool UIProgressBar::isInverted() const {
    return mFill == eFillDirection::eRightToLeft || mFill == eFillDirection::eTopToBottom;
}

UIWidget* UIProgressBar::foregroundWidget() const {
    return mFG.Get();
}

void UIProgressBar::SetforegroundWidget(UIWidget* value) {
    // An earlier mark is kept even if this call changes nothing.
    mIsDirty |= std::exchange(mFG, value) != value;
}

UIWidget* UIProgressBar::backgroundWidget() const {
    return mBG.Get();
}

void UIProgressBar::SetbackgroundWidget(UIWidget* value) {
    mIsDirty |= std::exchange(mBG, value) != value;
}

void UIProgressBar::ForceUpdate() {
    using UIEnum::eUISpriteFillDirection;
    mIsDirty = false;
    auto* sprite = dynamic_cast<UIBasicSprite*>(mFG.Get());
    if (sprite != nullptr && sprite->SpriteType() == UIEnum::eUISpriteType::eFilled) {
        // Other fill directions, which have no counterpart among those of the bar, are left as
        // they are set on the sprite.
        if (sprite->fillDirection() == eUISpriteFillDirection::eHorizontal ||
            sprite->fillDirection() == eUISpriteFillDirection::eVertical) {
            sprite->SetfillDirection(isHorizontal() ? eUISpriteFillDirection::eHorizontal
                                                    : eUISpriteFillDirection::eVertical);
            sprite->Setinvert(isInverted());
        }
        sprite->SetfillAmount(Value());
    } else if (mFG) {
        SetForegroundRange(0, Value());
        mFG->SetEnabled(Value() >= kMinShownValue);
    }
    // The background serves as the track only if there is no foreground.
    if (thumb && (mFG || mBG)) {
        PlaceThumbOn(mFG ? *mFG : *mBG);
    }
}

void UIProgressBar::SetForegroundRange(float low, float high) {
    // Mirrors the range on an inverted bar and swaps its ends, so that from stays the lower one: 0
    // to 0.3 becomes 0.7 to 1.
    const float from = isInverted() ? 1 - high : low;
    const float to = isInverted() ? 1 - low : high;
    mFG->SetdrawRegion(isHorizontal() ? Vec4{from, 0, to, 1} : Vec4{0, from, 1, to});
}

void UIProgressBar::PlaceThumbOn(UIWidget& track) {
    const Quad corners = track.GetLocalCorners();
    const Vec4 border = track.GetBorder();
    // The thumb moves within the borders of the track and is centred across it. From -100 to 100
    // with borders of 10, a value of 0.25 puts it at -90 + 0.25 * 180 = -45.
    const float along = isInverted() ? 1 - Value() : Value();
    const Vec3 point{runtime::Lerp(corners[0].x + border.x, corners[2].x - border.z, isHorizontal() ? along : 0.5f),
                     runtime::Lerp(corners[0].y + border.y, corners[2].y - border.w, isHorizontal() ? 0.5f : along), 0};
    SetThumbPosition(track, point);
}

void UIProgressBar::SetThumbPosition(const UIWidget& track, Vec3 point) {
    const runtime::Transform* parent = WgtTools::ParentOf(*thumb);
    const Vec3 target = UISpace::Convert(point, &track.Transform(), parent);
    if (parent != nullptr) {
        Vec3 local = WgtTools::Round(target);
        local.z = 0;
        // Positions that are practically unchanged are not written again.
        if (Length(thumb->LocalPosition() - local) > 0.001f) {
            thumb->SetLocalPosition(local);
        }
    } else if (Length(thumb->Position() - target) > 0.00001f) {
        thumb->SetPosition(target);
    }
}

}  // namespace LightQz
