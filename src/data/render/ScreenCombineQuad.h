#pragma once

#include <cstdint>
#include <string>

#include "data/render/MeshEx.h"
#include "kernel/containers/Array.h"

namespace LightQz {

/// Rectangles on the screen that are drawn as one mesh. Each has a slot in arrays of vectors, which the owner copies
/// into its material; a slot of zeros shows nothing. See ScreenQuad for the names.
class ScreenCombineQuad : public MeshEx {
public:
    ScreenCombineQuad(int32_t max, std::string sName) : m_iRectCount(max), m_sName(std::move(sName)) {}

    // An index past the end is ignored, a negative one throws IndexError.
    void SetVertex(int32_t index, float x, float y, float scaleX, float scaleY);
    void SetUV(int32_t index, float x, float y, float scaleX, float scaleY);
    void SetRGBA(int32_t index, float r, float g, float b, float a);

    // The arrays themselves. None where the mesh has no such slots.
    const Array<runtime::Vec4>& GetQuadOffset() const { return m_vOffset; }
    const Array<runtime::Vec4>& GetUVOffset() const { return m_vUVOffset; }
    const Array<runtime::Vec4>& GetRGBA() const { return m_vColor; }

    /// Fills a mesh with unit squares, 4 vertices each. The z of a vertex tells the shader where to look: the number of
    /// the square, or of the vertex itself. Throws ArgumentError for a count below zero.
    static void FillSquares(MeshEx& mesh, int32_t count, bool numberVertices);

protected:
    void InitData() override { InitQuad(); }
    /// Makes the slots and the mesh.
    virtual void InitQuad();

    Array<runtime::Vec4> m_vOffset;  // corner and size
    Array<runtime::Vec4> m_vUVOffset;
    Array<runtime::Vec4> m_vColor;
    // Subclasses change these before `Init`.
    bool m_bHasColor = true;
    bool m_bHasUV = true;
    int32_t m_iRectCount;
    std::string m_sName;
};

}  // namespace LightQz
