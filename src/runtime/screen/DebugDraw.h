#pragma once

#include <span>

#include "runtime/core/Delegate.h"
#include "runtime/math/Matrix.h"

namespace runtime {

class Mesh;

/// Lines, wire shapes and markers in world space, for tools. Each is shown for one frame, as the main camera sees it,
/// and on top of the scene.
class DebugDraw {
public:
    struct Segment {
        Vec3 from, to;
        Color color;
    };

    static void Line(Vec3 from, Vec3 to, Color color);
    /// The twelve edges of the box with the corners `center` ± `x` ± `y` ± `z`: the face at +y, the four edges along y,
    /// then the face at -y.
    static void WireBox(Vec3 center, Vec3 x, Vec3 y, Vec3 z, Color color);
    /// The edges of every triangle.
    static void WireMesh(const Mesh& mesh, const Mat4& world, Color color);
    /// A square of a fixed size on the screen.
    static void Marker(Vec3 position, Color color);

    /// Raised in step 11 of the frame while `showGizmos` is set, for components that draw a marker of their own.
    static DelegateList<void()>& Gizmos();
    /// An authoring host sets it; the game does not.
    static inline bool showGizmos = false;

    /// The lines of the last frame.
    static std::span<const Segment> Shown();

    // Steps of the frame loop.
    /// Runs the gizmos, and replaces what is shown with what was added since the last call.
    static void Collect();
    static void DrawAll();
    static void Reset();
};

}  // namespace runtime
