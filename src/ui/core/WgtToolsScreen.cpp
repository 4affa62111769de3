// The tools for the UI camera and the screen.

#include <algorithm>

#include "runtime/graphics/Camera.h"
#include "runtime/platform/Device.h"
#include "ui/core/UISpace.h"
#include "ui/core/UIWidget.h"
#include "ui/core/WgtMath.h"
#include "ui/core/WgtTools.h"
#include "ui/core/fit/UIAnchor.h"
#include "ui/core/panel/UIRoot.h"
#include "ui/input/UICamera.h"

namespace LightQz {
namespace {

// The camera that handles events for the layer comes first, then the main camera if it draws the
// layer, then the first other camera that does. The result is null if there is none.
runtime::Camera* SearchCameraForLayer(int layer) {
    if (UICamera* events = UICamera::FindCameraForLayer(layer)) {
        return events->cachedCamera();
    }
    const auto drawsLayer = [layer](const runtime::Camera* camera) {
        // The mask has one bit for each layer, so layer 5 tests bit 5. Masking with 31 keeps the
        // shift within 0 to 31.
        return camera != nullptr && (camera->cullingMask >> (layer & 31) & 1) != 0;
    };
    if (runtime::Camera* main = runtime::Camera::Main(); drawsLayer(main)) {
        return main;
    }
    const std::vector<runtime::Camera*> cameras = runtime::Camera::All();
    const auto found = std::ranges::find_if(cameras, drawsLayer);
    return found != cameras.end() ? *found : nullptr;
}

// This is the depth for callers that give none. Clip planes at -10 and 30 give 10.
float MiddleDepth(const runtime::Camera& camera) {
    return (camera.nearClip + camera.farClip) / 2;
}

/// Turns points of a camera's view, given from -1 to 1 on each axis, into points in the space of `relativeTo`.
/// `orthographicShift` is added in world space if the camera is orthographic.
Quad ViewPoints(const runtime::Camera& camera, Quad points, float depth, runtime::Vec3 orthographicShift,
                const runtime::Transform* relativeTo) {
    if (camera.orthographic) {
        const runtime::Vec2 screen = WgtTools::GetScreenSize();
        const float halfHeight = camera.orthographicSize;
        // Half the height is the orthographic size, and the width follows from the aspect of the
        // screen and of the viewport. A full viewport on a 1920 by 1080 screen with size 1 gives
        // about 1.78.
        const float halfWidth = screen.x / screen.y * (camera.Viewport().width / camera.Viewport().height) * halfHeight;
        const runtime::Vec3 center = camera.Transform().Position() + orthographicShift;
        const runtime::Quat rotation = camera.Transform().Rotation();
        for (runtime::Vec3& point : points) {
            // Only the camera's position and rotation enter here, so a scale on its node does not
            // change the points.
            point = center + rotation * runtime::Vec3{point.x * halfWidth, point.y * halfHeight, depth};
        }
    } else {
        for (runtime::Vec3& point : points) {
            // The viewport runs from 0 to 1, so -1 becomes 0, 0 becomes 0.5 and 1 stays 1.
            point = camera.ViewportToWorld({(point.x + 1) / 2, (point.y + 1) / 2, depth});
        }
    }
    return UISpace::Convert(points, nullptr, relativeTo);
}

float ShiftOntoScreen(float low, float high, float screenSize) {
    // The low edge is tested first, so it wins when the content is larger than the screen. On a
    // width of 1920, a low edge of -20 gives 20, and a high edge of 1930 gives -10.
    return low < 0 ? -low : high > screenSize ? screenSize - high : 0;
}

}  // namespace

runtime::Camera* WgtTools::FindCameraForLayer(int layer) {
    static runtime::Ref<runtime::Camera> found;
    // The camera is remembered between calls, and the layer matters only when a search runs.
    // Clearing `s_hasCamera` forces a new search, and a failed search leaves it false, so the next
    // call tries again.
    if (!s_hasCamera || !found) {
        found = SearchCameraForLayer(layer);
        s_hasCamera = found != nullptr;
    }
    return found.Get();
}

runtime::Vec2 WgtTools::GetScreenSize() {
    return {static_cast<float>(runtime::Screen::Width()), static_cast<float>(runtime::Screen::Height())};
}

runtime::Vec3 WgtTools::Round(runtime::Vec3 value) {
    // In the default rounding mode halves go to the even neighbour, so 2.5 becomes 2 and 3.5
    // becomes 4.
    return {std::nearbyint(value.x), std::nearbyint(value.y), std::nearbyint(value.z)};
}

void WgtTools::MakePixelPerfect(runtime::Transform& transform) {
    const runtime::Node& node = transform.GetNode();
    if (auto* widget = node.Get<UIWidget>()) {
        widget->MakePixelPerfect();
    }
    // Nodes with a root or an anchor keep their own position and scale, but their children are
    // still visited.
    if (node.Get<UIRoot>() == nullptr && node.Get<UIAnchor>() == nullptr) {
        transform.SetLocalPosition(Round(transform.LocalPosition()));
        transform.SetLocalScale(Round(transform.LocalScale()));
    }
    for (int i = 0; i < node.ChildCount(); ++i) {
        MakePixelPerfect(node.ChildAt(i)->Transform());
    }
}

// The bounds are added to the screen point directly, so one unit of the bounds is taken as one
// pixel. The transform is not written if the content already fits.
void WgtTools::FitOnScreen(const runtime::Camera& camera, runtime::Transform& transform) {
    const runtime::Bounds bounds = WgtMath::CalculateRelativeWidgetBoundsTransform(&transform);
    const runtime::Vec3 point = camera.WorldToScreen(transform.Position());
    const runtime::Vec3 min = point + bounds.Min(), max = point + bounds.Max();
    const runtime::Vec2 screen = GetScreenSize();
    const runtime::Vec3 shift{ShiftOntoScreen(min.x, max.x, screen.x), ShiftOntoScreen(min.y, max.y, screen.y), 0};
    if (shift != runtime::Vec3{}) {
        transform.SetLocalPosition(transform.LocalPosition() + shift);
    }
}

void WgtTools::FitOnScreenPos(const runtime::Camera* camera, runtime::Transform& transform, runtime::Vec3 position) {
    FitOnScreenCenter(camera, transform, &transform, position);
}

void WgtTools::FitOnScreenCenter(const runtime::Camera* camera, runtime::Transform& transform,
                                 runtime::Transform* content, runtime::Vec3 position) {
    runtime::Bounds bounds;
    FitOnScreenCenterBound(camera, transform, content, position, bounds);
}

// `position` is in screen pixels from the lower left. `bounds` is purely an output and is
// overwritten. Only the right and lower edges of the content are kept on the screen, which suits
// content that hangs down and to the right of its origin.
void WgtTools::FitOnScreenCenterBound(const runtime::Camera* camera, runtime::Transform& transform,
                                      runtime::Transform* content, runtime::Vec3 position, runtime::Bounds& bounds) {
    bounds = WgtMath::CalculateRelativeWidgetBounds(&transform, content, false, true);
    const float right = bounds.Max().x, below = -bounds.Min().y;
    const runtime::Vec2 screen = GetScreenSize();
    if (camera == nullptr) {
        // Without a camera the local origin is taken as the centre of the screen, hence the
        // subtraction of half its size. On a width of 1920, content reaching 300 to the right and
        // placed at 1800 is limited to 1620, which gives a local x of 660.
        transform.SetLocalPosition({std::min(position.x, screen.x - right) - screen.x / 2,
                                    std::max(position.y, below) - screen.y / 2, position.z});
        return;
    }
    const runtime::Transform* parent = ParentOf(transform);
    // Half the screen height in pixels is divided by half the view height in the parent's units. A
    // height of 1080, a size of 1 and a parent scale of 1/540 give 540 / 540 = 1 pixel per unit.
    const float pixelsPerUnit = screen.y / 2 / (camera->orthographicSize / (parent != nullptr ? parent->Scale().y : 1));
    // The position becomes a fraction of the screen before the limit applies. With 1 pixel per
    // unit and a width of 1920, content reaching 300 to the right keeps x at or below about 0.84.
    const float x = std::min(std::clamp(position.x / screen.x, 0.0f, 1.0f), 1 - right * pixelsPerUnit / screen.x);
    const float y = std::max(std::clamp(position.y / screen.y, 0.0f, 1.0f), below * pixelsPerUnit / screen.y);
    UISpace::MoveTo(transform, camera->ViewportToWorld({x, y, position.z}));
    const runtime::Vec3 local = transform.LocalPosition();
    // Rounding has to follow the move, because it works on the local position that the move
    // produced. The depth is not rounded.
    transform.SetLocalPosition({std::nearbyint(local.x), std::nearbyint(local.y), local.z});
}

Quad WgtTools::GetSidesDepth(const runtime::Camera& camera, float depth) {
    return GetSidesDepthRelative(camera, depth, nullptr);
}

Quad WgtTools::GetSidesRelative(const runtime::Camera& camera, runtime::Transform* relativeTo) {
    return GetSidesDepthRelative(camera, MiddleDepth(camera), relativeTo);
}

Quad WgtTools::GetSidesDepthRelative(const runtime::Camera& camera, float depth, runtime::Transform* relativeTo) {
    // The centre of a screen of odd size lies inside a pixel, which would blur everything that is anchored to it.
    const runtime::Vec2 screen = GetScreenSize();
    // An even size gives no shift, while a width of 1921 gives -1/1921 on x. Perspective cameras
    // ignore the shift.
    const runtime::Vec3 shift{runtime::Screen::Width() % 2 != 0 ? -1 / screen.x : 0,
                              runtime::Screen::Height() % 2 != 0 ? 1 / screen.y : 0, 0};
    // The order is left, top, right, bottom, and callers that index the result depend on it.
    return ViewPoints(camera, {{{-1, 0}, {0, 1}, {1, 0}, {0, -1}}}, depth, shift, relativeTo);
}

Quad WgtTools::GetWorldCornersDepth(const runtime::Camera& camera, float depth) {
    return GetWorldCornersDepthRelative(camera, depth, nullptr);
}

Quad WgtTools::GetWorldCornersRelative(const runtime::Camera& camera, runtime::Transform* relativeTo) {
    return GetWorldCornersDepthRelative(camera, MiddleDepth(camera), relativeTo);
}

Quad WgtTools::GetWorldCornersDepthRelative(const runtime::Camera& camera, float depth,
                                            runtime::Transform* relativeTo) {
    // The order is lower left, upper left, upper right, lower right. Corners get no shift for odd
    // screen sizes.
    return ViewPoints(camera, {{{-1, -1}, {-1, 1}, {1, 1}, {1, -1}}}, depth, {}, relativeTo);
}

}  // namespace LightQz
