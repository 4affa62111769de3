/*
 * Builds a fixed unit square and changes its corner and its size independently.
 */
#include "data/render/ScreenQuad.h"

namespace LightQz {

void ScreenQuad::SetOffset(float x, float y) {
    m_vOffset.Setx(x);
    m_vOffset.Sety(y);
}

void ScreenQuad::SetOffsetScale(float x, float y) {
    m_vOffset.Setz(x);
    m_vOffset.Setw(y);
}

void ScreenQuad::InitData() {
    SetVertices({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {1, 1, 0}});
    // V runs against y: the vertices at y 0 have v 1.
    SetUVs({{0, 1}, {1, 1}, {0, 0}, {1, 0}});
    SetTriangles({0, 2, 3, 0, 3, 1});
}

}  // namespace LightQz
