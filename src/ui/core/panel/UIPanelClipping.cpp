// The panel's clip region: visibility tests, anchoring, corners and sides, and constraining content.

#include <algorithm>
#include <cmath>

#include "kernel/math/MathEx.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Numbers.h"
#include "runtime/graphics/Camera.h"
#include "ui/controls/scroll/UIScrollView.h"
#include "ui/controls/tween/SpringPosition.h"
#include "ui/core/UISpace.h"
#include "ui/core/WgtMath.h"
#include "ui/core/WgtTools.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/core/panel/UIRoot.h"

namespace LightQz {

using namespace runtime;

namespace {

/// Smaller changes of the clip region are ignored.
bool ClipValueDiffers(float a, float b) {
    return std::abs(a - b) > 0.001f;
}

/// The size of a pixel in the panel's space, if its view size is the screen in pixels, or else 1.
float ViewPixelSize(UIPanel& panel) {
    const UIRoot* root = panel.clipping() == UIEnum::eClipping::eNone ? panel.root() : nullptr;
    return root != nullptr ? root->pixelSizeAdjustment() : 1;
}

Quad CornersOfRegion(Vec4 region) {
    const float x0 = region.x - region.z * 0.5f, y0 = region.y - region.w * 0.5f;
    const float x1 = x0 + region.z, y1 = y0 + region.w;
    return {{{x0, y0, 0}, {x0, y1, 0}, {x1, y1, 0}, {x1, y0, 0}}};
}

Quad MovedQuad(Quad points, Vec3 offset) {
    for (Vec3& point : points) {
        point += offset;
    }
    return points;
}

}  // namespace

void UIPanel::Setclipping(UIEnum::eClipping value) {
    if (std::exchange(mClipping, value) != value) {
        InvalidateClipping();
    }
}

Texture2D* UIPanel::clipTexture() const {
    return mClipTexture.Get();
}

void UIPanel::SetclipTexture(Texture2D* value) {
    mClipTexture = value;
}

void UIPanel::SetbaseClipRegion(Vec4 value) {
    if (ClipValueDiffers(value.x, mClipRange.x) || ClipValueDiffers(value.y, mClipRange.y) ||
        ClipValueDiffers(value.z, mClipRange.z) || ClipValueDiffers(value.w, mClipRange.w)) {
        mClipRange = value;
        InvalidateClipping();
        if (auto* view = GetNode().Get<UIScrollView>()) {
            view->OnClipRegionChanged();
        }
        onClipMove(this);
    }
}

void UIPanel::SetclipOffset(Vec2 value) {
    if (ClipValueDiffers(value.x, mClipOffset.x) || ClipValueDiffers(value.y, mClipOffset.y)) {
        mClipOffset = value;
        InvalidateClipping();
        onClipMove(this);
    }
}

void UIPanel::ScrollTo(Vec3 position) {
    const Vec3 old = Transform().LocalPosition();
    position = {std::isfinite(position.x) ? position.x : old.x, std::isfinite(position.y) ? position.y : old.y,
                std::isfinite(position.z) ? position.z : old.z};
    Transform().SetLocalPosition(position);
    SetclipOffset(mClipOffset - Vec2{position.x - old.x, position.y - old.y});
}

void UIPanel::InvalidateClipping() {
    mResized = true;
    mMatrixFrame = -1;
    for (const Ref<UIPanel>& panel : list()) {
        if (panel->mParentPanel == this) {
            panel->InvalidateClipping();
        }
    }
}

int UIPanel::clipCount() const {
    int count = 0;
    for (const UIPanel* panel = this; panel != nullptr; panel = panel->mParentPanel.Get()) {
        count += panel->hasClipping() ? 1 : 0;
    }
    return count;
}

Vec2 UIPanel::GetViewSize() const {
    return UsesRegion() ? Vec2{mClipRange.z, mClipRange.w} : WgtTools::GetScreenSize();
}

Vec4 UIPanel::finalClipRegion() const {
    const Vec2 center = UsesRegion() ? ClipCenter() : Vec2{};
    const Vec2 size = GetViewSize();
    return {center.x, center.y, size.x, size.y};
}

bool UIPanel::usedForUI() {
    const Camera* camera = anchorCamera();
    return camera != nullptr && camera->orthographic;
}

void UIPanel::UpdateTransformMatrix() {
    const int frame = Time::FrameNumber();
    if (mMatrixFrame != frame) {
        mMatrixFrame = frame;
        worldToLocal = Transform().WorldToLocal();
        const Vec2 halfSize = GetViewSize() * ViewPixelSize(*this) * 0.5f;
        mMin = ClipCenter() - halfSize;
        mMax = ClipCenter() + halfSize;
    }
}

bool UIPanel::IsVisible(const Quad& worldCorners) {
    UpdateTransformMatrix();
    Vec3 min = worldToLocal.AffinePoint(worldCorners[0]), max = min;
    for (std::size_t i = 1; i < worldCorners.size(); ++i) {
        const Vec3 corner = worldToLocal.AffinePoint(worldCorners[i]);
        min = Min(min, corner);
        max = Max(max, corner);
    }
    return !(max.x < mMin.x || max.y < mMin.y || min.x > mMax.x || min.y > mMax.y);
}

bool UIPanel::IsVisibleWorldPos(Vec3 position) {
    return mAlpha >= UIWidget::kMinVisibleAlpha &&
           (!hasClipping() || IsVisible({position, position, position, position}));
}

bool UIPanel::IsVisibleUIWidget(UIWidget* widget) {
    if (widget == nullptr) {
        throw NullReferenceError();
    }
    std::optional<Quad> corners;
    for (UIPanel* panel = this; panel != nullptr; panel = panel->mParentPanel.Get()) {
        if (!panel->hasClipping() && !widget->hideIfOffScreen) {
            continue;
        }
        if (!corners) {
            corners = widget->GetWorldCorners();
        }
        if (!panel->IsVisible(*corners)) {
            return false;
        }
    }
    return true;
}

bool UIPanel::Affects(const UIWidget* widget) const {
    if (widget == nullptr || !widget->panel) {
        return false;
    }
    for (const UIPanel* panel = this; panel != nullptr; panel = panel->mParentPanel.Get()) {
        if (widget->panel == panel) {
            return true;
        }
        if (!panel->hasCumulativeClipping()) {
            return false;
        }
    }
    return false;
}

void UIPanel::OnAnchor() {
    if (!UsesRegion()) {
        return;
    }
    const Quad current = MovedQuad(GetLocalCorners(), Transform().LocalPosition());
    const Vec2 origin = Vec2{Transform().LocalPosition().x, Transform().LocalPosition().y} + mClipOffset;
    const auto [left, bottom, right, top] = GetAnchoredSides({current[0].x, current[0].y, current[2].x, current[2].y}) -
                                            Vec4{origin.x, origin.y, origin.x, origin.y};
    SetbaseClipRegion({MathEx::LerpNumber(left, right, 0.5f), MathEx::LerpNumber(bottom, top, 0.5f),
                       std::max({right - left, 2.0f, mClipSoftness.x}),
                       std::max({top - bottom, 2.0f, mClipSoftness.y})});
}

void UIPanel::SetRect(float x, float y, float newWidth, float newHeight) {
    const auto evenSize = [](float size) { return static_cast<float>(std::max(RoundHalfUp(size) & ~1, 2)); };
    MoveAnchorsTo(x, y, newWidth, newHeight);
    SetbaseClipRegion({std::floor(x + 0.5f), std::floor(y + 0.5f), evenSize(newWidth), evenSize(newHeight)});
}

Quad UIPanel::GetLocalCorners() {
    return UsesRegion() ? CornersOfRegion(finalClipRegion())
                        : UISpace::Convert(GetWorldCorners(), nullptr, &Transform());
}

Quad UIPanel::GetWorldCorners() {
    Quad corners = CornersOfRegion(finalClipRegion());
    if (UsesRegion()) {
        for (Vec3& corner : corners) {
            corner = Transform().ToWorld(corner);
        }
        return corners;
    }
    if (const Camera* camera = anchorCamera()) {
        return WgtTools::GetWorldCornersDepth(*camera, GetCameraRayDistance());
    }
    return anchorOffset ? MovedQuad(corners, UISpace::PositionOf(Transform())) : corners;
}

Quad UIPanel::GetSides(runtime::Transform* relativeTo) {
    if (UsesRegion()) {
        const Quad corners = CornersOfRegion(finalClipRegion());
        Quad sides;
        for (std::size_t i = 0; i < sides.size(); ++i) {
            sides[i] = (corners[i] + corners[(i + 1) % corners.size()]) * 0.5f;
        }
        return UISpace::Convert(sides, &Transform(), relativeTo);
    }
    if (const Camera* camera = anchorCamera(); camera != nullptr && anchorOffset) {
        const Quad sides = WgtTools::GetSidesDepth(*camera, GetCameraRayDistance());
        return UISpace::Convert(MovedQuad(sides, UISpace::PositionOf(Transform())), nullptr, relativeTo);
    }
    return UIRect::GetSides(relativeTo);
}

Vec3 UIPanel::CalculateConstrainOffset(Vec2 min, Vec2 max) {
    constexpr float kEmptyLengthSquared = 1e-5f;
    if (Dot(min, min) <= kEmptyLengthSquared && Dot(max, max) <= kEmptyLengthSquared) {
        return {};
    }
    const Vec4 region = finalClipRegion();
    const Vec2 center{region.x, region.y};
    Vec2 halfSize = Vec2{region.z, region.w} * 0.5f;
    if (softBorderPadding && mClipping == UIEnum::eClipping::eSoftClip) {
        halfSize -= mClipSoftness;
    }
    const Vec2 offset = WgtMath::ConstrainRect(min, max, center - halfSize, center + halfSize);
    return {offset.x, offset.y, 0};
}

Vec3 UIPanel::OffsetIntoView(Vec2 min, Vec2 max) {
    const float pixelSize = ViewPixelSize(*this);
    return CalculateConstrainOffset(min / pixelSize, max / pixelSize) * pixelSize;
}

bool UIPanel::ConstrainTargetToBounds(runtime::Transform* target, Bounds& bounds, bool immediate) {
    const Vec3 min = bounds.Min(), max = bounds.Max();
    const Vec3 offset = OffsetIntoView({min.x, min.y}, {max.x, max.y});
    if (Dot(offset, offset) == 0) {
        return false;
    }
    if (target == nullptr) {
        throw NullReferenceError();
    }
    if (immediate) {
        target->SetLocalPosition(target->LocalPosition() + offset);
        bounds.center += offset;
        if (auto* spring = target->GetNode().Get<SpringPosition>()) {
            spring->SetEnabled(false);
        }
    } else {
        SpringPosition* spring = SpringPosition::Begin(target->GetNode(), target->LocalPosition() + offset, 13);
        spring->ignoreTimeScale = true;
        spring->worldSpace = false;
    }
    return true;
}

bool UIPanel::ConstrainTargetToBoundsTransform(runtime::Transform* target, bool immediate) {
    Bounds bounds = WgtMath::CalculateRelativeWidgetBounds(&Transform(), target, false, true);
    return ConstrainTargetToBounds(target, bounds, immediate);
}

}  // namespace LightQz
