#pragma once

#include <cstdint>
#include <string>

#include "data/render/MeshEx.h"

namespace LightQz {

/// Glyphs on the screen that are drawn as one mesh, with room for `max` vertices, 4 a glyph. The owner keeps one vector
/// per vertex for its material, see `ScreenQuad::s_POSUVSET`.
class ScreenCombineWord : public MeshEx {
public:
    ScreenCombineWord(int32_t max, std::string sName) : mMax(max), m_sName(std::move(sName)) {}

protected:
    void InitData() override { InitQuad(); }
    virtual void InitQuad();

    int32_t mMax;
    std::string m_sName;
};

}  // namespace LightQz
