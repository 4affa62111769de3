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
}

void MapFocusHandler2D::OnWindowResize() {
    if (const runtime::Camera* camera = Current().camera.Get()) {
        const runtime::Vec3 toCorner = camera->ViewportToWorld({1, 1, 0}) - camera->Transform().Position();
        Current().halfView = {toCorner.x, toCorner.y};
    }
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
    v.x = MathEx::ClampNumber(state.focusOffset.x + x, state.halfView.x, state.mapSize.x - state.halfView.x);
    v.y = MathEx::ClampNumber(state.focusOffset.y + y, state.halfView.y, state.mapSize.y - state.halfView.y);
}

runtime::Vec3 MapFocusHandler2D::focus() {
    return Current().focus;
}

}  // namespace LightQz
