#pragma once

#include "runtime/core/Object.h"
#include "runtime/math/Vectors.h"

namespace runtime {
class Camera;
}

namespace LightQz {

/// Limits the point that the camera of a 2D game looks at, so that the view stays on the map.
class MapFocusHandler2D {
public:
    static void SetCamera(runtime::Camera* camera);
    /// Takes the size of the map in world units.
    static void OnSceneChange(float width, float height);
    static void Reset();

    static void SetFocus(float x, float y, float z);
    static void SetFocusOffset(float x, float y, float z);
    /// Writes the x and the y that the focus would have.
    static void GetFocusLimit(float x, float y, runtime::Vec3& v);
    static runtime::Vec3 focus();

private:
    struct State {
        runtime::Vec2 mapSize;
        runtime::Vec3 focus, focusOffset;
        runtime::Ref<runtime::Camera> camera;
    };
    static State& Current();
    static runtime::Vec2 HalfView();
};

}  // namespace LightQz
