#pragma once

#include <cstdint>
#include <optional>

#include "objects/overlays/images/Atlas.h"
#include "objects/overlays/images/UICombineSpriteData.h"

namespace LightQz {

/// The screen size in pixels, which the floating-text service keeps up to date.
struct Image3DConst {
    static inline int32_t ScreenWidth = 0, ScreenHeight = 0;

    /// The factors that turn pixels into the units of the overlay shaders, in which the screen is 2 wide and 2 high.
    static runtime::Vec2 UnitsPerPixel() {
        return {2 / static_cast<float>(ScreenWidth), 2 / static_cast<float>(ScreenHeight)};
    }
};

/// One atlas rectangle on the screen, from which all world-space overlays but texts are made. Its values are pixels
/// with y up, and its position is its lower left corner.
struct Image3D {
    void InitImage3D(eCombineType type) { mType = type; }
    void SetColor(runtime::Color color) { mColor = runtime::Vec4(color); }
    void SetScaleXY(float x, float y) {
        ScaleX = x;
        ScaleY = y;
    }
    void SetGlobalXY(float x, float y) {
        GlobalX = x;
        GlobalY = y;
    }
    /// Shows the sprite with this index in the atlas of the element's type, or nothing if there is none.
    void SetKey(int32_t key) { SetAtlasInfo(Atlas::GetInst().GetAtlasInfo(key, mType)); }
    void SetAtlasInfo(const AtlasInfo* info) { mUV = info != nullptr ? std::optional(info->UVs()) : std::nullopt; }
    /// Shows the sprite in its own size.
    void SetSprite(const AtlasInfo& info) {
        mUV = info.UVs();
        Width = info.fWidth;
        Height = info.fHeight;
    }

    /// Adds the quad to the collection of the element's type. The y that it writes runs down the screen.
    void CollectAllData(UICombineSpriteDataCollection& trans, UICombineSpriteDataCollection& unTrans) const {
        if (!Visible || !mUV || (mType != eCombineType::eCT_ImageTrans && mType != eCombineType::eCT_ImageUnTrans)) {
            return;
        }
        const runtime::Vec2 unit = Image3DConst::UnitsPerPixel();
        const runtime::Vec4 placement{(GlobalX + X * ScaleX) * unit.x - 1, 1 - (GlobalY + Y * ScaleY) * unit.y,
                                      Width * ScaleX * unit.x, Height * ScaleY * unit.y};
        (mType == eCombineType::eCT_ImageTrans ? trans : unTrans).AddData(placement, *mUV, mColor);
    }

    float GlobalX = 0, GlobalY = 0;  // the anchor
    float X = 0, Y = 0;              // the offset from the anchor, before scaling
    float Width = 0, Height = 0;     // before scaling
    float ScaleX = 1, ScaleY = 1;
    bool Visible = true;
    eCombineType mType = eCombineType::eCT_Error;
    std::optional<runtime::Vec4> mUV;  // The texture window. An element without one is not drawn.
    runtime::Vec4 mColor{1, 1, 1, 1};
};

}  // namespace LightQz
