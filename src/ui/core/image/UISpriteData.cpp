/*
 * Holds the plain data of atlas sprites: setters, conversions to float shapes, reading from a
 * stream and the field lists for the runtime's type descriptions. Two orders of the four sides are
 * in use. The setters and the Vec4 results go left, bottom, right, top, while the stream and the
 * descriptions go left, right, top, bottom.
 */
#include "ui/core/image/UISpriteData.h"

#include "data/stream/RuvoStream.h"
#include "runtime/core/Types.h"

namespace LightQz {

static const runtime::Described<UISpriteData> describedUISpriteData;
static const runtime::Described<UIAtlasSprite> describedUIAtlasSprite;

void UISpriteData::SetRect(int newX, int newY, int newWidth, int newHeight) {
    x = newX;
    y = newY;
    width = newWidth;
    height = newHeight;
}

// All four arguments are integers, so a swapped pair compiles without complaint. The order matches
// x, y, z and w of Padding().
void UISpriteData::SetPadding(int left, int bottom, int right, int top) {
    paddingLeft = left;
    paddingBottom = bottom;
    paddingRight = right;
    paddingTop = top;
}

void UISpriteData::SetBorder(int left, int bottom, int right, int top) {
    borderLeft = left;
    borderBottom = bottom;
    borderRight = right;
    borderTop = top;
}

void UISpriteData::CopyBorderFrom(const UISpriteData& other) {
    SetBorder(other.borderLeft, other.borderBottom, other.borderRight, other.borderTop);
}

// A float holds whole numbers exactly up to 16777216, so pixel positions in a texture lose nothing
// here.
runtime::Rect UISpriteData::PixelRect() const {
    return {float(x), float(y), float(width), float(height)};
}

// The horizontal sides are x and z and the vertical ones y and w, which is how callers add them
// up.
runtime::Vec4 UISpriteData::Border() const {
    return {float(borderLeft), float(borderBottom), float(borderRight), float(borderTop)};
}

runtime::Vec4 UISpriteData::Padding() const {
    return {float(paddingLeft), float(paddingBottom), float(paddingRight), float(paddingTop)};
}

bool UISpriteData::UnSerializable(RuvoStream& stream) {
    name = stream.ReadString();
    spriteName = stream.ReadString();
    // The order of this list is the stored format: after the two strings come twelve integers, the
    // rectangle first, then border and padding. Moving an entry would put values into the wrong
    // fields without an error, since all have the same type.
    for (int* field : {&x, &y, &width, &height, &borderLeft, &borderRight, &borderTop, &borderBottom, &paddingLeft,
                       &paddingRight, &paddingTop, &paddingBottom}) {
        *field = stream.ReadInt();
    }
    return true;
}

void UISpriteData::Describe(runtime::TypeInfo<UISpriteData>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Internal.UISpriteData")
        .Field("name", &UISpriteData::name)
        .Field("spriteName", &UISpriteData::spriteName)
        .Field("x", &UISpriteData::x)
        .Field("y", &UISpriteData::y)
        .Field("width", &UISpriteData::width)
        .Field("height", &UISpriteData::height)
        .Field("borderLeft", &UISpriteData::borderLeft)
        .Field("borderRight", &UISpriteData::borderRight)
        .Field("borderTop", &UISpriteData::borderTop)
        .Field("borderBottom", &UISpriteData::borderBottom)
        .Field("paddingLeft", &UISpriteData::paddingLeft)
        .Field("paddingRight", &UISpriteData::paddingRight)
        .Field("paddingTop", &UISpriteData::paddingTop)
        .Field("paddingBottom", &UISpriteData::paddingBottom);
}

void UIAtlasSprite::Describe(runtime::TypeInfo<UIAtlasSprite>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Internal.UIAtlasSprite")
        .Field("name", &UIAtlasSprite::name)
        .Field("outer", &UIAtlasSprite::outer)
        .Field("inner", &UIAtlasSprite::inner)
        .Field("rotated", &UIAtlasSprite::rotated)
        .Field("paddingLeft", &UIAtlasSprite::paddingLeft)
        .Field("paddingRight", &UIAtlasSprite::paddingRight)
        .Field("paddingTop", &UIAtlasSprite::paddingTop)
        .Field("paddingBottom", &UIAtlasSprite::paddingBottom);
}

}  // namespace LightQz
