#pragma once

#include <cstdint>

#include "runtime/math/Vectors.h"

namespace LightQz {

/// The slot record of one combined quad. Its three vectors are the quad's entries in the arrays of the shader.
struct CombinePlaneInfo {
    void SetVertex(float x, float y, float sizeX, float sizeY) { m_vertex = {x, y, sizeX, sizeY}; }
    void SetOffsetXY(float x, float y) { SetVertex(x, y, m_vertex.z, m_vertex.w); }
    void SetScaleXY(float sizeX, float sizeY) { SetVertex(m_vertex.x, m_vertex.y, sizeX, sizeY); }
    void SetUV(float offsetX, float offsetY, float scaleX, float scaleY) { m_uv = {offsetX, offsetY, scaleX, scaleY}; }
    void SetRGBA(float r, float g, float b, float a) { m_color = {r, g, b, a}; }

    // These two change only the vectors. A slot that was reset has the size 0.
    void Reset() { Clone({}); }
    void Clone(const CombinePlaneInfo& other) {
        m_vertex = other.m_vertex;
        m_uv = other.m_uv;
        m_color = other.m_color;
    }

    int32_t m_iID = -1;
    bool m_bIsRender = false;  // It is one of the drawn slots of a limit pool.
    int32_t m_iIndex = -1;     // The position among the drawn slots or the overflow records of a limit pool.
    runtime::Vec4 m_vertex;    // position and size
    runtime::Vec4 m_uv;        // offset and scale
    runtime::Vec4 m_color{1, 1, 1, 1};
};

}  // namespace LightQz
