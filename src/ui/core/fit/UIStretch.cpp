/*
 * Computes a size from the container or the screen and writes it to the node. `Fit` obtains the
 * area, `SizeWithin` applies the style to it, and `Resize` stores the result in the widget, the
 * panel's clip region or the scale. The resize callback is held from `Wake` until the node is
 * destroyed, so it still arrives after `runOnlyOnce` has disabled the component.
 */
#include "ui/core/fit/UIStretch.h"

#include "runtime/animation/ClipPlayer.h"
#include "runtime/core/Numbers.h"
#include "ui/core/image/UIAtlas.h"
#include "ui/core/image/UISprite.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/core/panel/UIRoot.h"
#include "ui/input/UICamera.h"

namespace LightQz {

using namespace runtime;
using UIEnum::eUIStretchStyle;

static const Described<UIStretch> describedUIStretch;

void UIStretch::Wake() {
    mAnim = GetNode().Get<ClipPlayer>();
    UICamera::RegistOnScreenResize(Bind<&UIStretch::ScreenSizeChanged>(this));
}

void UIStretch::OnNodeDestroyed() {
    UICamera::RemoveOnScreenResize(Bind<&UIStretch::ScreenSizeChanged>(this));
}

bool UIStretch::Fit() {
    // Neither case counts as a fit, so a component with `runOnlyOnce` stays enabled and reacts
    // when a style is set or the animation ends.
    if (style == eUIStretchStyle::eNone || (mAnim && mAnim->Playing())) {
        return false;
    }
    const std::optional<Rect> rect = ContainerRect(GetNode().Parent());
    if (!rect) {
        return false;
    }
    Vec2 area{rect->width, rect->height};
    // Without a container the area is in screen pixels and is scaled to the root's units:
    // 1920x1080 with an `activeHeight` of 720 becomes 1280x720. The test of `area.y` also keeps
    // the division away from zero.
    if (!container && mRoot && mRoot->pixelSizeAdjustment() != 1 && area.y > 1) {
        area *= static_cast<float>(mRoot->activeHeight()) / area.y;
    }
    Resize(SizeWithin(area));
    return true;
}

Vec2 UIStretch::SizeWithin(Vec2 area) const {
    const Vec2 matchingWidth{area.x, initialSize.y * area.x / initialSize.x};
    const Vec2 matchingHeight{initialSize.x * area.y / initialSize.y, area.y};
    // With an initial size of 200x100 and an area of 300x300, the ratio 1 is below 2, so the area
    // is narrower. Filling then takes 600x300, which covers the area and overflows sideways, and
    // fitting takes 300x150, which lies inside it.
    const bool isAreaNarrower = area.x / area.y < initialSize.x / initialSize.y;
    switch (style) {
        // Both components are multiplied by the height: (0.5, 1) in an area 720 high gives
        // 360x720.
        case eUIStretchStyle::eBasedOnHeight: return relativeSize * area.y;
        case eUIStretchStyle::eFillKeepingRatio: return isAreaNarrower ? matchingHeight : matchingWidth;
        case eUIStretchStyle::eFitInternalKeepingRatio: return isAreaNarrower ? matchingWidth : matchingHeight;
        default: return Scale(area, relativeSize);
    }
}

void UIStretch::Resize(Vec2 size) {
    const auto* sprite = GetNode().Get<UISprite>();
    UIAtlas* atlas = sprite != nullptr ? sprite->atlas() : nullptr;
    // The padding is scaled by the atlas's pixel size if the node has a sprite with an atlas, and
    // is used as it is otherwise.
    size -= borderPadding * (atlas != nullptr ? atlas->pixelSize() : 1);

    const bool setsWidth = style != eUIStretchStyle::eVertical, setsHeight = style != eUIStretchStyle::eHorizontal;
    // This remains 1 for a widget or a panel, whose size already carries the result; a leftover
    // scale would enlarge it a second time.
    Vec3 scale{1, 1, 1};
    if (auto* widget = GetNode().Get<UIWidget>()) {
        if (setsWidth) {
            widget->Setwidth(RoundToInt(size.x));
        }
        if (setsHeight) {
            widget->Setheight(RoundToInt(size.y));
        }
    } else if (auto* panel = GetNode().Get<UIPanel>()) {
        const Vec4 old = panel->baseClipRegion();
        // The first two components are kept, so the region changes its size but not its centre.
        panel->SetbaseClipRegion({old.x, old.y, setsWidth ? size.x : old.z, setsHeight ? size.y : old.w});
    } else {
        const Vec3 old = Transform().LocalScale();
        scale = {setsWidth ? size.x : old.x, setsHeight ? size.y : old.y, old.z};
    }
    // Skips the write when the scale is already right, as this can run in every frame.
    if (scale != Transform().LocalScale()) {
        Transform().SetLocalScale(scale);
    }
}

void UIStretch::Describe(TypeInfo<UIStretch>& type) {
    type.Name("LightQz.CommonSystem.UICommon.UI.UIStretch")
        .Base<ContainerFitter>()
        .Field("style", &UIStretch::style)
        .Field("relativeSize", &UIStretch::relativeSize)
        .Field("initialSize", &UIStretch::initialSize)
        .Field("borderPadding", &UIStretch::borderPadding);
}

}  // namespace LightQz
