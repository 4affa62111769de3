/*
 * Stores overlay sprites by index in one table for each of two combine types. SetInfo prepares an
 * entry, SetAtlas copies it into its table, and the getters look it up there.
 */
#include "objects/overlays/images/Atlas.h"

#include <string>

#include "kernel/core/LDebug.h"

namespace LightQz {

void AtlasInfo::SetInfo(int32_t idx, const UISpriteData& data, int32_t texW, int32_t texH) {
    iIndex = idx;
    mData = data;
    iTexW = texW;
    iTexH = texH;
    const runtime::Rect rect = data.PixelRect();
    // SetVerts must run before SetUVs, whose arguments come from the pixel fields it fills. A
    // sprite at x 64 with width 32 in a texture 256 wide gets offset 0.25 and scale 0.125.
    SetVerts({rect.x, rect.y, rect.width, rect.height});
    const auto width = static_cast<float>(texW), height = static_cast<float>(texH);
    SetUVs({fX / width, fY / height, fWidth / width, fHeight / height});
}

void AtlasInfo::SetUVs(runtime::Vec4 uvs) {
    fUvOffsetX = uvs.x;
    fUvOffsetY = uvs.y;
    fUvScaleX = uvs.z;
    fUvScaleY = uvs.w;
}

void AtlasInfo::SetVerts(runtime::Vec4 verts) {
    fX = verts.x;
    fY = verts.y;
    fWidth = verts.z;
    fHeight = verts.w;
}

Atlas& Atlas::GetInst() {
    static Atlas s_inst;
    return s_inst;
}

void Atlas::SetAtlas(std::span<const AtlasInfo> datas, eCombineType eType) {
    if (eType != eCombineType::eCT_ImageTrans && eType != eCombineType::eCT_ImageUnTrans) {
        LDebug::Error("eCombineType不支持的数据");
        return;
    }
    for (const AtlasInfo& info : datas) {
        (eType == eCombineType::eCT_ImageTrans ? m_dicTransInfo : m_dicUnTransInfo)[info.iIndex] = info;
    }
}

const AtlasInfo* Atlas::GetAtlasInfo(int32_t idx, eCombineType eType) const {
    if (eType != eCombineType::eCT_ImageTrans && eType != eCombineType::eCT_ImageUnTrans) {
        return nullptr;
    }
    const auto& sprites = eType == eCombineType::eCT_ImageTrans ? m_dicTransInfo : m_dicUnTransInfo;
    const auto found = sprites.find(idx);
    // The pointer refers to the entry in the map. It stays valid when other sprites are added,
    // shows a replacement under the same index, and ends with Reset.
    return found != sprites.end() ? &found->second : nullptr;
}

const AtlasInfo* Atlas::GetAtlasInfoOrLog(int32_t idx, eCombineType eType) const {
    const AtlasInfo* info = GetAtlasInfo(idx, eType);
    // An unsupported type also gives null, so it is logged with the same message as an unknown
    // index.
    if (info == nullptr) {
        LDebug::Error("图集中没有找到对应信息:" + std::to_string(idx));
    }
    return info;
}

}  // namespace LightQz
