/*
 * Paints a field of colours into a texture and keeps the picked point, the colour and the marker
 * in step with pointer, panning and code. One function defines the colour at a point, and
 * painting, picking and searching all use it, so the player gets the colour that is shown. Both
 * ways of selecting end in the same step, which stores the result, moves the marker and notifies
 * the listeners. The size and the texture exist only after `Start`.
 */
#include "ui/controls/field/UIColorPicker.h"

#include <algorithm>
#include <limits>

#include "runtime/animation/Curve.h"
#include "runtime/core/Scope.h"
#include "runtime/graphics/Camera.h"
#include "runtime/graphics/Texture.h"
#include "ui/core/UISpace.h"
#include "ui/core/image/UITexture.h"
#include "ui/input/UICamera.h"

namespace LightQz {
namespace {

const runtime::Described<UIColorPicker> describedUIColorPicker;

/// Spreads the values evenly from 0 to 1.
runtime::AnimationCurve MakeHueCurve(std::initializer_list<float> values) {
    std::vector<runtime::CurveKey> keys;
    for (const float value : values) {
        // The number of keys so far serves as the index, so eight values get the times 0, 1/7, 2/7
        // and so on up to 1. At least two values are needed, or the divisor is 0.
        keys.push_back(
            {.time = static_cast<float>(keys.size()) / static_cast<float>(values.size() - 1), .value = value});
    }
    return runtime::AnimationCurve(std::move(keys));
}

}  // namespace

void UIColorPicker::Describe(runtime::TypeInfo<UIColorPicker>& type) {
    type.Name("LightQz.CommonSystem.UICommon.UI.UIColorPicker")
        .Base<StreamDataBehaviour>()
        .Field("value", &UIColorPicker::value)
        .Field("selectionWidget", &UIColorPicker::selectionWidget)
        .Field("onChange", &UIColorPicker::onChange)
        .Message("OnPress", &UIColorPicker::OnPress)
        .Message("OnDrag", &UIColorPicker::OnDrag)
        .Message("OnPan", &UIColorPicker::OnPan);
}

runtime::Color UIColorPicker::Sample(float x, float y) {
    // Read in columns, the keys are red, yellow, green, cyan, blue, magenta, red and finally grey,
    // which gives the right edge a scale without hue.
    static const runtime::AnimationCurve red = MakeHueCurve({1, 1, 0, 0, 0, 1, 1, 0.5f}),
                                         green = MakeHueCurve({0, 1, 1, 1, 0, 0, 0, 0.5f}),
                                         blue = MakeHueCurve({0, 0, 0, 1, 1, 1, 0, 0.5f});
    const runtime::Vec3 hue{red.At(x), green.At(x), blue.At(x)};
    // The lower half runs from black to the pure hue, and the upper half from there to white. At
    // 0.25 the hue has half its brightness, and at 0.75 it is halfway to white.
    const runtime::Vec3 color = y < 0.5f ? hue * (2 * y) : runtime::Lerp(hue, {1, 1, 1}, 2 * y - 1);
    return {color.x, color.y, color.z, 1};
}

// Painting and the search by colour share this mapping, so the point that is found belongs to the
// pixel that was painted.
runtime::Vec2 UIColorPicker::PointOfPixel(int32_t x, int32_t y) const {
    return {static_cast<float>(x - 1) / static_cast<float>(mWidth),
            static_cast<float>(y - 1) / static_cast<float>(mHeight)};
}

void UIColorPicker::Start() {
    mUITex = GetNode().Get<UITexture>();
    mCam = UICamera::FindCameraForLayer(GetNode().Layer());
    mWidth = mUITex->width();
    mHeight = mUITex->height();
    mTex = runtime::Make<runtime::Texture2D>(mWidth, mHeight, runtime::PixelFormat::Rgb24);
    for (int32_t y = 0; y < mHeight; ++y) {
        for (int32_t x = 0; x < mWidth; ++x) {
            const runtime::Vec2 point = PointOfPixel(x, y);
            mTex->SetPixel(x, y, Sample(point.x, point.y));
        }
    }
    mUITex->SetMainTexture(mTex.Get());
    // This puts the marker on the initial colour, and it also runs `onChange` once.
    Select(value);
}

void UIColorPicker::OnNodeDestroyed() {
    // The picker made this texture itself, so it also has to destroy it.
    runtime::Destroy(mTex.Get());
}

void UIColorPicker::Select(runtime::Vec2 point) {
    point = {std::clamp(point.x, 0.0f, 1.0f), std::clamp(point.y, 0.0f, 1.0f)};
    Pick(point, Sample(point.x, point.y));
}

runtime::Vec2 UIColorPicker::Select(runtime::Color color) {
    // Before `Start` there is no field to search. The colour is only stored, without a
    // notification, and `Start` selects it later.
    if (!mUITex) {
        value = color;
        return mPos;
    }
    runtime::Vec2 nearest = mPos;
    float leastDistance = std::numeric_limits<float>::max();
    for (int32_t y = 0; y < mHeight; ++y) {
        for (int32_t x = 0; x < mWidth; ++x) {
            const runtime::Vec2 point = PointOfPixel(x, y);
            const runtime::Color d = Sample(point.x, point.y) - color;
            // Each pixel is tried, so the cost grows with the area of the widget. Squared
            // distances are enough to compare, alpha is ignored, and the first of equal matches
            // wins.
            if (const float distance = d.r * d.r + d.g * d.g + d.b * d.b; distance < leastDistance) {
                leastDistance = distance;
                nearest = point;
            }
        }
    }
    // The requested colour is kept rather than the sampled one, so `value` stays exact even if the
    // field does not contain it.
    Pick(nearest, color);
    return mPos;
}

void UIColorPicker::Pick(runtime::Vec2 point, runtime::Color color) {
    mPos = point;
    value = color;
    if (selectionWidget && mUITex && mCam) {
        // Corners 0 and 2 lie opposite each other, so blending between them turns the 0 to 1 point
        // into a local position. `SelectUnderPointer` does the reverse.
        const Quad corners = mUITex->GetLocalCorners();
        const runtime::Vec3 local{runtime::Lerp(corners[0].x, corners[2].x, point.x),
                                  runtime::Lerp(corners[0].y, corners[2].y, point.y), 0};
        WgtMath::OverlayPositionWorldCam(selectionWidget->Transform(), UISpace::ToWorld(Transform(), local),
                                         *mCam->cachedCamera());
    }
    // Listeners can read `current` to learn which picker has changed.
    const runtime::ScopedAssign notifying(current, this);
    EventDelegate::Execute(onChange);
}

void UIColorPicker::OnPress(bool isPressed) {
    // A controller press does not point at a place in the field; `OnPan` moves the selection by
    // steps instead.
    if (isPressed && UICamera::currentScheme() != UIEnum::eControlScheme::eController) {
        SelectUnderPointer();
    }
}

void UIColorPicker::OnDrag(runtime::Vec2 /*delta*/) {
    SelectUnderPointer();
}

void UIColorPicker::OnPan(runtime::Vec2 delta) {
    if (Enabled()) {
        // `Select` clamps the sum, so panning by 0.1 from 0.95 stops at 1.
        Select(mPos + delta);
    }
}

void UIColorPicker::SelectUnderPointer() {
    if (!Enabled() || !mUITex || !mCam) {
        return;
    }
    const runtime::Vec2 pointer = UICamera::lastEventPosition();
    const runtime::Vec3 local =
        UISpace::ToLocal(Transform(), mCam->cachedCamera()->ScreenToWorld({pointer.x, pointer.y, 0}));
    const Quad corners = mUITex->GetLocalCorners();
    const runtime::Vec3 offset = local - corners[0], size = corners[2] - corners[0];
    // With corners at (-100, -50) and (100, 50), a pointer at (50, 0) gives (0.75, 0.5). A drag
    // that leaves the widget is clamped to its edge.
    Select(runtime::Vec2{offset.x / size.x, offset.y / size.y});
}

}  // namespace LightQz
