#pragma once

#include <cstdint>
#include <span>
#include <unordered_map>

#include "objects/engine/ObjectTypes.h"
#include "ui/core/image/UISpriteData.h"

namespace LightQz {

/// One sprite of an overlay atlas. Its y and its v count down from the top of the texture.
struct AtlasInfo {
    void SetInfo(int32_t idx, const UISpriteData& data, int32_t texW, int32_t texH);
    /// Sets offset x, offset y, scale x and scale y of the texture window.
    void SetUVs(runtime::Vec4 uvs);
    runtime::Vec4 UVs() const { return {fUvOffsetX, fUvOffsetY, fUvScaleX, fUvScaleY}; }
    /// Sets x, y, width and height.
    void SetVerts(runtime::Vec4 verts);
    const UISpriteData& GetUISpriteData() const { return mData; }

    int32_t iIndex = -1;
    float fX = 0, fY = 0, fWidth = 0, fHeight = 0;  // in pixels
    float fUvOffsetX = 0, fUvOffsetY = 0, fUvScaleX = 0, fUvScaleY = 0;
    int32_t iTexW = 0, iTexH = 0;
    UISpriteData mData;
};

/// The sprites from which floating texts and world-space panels are made, by index. There is one atlas for
/// `eCT_ImageTrans` and one for `eCT_ImageUnTrans`.
class Atlas {
public:
    static Atlas& GetInst();

    /// Adds the sprites. One whose index is taken replaces the earlier one.
    void SetAtlas(std::span<const AtlasInfo> datas, eCombineType eType);
    /// Returns null for an unknown index or type.
    const AtlasInfo* GetAtlasInfo(int32_t idx, eCombineType eType) const;
    /// The same, but an unknown index is logged.
    const AtlasInfo* GetAtlasInfoOrLog(int32_t idx, eCombineType eType) const;
    void Reset() { *this = {}; }

private:
    std::unordered_map<int32_t, AtlasInfo> m_dicTransInfo, m_dicUnTransInfo;
};

}  // namespace LightQz
