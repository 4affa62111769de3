/*
 * Builds a mesh of unit squares whose z carries an array index, and keeps one vector per square
 * and channel in arrays for the shader to look up. Moving or colouring a square thus writes one
 * slot and leaves the mesh alone. `InitQuad` allocates the arrays, so it must run before the
 * setters.
 */
#include "data/render/ScreenCombineQuad.h"

namespace LightQz {
namespace {

void SetSlot(const Array<runtime::Vec4>& slots, int32_t index, runtime::Vec4 value) {
    // A negative index passes this test and is left to the array's own check.
    if (index < slots.Length()) {
        slots[index] = value;
    }
}

}  // namespace

void ScreenCombineQuad::InitQuad() {
    m_vOffset = Array<runtime::Vec4>(m_iRectCount);
    if (m_bHasUV) {
        m_vUVOffset = Array<runtime::Vec4>(m_iRectCount);
    }
    if (m_bHasColor) {
        m_vColor = Array<runtime::Vec4>(m_iRectCount);
    }
    FillSquares(*this, m_iRectCount, false);
}

void ScreenCombineQuad::SetVertex(int32_t index, float x, float y, float scaleX, float scaleY) {
    SetSlot(m_vOffset, index, {x, y, scaleX, scaleY});
}

void ScreenCombineQuad::SetUV(int32_t index, float x, float y, float scaleX, float scaleY) {
    // Without the channel the array was never allocated, so the call has to stop here.
    if (m_bHasUV) {
        SetSlot(m_vUVOffset, index, {x, y, scaleX, scaleY});
    }
}

void ScreenCombineQuad::SetRGBA(int32_t index, float r, float g, float b, float a) {
    if (m_bHasColor) {
        SetSlot(m_vColor, index, {r, g, b, a});
    }
}

void ScreenCombineQuad::FillSquares(MeshEx& mesh, int32_t count, bool numberVertices) {
    // Checked before the sizes are computed, because a negative count would turn into a huge
    // unsigned number there.
    if (count < 0) {
        throw runtime::ArgumentError("A mesh cannot have " + std::to_string(count) + " squares");
    }
    constexpr runtime::Vec2 kCorners[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    std::vector<runtime::Vec3> vertices;
    std::vector<runtime::Vec2> uvs;
    std::vector<uint32_t> triangles;
    // Multiplying as `std::size_t` avoids overflowing the 32-bit count.
    vertices.reserve(std::size_t{4} * count);
    uvs.reserve(std::size_t{4} * count);
    triangles.reserve(std::size_t{6} * count);
    for (int32_t square = 0; square < count; ++square) {
        const auto first = static_cast<uint32_t>(vertices.size());
        for (const runtime::Vec2 corner : kCorners) {
            // The square with index 2 gets z 2 on all its vertices, or 8, 9, 10 and 11 if the
            // vertices are numbered.
            const auto number = numberVertices ? static_cast<int32_t>(vertices.size()) : square;
            // The square lies between y -1 and 0, so it hangs below its origin, while its UVs run
            // from 0 to 1.
            vertices.push_back({corner.x, corner.y - 1, static_cast<float>(number)});
            uvs.push_back(corner);
        }
        // Two triangles with the same winding share a diagonal. With `first` 4 they are 4, 5, 7
        // and 7, 5, 6.
        triangles.insert(triangles.end(), {first, first + 1, first + 3, first + 3, first + 1, first + 2});
    }
    mesh.SetVertices(std::move(vertices));
    mesh.SetUVs(uvs);
    mesh.SetTriangles(std::move(triangles));
}

}  // namespace LightQz
