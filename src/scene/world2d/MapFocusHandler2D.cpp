#include "scene/world2d/MapFocusHandler2D.h"

#include "kernel/math/MathEx.h"
#include "runtime/graphics/Camera.h"
#include "runtime/scene/Transform.h"

namespace LightQz {

MapFocusHandler2D::State& MapFocusHandler2D::Current() {
    static State state;
    return state;
}

void MapFocusHandler2D::Reset() {
    Current() = {};
}

void MapFocusHandler2D::SetCamera(runtime::Camera* camera) {
    Current().camera = camera;
}

void MapFocusHandler2D::OnSceneChange(float width, float height) {
    Current().mapSize = {width, height};
    Current().focusOffset = {};  // A camera shake may have ended while there was no map to pass its last offset to.
}

/// Half the size of the camera's view. It is measured for each query, because not only the window changes it, but also
/// the map's camera setting and every move of the camera's distance.
runtime::Vec2 MapFocusHandler2D::HalfView() {
    const runtime::Camera* camera = Current().camera.Get();
    if (camera == nullptr) {
        return {};
    }
    const runtime::Vec3 toCorner = camera->ViewportToWorld({1, 1, 0}) - camera->Transform().Position();
    return {toCorner.x, toCorner.y};
}

void MapFocusHandler2D::SetFocus(float x, float y, float z) {
    GetFocusLimit(x, y, Current().focus);
    Current().focus.z = z;
}

void MapFocusHandler2D::SetFocusOffset(float x, float y, float z) {
    Current().focusOffset = {x, y, z};
}

void MapFocusHandler2D::GetFocusLimit(float x, float y, runtime::Vec3& v) {
    const State& state = Current();
    const runtime::Vec2 nearest = HalfView(), furthest = state.mapSize - nearest;
    v.x = MathEx::ClampNumber(state.focusOffset.x + x, nearest.x, furthest.x);
    v.y = MathEx::ClampNumber(state.focusOffset.y + y, nearest.y, furthest.y);
}

runtime::Vec3 MapFocusHandler2D::focus() {
    return Current().focus;
}

}  // namespace LightQz
