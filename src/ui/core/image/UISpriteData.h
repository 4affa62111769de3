#pragma once

#include <string>

#include "runtime/math/Shapes.h"
#include "ui/core/IUIScriptDataStruct.h"

namespace LightQz {

/// One sprite of a `UIAtlas`: its rectangle in the atlas texture, its nine-slice border and the transparent margin that
/// was trimmed when the atlas was packed. All values are pixels, with y counted down from the top of the texture.
class UISpriteData : public IUIScriptDataStruct {
public:
    bool hasBorder() const { return (borderLeft | borderRight | borderTop | borderBottom) != 0; }
    bool hasPadding() const { return (paddingLeft | paddingRight | paddingTop | paddingBottom) != 0; }
    void SetRect(int newX, int newY, int newWidth, int newHeight);
    void SetPadding(int left, int bottom, int right, int top);
    void SetBorder(int left, int bottom, int right, int top);
    void CopyFrom(const UISpriteData& other) { *this = other; }
    void CopyBorderFrom(const UISpriteData& other);

    // The same values as floats, in which sums of stored values cannot overflow.
    runtime::Rect PixelRect() const;
    /// Returns left, bottom, right and top.
    runtime::Vec4 Border() const;
    /// Returns left, bottom, right and top.
    runtime::Vec4 Padding() const;
    /// Returns the sprite's size with a padding added on all sides.
    runtime::Vec2 SizeWith(runtime::Vec4 padding) const {
        return {float(width) + padding.x + padding.z, float(height) + padding.y + padding.w};
    }

    bool UnSerializable(RuvoStream& stream) override;
    static void Describe(runtime::TypeInfo<UISpriteData>& type);

    /// The lookup key. An entry without a name stands for a record that could not be used, and is never found.
    std::string name = "Sprite";
    std::string spriteName = "sprite";
    int x = 0, y = 0, width = 0, height = 0;
    int borderLeft = 0, borderRight = 0, borderTop = 0, borderBottom = 0;
    int paddingLeft = 0, paddingRight = 0, paddingTop = 0, paddingBottom = 0;
};

/// A sprite in the form of older atlases. `UIAtlas::Upgrade` converts it to a `UISpriteData`.
struct UIAtlasSprite {
    bool hasPadding() const { return paddingLeft != 0 || paddingRight != 0 || paddingTop != 0 || paddingBottom != 0; }
    static void Describe(runtime::TypeInfo<UIAtlasSprite>& type);

    std::string name = "Native Bug";
    runtime::Rect outer{0, 0, 1, 1}, inner{0, 0, 1, 1};
    bool rotated = false;
    /// Fractions of the outer size.
    float paddingLeft = 0, paddingRight = 0, paddingTop = 0, paddingBottom = 0;
};

}  // namespace LightQz
