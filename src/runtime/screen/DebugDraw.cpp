/*
 * Queues lines and markers in world space and draws them as flat shapes in screen pixels. Boxes
 * and wire meshes are broken down into calls of `Line`, which appends to a pending list. `Collect`
 * runs the gizmos and makes the pending shapes the shown ones; `DrawAll` then clips and projects
 * the shown lines through the main camera into one mesh, and draws the markers as separate images.
 * All of it shares one state object, and `Collect` has to run before `DrawAll` for new shapes to
 * appear in the same frame.
 */
#include "runtime/screen/DebugDraw.h"

#include <utility>
#include <vector>

#include "runtime/core/Log.h"
#include "runtime/graphics/Camera.h"
#include "runtime/screen/ScreenPass.h"

namespace runtime {
namespace {

constexpr float kDebugLinePixels = 1.5f;
constexpr float kDebugMarkerPixels = 16;

struct DebugMarker {
    Vec3 position;
    Color color;
};

struct DebugShapes {
    std::vector<DebugDraw::Segment> lines;
    std::vector<DebugMarker> markers;
};

// New shapes go to `pending`, while `DrawAll` and `Shown` read `shown`. `Collect` is the step that
// moves shapes from one to the other.
struct DebugDrawState {
    DebugShapes pending, shown;
    DelegateList<void()> gizmos;
    Ref<Mesh> mesh;
};

// The state is created on first use and never deleted, so no destructor releases the mesh while
// the program exits.
DebugDrawState& DrawState() {
    static DebugDrawState& state = *new DebugDrawState;
    return state;
}

/// Cuts a line in clip space to the part between the near plane and the sides of the view. Returns false if there is no
/// such part.
bool ClipToView(Vec4& a, Vec4& b) {
    // The dot product with a plane is zero or more on its inner side: z + w for the near plane,
    // then w + x, w - x, w + y and w - y. There is no far plane, so distance alone does not cut a
    // line.
    constexpr Vec4 kPlanes[] = {{0, 0, 1, 1}, {1, 0, 0, 1}, {-1, 0, 0, 1}, {0, 1, 0, 1}, {0, -1, 0, 1}};
    for (const Vec4 plane : kPlanes) {
        const float first = Dot(plane, a), second = Dot(plane, b);
        if (!(first >= 0 || second >= 0)) {
            return false;
        }
        // The end that lies outside moves to where the dot product is zero. With first = -1 and
        // second = 3 the factor is -1 / -4 = 0.25, so `a` moves a quarter of the way to `b`.
        if (first < 0 || second < 0) {
            (first < 0 ? a : b) = a + (b - a) * (first / (first - second));
        }
    }
    // `ClipToPixel` divides by w, so both ends need a w above zero.
    return a.w > 0 && b.w > 0;
}

Vec3 ClipToPixel(Vec4 point, const Rect& viewport) {
    return {viewport.x + (point.x / point.w + 1) / 2 * viewport.width,
            viewport.y + (point.y / point.w + 1) / 2 * viewport.height, 0};
}

/// Fills the mesh with one narrow quad for each line. The quad of a line that is out of view has no area.
void FillLineMesh(Mesh& mesh, std::span<const DebugDraw::Segment> lines, const Mat4& toClip, const Rect& viewport) {
    const std::span<Vec3> positions = mesh.EditPositions(lines.size() * 4);
    const std::span<Color> colors = mesh.EditColors(lines.size() * 4);
    const std::span<uint32_t> triangles = mesh.EditTriangles(lines.size() * 6);
    for (uint32_t i = 0; i < lines.size(); ++i) {
        const DebugDraw::Segment& line = lines[i];
        Vec4 a = toClip * Vec4{line.from.x, line.from.y, line.from.z, 1};
        Vec4 b = toClip * Vec4{line.to.x, line.to.y, line.to.z, 1};
        Vec3 from, to;
        if (ClipToView(a, b)) {
            from = ClipToPixel(a, viewport);
            to = ClipToPixel(b, viewport);
        }
        // The line's direction turned by a right angle, at half the thickness. A line from (10,
        // 20) to (30, 20) gets the side (0, 0.75), so its quad spans y = 19.25 to 20.75.
        const Vec3 side = Normalize(Vec3{from.y - to.y, to.x - from.x, 0}) * (kDebugLinePixels / 2);
        const Vec3 corners[] = {from - side, to - side, to + side, from + side};
        for (uint32_t corner = 0; corner < 4; ++corner) {
            positions[i * 4 + corner] = corners[corner];
            colors[i * 4 + corner] = line.color;
        }
        constexpr uint32_t kOrder[] = {0, 1, 2, 0, 2, 3};
        for (uint32_t index = 0; index < 6; ++index) {
            triangles[i * 6 + index] = i * 4 + kOrder[index];
        }
    }
}

}  // namespace

void DebugDraw::Line(Vec3 from, Vec3 to, Color color) {
    DrawState().pending.lines.push_back({from, to, color});
}

void DebugDraw::WireBox(Vec3 center, Vec3 x, Vec3 y, Vec3 z, Color color) {
    const Vec3 top = center + y, bottom = center - y;
    // Corners 0 to 3 go around the top face and 4 to 7 lie below them in the same order, so
    // corners n and n + 4 share an edge along y.
    const Vec3 corners[] = {top + x + z,    top + x - z,    top - x - z,    top - x + z,
                            bottom + x + z, bottom + x - z, bottom - x - z, bottom - x + z};
    constexpr std::pair<int, int> kEdges[] = {{0, 1}, {1, 2}, {2, 3}, {3, 0}, {0, 4}, {1, 5},
                                              {2, 6}, {3, 7}, {5, 4}, {5, 6}, {7, 6}, {4, 7}};
    for (const auto& [from, to] : kEdges) {
        Line(corners[from], corners[to], color);
    }
}

void DebugDraw::WireMesh(const Mesh& mesh, const Mat4& world, Color color) {
    const std::vector<Vec3>& positions = mesh.Positions();
    const std::vector<uint32_t>& triangles = mesh.TrianglesToDraw();
    // Indices left over after the last full triangle are ignored. An edge shared by two triangles
    // is added twice.
    for (std::size_t first = 0; first + 2 < triangles.size(); first += 3) {
        for (std::size_t corner = 0; corner < 3; ++corner) {
            Line(world.AffinePoint(positions[triangles[first + corner]]),
                 world.AffinePoint(positions[triangles[first + (corner + 1) % 3]]), color);
        }
    }
}

void DebugDraw::Marker(Vec3 position, Color color) {
    DrawState().pending.markers.push_back({position, color});
}

DelegateList<void()>& DebugDraw::Gizmos() {
    return DrawState().gizmos;
}

std::span<const DebugDraw::Segment> DebugDraw::Shown() {
    return DrawState().shown.lines;
}

void DebugDraw::Collect() {
    DebugDrawState& state = DrawState();
    // Gizmos run before the swap, so that what they add is shown in this frame and not in the
    // next.
    if (showGizmos) {
        state.gizmos.Each([](const auto& gizmo) {
            try {
                gizmo();
            } catch (...) {
                Log::Caught("A gizmo");
            }
        });
    }
    std::swap(state.shown, state.pending);
    // After the swap `pending` holds the shapes shown before, which would otherwise come back a
    // frame later.
    state.pending.lines.clear();
    state.pending.markers.clear();
}

void DebugDraw::DrawAll() {
    DebugDrawState& state = DrawState();
    const Camera* camera = state.shown.lines.empty() && state.shown.markers.empty() ? nullptr : Camera::Main();
    if (camera == nullptr) {
        return;
    }
    if (!state.mesh) {
        state.mesh = Make<Mesh>();
    }
    FillLineMesh(*state.mesh, state.shown.lines, camera->Projection() * camera->View(), camera->PixelViewport());
    ScreenPass::Begin(false);
    // The vertices are already in screen pixels and carry their own colours, so the default matrix
    // and tint are right.
    ScreenPass::Drawable lines;
    lines.mesh = state.mesh.Get();
    lines.material = ScreenPass::ImageMaterial();
    ScreenPass::Draw(lines);

    for (const DebugMarker& marker : state.shown.markers) {
        // Only the centre is projected, so a marker keeps its 16 pixels at any distance.
        if (const Vec3 point = camera->WorldToScreen(marker.position); point.z > 0) {
            const Rect area{point.x - kDebugMarkerPixels / 2, point.y - kDebugMarkerPixels / 2, kDebugMarkerPixels,
                            kDebugMarkerPixels};
            ScreenPass::Draw(ScreenPass::Image(area, marker.color, nullptr));
        }
    }
}

void DebugDraw::Reset() {
    DrawState() = {};
    showGizmos = false;
}

}  // namespace runtime
