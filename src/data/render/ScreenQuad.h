#pragma once

#include <string_view>

#include "data/render/MeshEx.h"
#include "kernel/data/CusVec.h"

namespace LightQz {

/// A rectangle on the screen. Its mesh never changes: position, UV rectangle and colour are vectors, which the owner
/// copies into its material under the names below after each change.
class ScreenQuad : public MeshEx {
public:
    static constexpr std::string_view s_POSOFFSET = "_PosOffset", s_UVOFFSET = "_UVOffset", S_COLOR = "_Color",
                                      s_POSUVSET = "_PosUV";

    // Screen coordinates go from -1 to 1: (-1, -1, 2, 2) fills the screen.
    void SetOffset(float x, float y);
    void SetOffsetScale(float x, float y);
    void SetVertex(float x, float y, float scaleX, float scaleY) { m_vOffset.Set(x, y, scaleX, scaleY); }
    void SetUV(float x, float y, float scaleX, float scaleY) { m_vUV.Set(x, y, scaleX, scaleY); }
    void SetRGBA(float r, float g, float b, float a) { m_vColor.Set(r, g, b, a); }

    // These return references, so a holder sees later changes.
    CusVec& GetQuadOffset() { return m_vOffset; }
    CusVec& GetQuadUV() { return m_vUV; }
    CusVec& GetQuadRGBA() { return m_vColor; }

protected:
    void InitData() override;

private:
    CusVec m_vOffset{0, 0, 1, 1};  // corner and size
    CusVec m_vUV{0, 0, 1, 1};
    CusVec m_vColor{1, 1, 1, 1};
};

}  // namespace LightQz
