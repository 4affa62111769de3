#pragma once

#include <cstdint>
#include <string>

#include "data/render/MeshEx.h"
#include "kernel/containers/Array.h"

namespace LightQz {

/// Screen rectangles that are drawn as one mesh. Each rectangle has a slot in the vector arrays, which the owner copies
/// into its material under the property names in `ScreenQuad`. A slot of zeros is invisible.
class ScreenCombineQuad : public MeshEx {
public:
    ScreenCombineQuad(int32_t max, std::string sName) : m_iRectCount(max), m_sName(std::move(sName)) {}

    // An index past the end is ignored, a negative one throws IndexError.
    void SetVertex(int32_t index, float x, float y, float scaleX, float scaleY);
    void SetUV(int32_t index, float x, float y, float scaleX, float scaleY);
    void SetRGBA(int32_t index, float r, float g, float b, float a);

    // These return the shared arrays, or a null array if the mesh has no such channel.
    const Array<runtime::Vec4>& GetQuadOffset() const { return m_vOffset; }
    const Array<runtime::Vec4>& GetUVOffset() const { return m_vUVOffset; }
    const Array<runtime::Vec4>& GetRGBA() const { return m_vColor; }

    /// Fills a mesh with unit squares of 4 vertices each. A vertex's z is the shader's array index: the index of the
    /// square, or of the vertex if `numberVertices` is set. A negative count throws ArgumentError.
    static void FillSquares(MeshEx& mesh, int32_t count, bool numberVertices);

protected:
    void InitData() override { InitQuad(); }
    /// Allocates the slots and builds the mesh.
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
