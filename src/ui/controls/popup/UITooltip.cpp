/*
 * Fades one shared tooltip window in and out. SetText fills the label, fits the background, then
 * places the window by its new size and sets mTarget to 1; hiding just sets mTarget to 0. The
 * visible change happens in Update, which eases mCurrent towards mTarget and derives alpha,
 * position and scale from it. SetAlpha reaches only the widgets that Start collected.
 */
#include "ui/controls/popup/UITooltip.h"

#include <algorithm>

#include "runtime/core/Numbers.h"
#include "runtime/graphics/Camera.h"
#include "ui/core/UISpace.h"
#include "ui/core/WgtTools.h"
#include "ui/core/image/UISprite.h"
#include "ui/input/UICamera.h"
#include "ui/text/UILabel.h"

namespace LightQz {

static const runtime::Described<UITooltip> describedUITooltip;

void UITooltip::Describe(runtime::TypeInfo<UITooltip>& type) {
    type.Name("LightQz.CommonSystem.UICommon.UI.UITooltip")
        .Base<StreamDataBehaviour>()
        .Field("uiCamera", &UITooltip::uiCamera)
        .Field("text", &UITooltip::text)
        .Field("tooltipRoot", &UITooltip::tooltipRoot)
        .Field("background", &UITooltip::background)
        .Field("appearSpeed", &UITooltip::appearSpeed)
        .Field("scalingTransitions", &UITooltip::scalingTransitions);
}

void UITooltip::Show(std::string_view tooltipText) {
    if (mInstance) {
        mInstance->SetText(tooltipText);
    }
}

void UITooltip::Start() {
    const std::vector<UIWidget*> widgets = GetNode().GetAllBelow<UIWidget>();
    mWidgets.assign(widgets.begin(), widgets.end());
    mPos = Transform().LocalPosition();
    if (!uiCamera) {
        uiCamera = WgtTools::FindCameraForLayer(GetNode().Layer());
    }
    SetAlpha(0);
}

void UITooltip::Update() {
    // The second test ends the tooltip when its node was set but now reads as null, whatever the
    // comparison says.
    if (mTooltip != UICamera::tooltipObject() || (mTooltip.WasSet() && !mTooltip)) {
        mTooltip = nullptr;
        mTarget = 0;
    }
    if (mCurrent == mTarget) {
        return;
    }
    mCurrent = runtime::Lerp(mCurrent, mTarget, RealTime::deltaTime() * appearSpeed);
    // Each step covers a share of the remaining distance, so this snap is what makes the two
    // values equal and lets the early return take effect.
    if (std::abs(mCurrent - mTarget) < 0.001f) {
        mCurrent = mTarget;
    }
    SetAlpha(mCurrent * mCurrent);
    if (scalingTransitions) {
        // At mCurrent 0 a window of 200 by 40 starts 50 to the left and 10 up at scale 1.5, which
        // leaves its centre in place if its origin is the top left corner.
        const runtime::Vec3 offset = runtime::Vec3{mSize.x, -mSize.y, 0} * 0.25f;
        Transform().SetLocalPosition(runtime::Lerp(mPos - offset, mPos, mCurrent));
        Transform().SetLocalScale(runtime::Vec3{1, 1, 1} * (1.5f - 0.5f * mCurrent));
    }
}

void UITooltip::SetAlpha(float alpha) {
    for (const runtime::Ref<UIWidget>& widget : mWidgets) {
        if (widget) {
            widget->SetAlpha(alpha);
        }
    }
}

void UITooltip::SetText(std::string_view tooltipText) {
    if (!text || tooltipText.empty()) {
        mTooltip = nullptr;
        mTarget = 0;
        return;
    }
    mTarget = 1;
    mTooltip = UICamera::tooltipObject();
    text->Settext(tooltipText);
    FitToText();
    mPos = FindPosition();
    Transform().SetLocalPosition(mPos);
    (tooltipRoot ? *tooltipRoot : text->GetNode()).Broadcast("UpdateAnchors");
}

void UITooltip::FitToText() {
    const runtime::Vec3 scale = text->Transform().LocalScale();
    mSize = runtime::Scale(text->printedSize(), {scale.x, scale.y});
    if (background) {
        // The label's offset from the top left corner is repeated on the opposite sides.
        const auto [left, bottom, right, top] = background->GetBorder();
        const runtime::Vec3 offset = text->Transform().LocalPosition();
        // With borders of 4, a label at (10, -6) and a text of 100 by 20, the size is 100 + 8 + 12
        // = 120 by 20 + 8 + 4 = 32.
        mSize += {left + right + 2 * (offset.x - left), bottom + top + 2 * (-offset.y - bottom)};
        background->Setwidth(runtime::RoundToInt(mSize.x));
        background->Setheight(runtime::RoundToInt(mSize.y));
    }
}

runtime::Vec3 UITooltip::FindPosition() const {
    const runtime::Vec2 pointer = UICamera::lastEventPosition(), screen = WgtTools::GetScreenSize();
    // The window extends right and down from its position, so x has an upper limit and y a lower
    // one: on a screen 800 wide, a window of 200 with the pointer at 700 gets 600 - 400 = 200.
    if (!uiCamera) {
        return {std::min(pointer.x, screen.x - mSize.x) - screen.x / 2, std::max(pointer.y, mSize.y) - screen.y / 2, 0};
    }
    const runtime::Transform* parent = WgtTools::ParentOf(Transform());
    const float activeSize = uiCamera->orthographicSize / (parent != nullptr ? parent->Scale().y : 1);
    // Half the screen height corresponds to activeSize, so this converts the window's size from
    // parent units to pixels.
    const runtime::Vec2 pixels = mSize * (screen.y / 2 / activeSize);
    const float x = std::min(std::clamp(pointer.x / screen.x, 0.0f, 1.0f), 1 - pixels.x / screen.x);
    const float y = std::max(std::clamp(pointer.y / screen.y, 0.0f, 1.0f), pixels.y / screen.y);
    const runtime::Vec3 world = uiCamera->ViewportToWorld({x, y, 0});
    const runtime::Vec3 local = UISpace::Convert(world, nullptr, parent), rounded = WgtTools::Round(local);
    return {rounded.x, rounded.y, local.z};
}

}  // namespace LightQz
