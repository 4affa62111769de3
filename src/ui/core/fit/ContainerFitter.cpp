/*
 * Works out the rectangle that a subclass's `Fit` uses, from a container or from the camera's
 * pixel viewport, and decides when `Fit` runs. `Start` resolves the container, the camera and the
 * root before the first fit, because `ContainerRect` reads all three. With `runOnlyOnce`, a fit
 * that returns true disables the component, while one that returns false leaves it enabled to try
 * again at the next `Update`.
 */
#include "ui/core/fit/ContainerFitter.h"

#include "runtime/graphics/Camera.h"
#include "runtime/platform/Device.h"
#include "ui/core/WgtTools.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/core/panel/UIRoot.h"

namespace LightQz {

using namespace runtime;

void ContainerFitter::Start() {
    // The older reference is emptied as its node is taken over. If `container` is already set, it
    // wins and the older one stays unused.
    if (!container && widgetContainer) {
        container = &std::exchange(widgetContainer, nullptr)->GetNode();
    }
    if (!uiCamera) {
        uiCamera = WgtTools::FindCameraForLayer(GetNode().Layer());
    }
    mRoot = GetNode().GetAbove<UIRoot>(true);
    Update();
    // Set last, so that a change of the screen size before this point cannot fit with an
    // unresolved camera or root.
    mStarted = true;
}

void ContainerFitter::Update() {
    if (Fit() && runOnlyOnce) {
        SetEnabled(false);
    }
}

void ContainerFitter::ScreenSizeChanged() {
    // Without `runOnlyOnce` an enabled component fits in every `Update` anyway.
    if (mStarted && runOnlyOnce) {
        Update();
    }
}

std::optional<Rect> ContainerFitter::ContainerRect(const Node* space) const {
    if (!container) {
        return uiCamera ? std::optional(uiCamera->PixelViewport()) : std::nullopt;
    }
    runtime::Transform* relativeTo = space != nullptr ? &space->Transform() : nullptr;
    Bounds bounds;
    if (auto* widget = container->Get<UIWidget>()) {
        bounds = widget->CalculateBounds(relativeTo);
    } else if (const auto* panel = container->Get<UIPanel>()) {
        if (panel->clipping() == UIEnum::eClipping::eNone) {
            const Vec3 screen{static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height()), 0};
            // Extents are half sizes. On a 1920x1080 screen with an `activeHeight` of 720 the
            // factor is 720 / 2160, which gives extents of 640x360 and so an area of 1280x720.
            // Without a root the area is the screen in pixels.
            bounds.extents = screen * (mRoot ? static_cast<float>(mRoot->activeHeight()) / (2 * screen.y) : 0.5f);
        } else {
            const Vec4 region = panel->finalClipRegion();
            // The region holds a centre and a full size, hence the halving.
            bounds = {{region.x, region.y, 0}, {region.z / 2, region.w / 2, 0}};
        }
    } else if (relativeTo != nullptr) {
        bounds = WgtMath::CalculateRelativeWidgetBounds(relativeTo, &container->Transform(), false, true);
    } else {
        bounds = WgtMath::CalculateRelativeWidgetBoundsTransform(&container->Transform());
    }
    return Rect{bounds.Min().x, bounds.Min().y, bounds.Size().x, bounds.Size().y};
}

// `widgetContainer` has to stay described for `Start` to find it in older data.
void ContainerFitter::Describe(TypeInfo<ContainerFitter>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Internal.ContainerFitter")
        .Base<StreamDataBehaviour>()
        .Field("uiCamera", &ContainerFitter::uiCamera)
        .Field("container", &ContainerFitter::container)
        .Field("runOnlyOnce", &ContainerFitter::runOnlyOnce)
        .Field("widgetContainer", &ContainerFitter::widgetContainer);
}

}  // namespace LightQz
